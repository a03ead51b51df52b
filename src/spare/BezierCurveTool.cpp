#include "spare/BezierCurveTool.h"

#include "style/HVStyleValues.h"

QString BezierCurveTool::toolName() const
{
    return tr("Bezier");
}

QPixmap BezierCurveTool::toolIcon() const
{
    return HVStyleValues::pixmap("bizier_icon");
}

void BezierCurveTool::cleanupPrimitive()
{
    PrimitiveTool::cleanupPrimitive();
    m_start = m_control = m_end = QPointF();
    m_bending = m_completed = false;
}

void BezierCurveTool::updatePrimitive(const QPointF& point, PointType type)
{
    m_control = point;
    if (!m_bending) {
        if (type == Press) m_start = point;
        m_end = point;
    }
    if (type == Release) {
        m_completed = m_bending;
        m_bending = !m_bending;
    }
    m_path = QPainterPath(m_start);
    m_path.quadTo(m_control, m_end);
}

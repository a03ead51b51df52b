#include "spare/LineTool.h"

#include "style/HVStyleValues.h"

QString LineTool::toolName() const
{
    return tr("Line");
}

QPixmap LineTool::toolIcon() const
{
    return HVStyleValues::pixmap("line_icon");
}

void LineTool::updatePrimitive(const QPointF& point, PointType type)
{
    if (type == Press) m_start = point;
    m_path = QPainterPath(m_start);
    m_path.lineTo(point);
}

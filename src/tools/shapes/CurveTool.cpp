#include "tools/shapes/CurveTool.h"

#include "hv_utils/RefinedCurve.h"
#include "options/RefinedCurveOption.h"
#include "style/HVStyleValues.h"

CurveTool::CurveTool(QObject* parent)
    : PrimitiveTool(parent)
    , m_refinement(new RefinedCurveOption(Option::Form, options()))
{
    options()->addSuboption(m_refinement);
}

QString CurveTool::toolName() const
{
    return tr("Curve");
}

QPixmap CurveTool::toolIcon() const
{
    return HVStyleValues::pixmap("vector_pen_icon");
}

void CurveTool::updatePrimitive(const QPointF& point, PointType type)
{
    if (type == Press) {
        m_path.moveTo(point);
    } else {
        m_path.lineTo(point);
    }
    if (type == Release) m_path = RefinedCurve::refined(m_path, m_refinement->config());
}

#include "tools/select/FreeSelector.h"

#include "hv_utils/RefinedCurve.h"
#include "style/HVStyleValues.h"
#include "tools/select/SelectionToolSettings.h"

QPixmap FreeSelector::toolIcon() const
{
    return HVStyleValues::pixmap("lasso_selection_icon");
}

void FreeSelector::updateShape(QPainterPath* shape, const QPointF&, const QPointF& point) const
{
    shape->lineTo(point);
}

QPainterPath FreeSelector::finished(const QPainterPath& shape) const
{
    QPainterPath closed = shape;
    closed.closeSubpath();
    return RefinedCurve::refined(closed, settings()->optimizationConfig());
}

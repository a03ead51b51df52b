#include "tools/select/FreeSelector.h"

#include "hv_utils/RefinedCurve.h"
#include "style/HVStyleValues.h"
#include "tools/ToolActionFlags.h"
#include "tools/select/SelectionToolSettings.h"

QPixmap FreeSelector::toolIcon() const
{
    return HVStyleValues::pixmap("lasso_selection_icon");
}

/// The menus' entries belong to the lasso while no selector is active.
ActionList FreeSelector::toolActions()
{
    ActionList actions = Selector::toolActions();
    for (auto& [flags, action] : actions)
        if (flags & ToolActionFlags::Grouped) flags |= ToolActionFlags::GroupDefault;
    return actions;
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

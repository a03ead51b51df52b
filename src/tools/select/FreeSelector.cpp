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
    // Where the end overlaps the beginning, all is surrounded, too.
    shape->setFillRule(Qt::WindingFill);
    shape->lineTo(point);
}

QPainterPath FreeSelector::finished(const QPainterPath& shape) const
{
    QPainterPath closed = shape;
    closed.closeSubpath();
    QPainterPath refined = RefinedCurve::refined(closed, settings()->optimizationConfig());
    refined.setFillRule(Qt::WindingFill);
    // One line around all of it, without what lies inside.
    return refined.simplified();
}

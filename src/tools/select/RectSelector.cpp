#include "tools/select/RectSelector.h"

#include "style/HVStyleValues.h"
#include "tools/select/SelectionToolSettings.h"

QPixmap RectSelector::toolIcon() const
{
    return HVStyleValues::pixmap("rectangle_selection_icon");
}

void RectSelector::updateShape(QPainterPath* shape, const QPointF& start,
                               const QPointF& point) const
{
    *shape = QPainterPath();
    shape->addRect(dragged(start, point, settings()->makeSquare()));
}

#include "tools/select/EllipticSelector.h"

#include "style/HVStyleValues.h"
#include "tools/select/SelectionToolSettings.h"

QPixmap EllipticSelector::toolIcon() const
{
    return HVStyleValues::pixmap("elliptic_selection_icon");
}

void EllipticSelector::updateShape(QPainterPath* shape, const QPointF& start,
                                   const QPointF& point) const
{
    *shape = QPainterPath();
    shape->addEllipse(dragged(start, point, settings()->makeCircle()));
}

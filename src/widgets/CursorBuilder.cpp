#include "widgets/CursorBuilder.h"

QCursor CursorBuilder::makeFineCursor(double scale, double ratio)
{
    const QCursor cursor = makeCursor(scale * ratio);
    const QPixmap picture = cursor.pixmap();
    if (picture.isNull()) return cursor; // the desktop's own
    const QPoint spot = cursor.hotSpot() * ratio;
    return QCursor(picture.scaled(picture.size() * ratio), spot.x(), spot.y());
}

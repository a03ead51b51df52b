#include "widgets/CursorBuilder.h"

#include "style/HVStyleValues.h"

QPixmap CursorBuilder::enlarged(const QPixmap& picture, double ratio)
{
    QPixmap large = picture.scaled(HVStyleValues::sizeOf(picture) * ratio, Qt::IgnoreAspectRatio,
                                   Qt::SmoothTransformation);
    large.setDevicePixelRatio(1);
    return large;
}

QCursor CursorBuilder::makeFineCursor(double scale, double ratio)
{
    const QCursor cursor = makeCursor(scale * ratio);
    const QPixmap picture = cursor.pixmap();
    if (picture.isNull()) return cursor; // the desktop's own
    const QPoint spot = cursor.hotSpot() * ratio;
    return QCursor(enlarged(picture, ratio), spot.x(), spot.y());
}

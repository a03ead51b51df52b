#include "tools/paint/FootprintCursor.h"

#include "hv_utils/hvu_image.h"

#include <QPainter>
#include <QPixmap>

QCursor footprintCursor(const QImage& outline)
{
    constexpr int SMALL = 16;
    constexpr int ARM = 6;
    constexpr int GAP = 1;
    const int side = outline.width();
    if (outline.isNull() || side >= SMALL) return QCursor(QPixmap::fromImage(outline));

    const int whole = side + 2 * (ARM + GAP);
    QImage image = HVUtils::transparentImage({whole, whole});
    QPainter painter(&image);
    painter.drawImage(ARM + GAP, ARM + GAP, outline);
    // Black with a white edge, to be seen on any ground; in the middle also of an even side.
    const int breadth = side % 2 ? 3 : 4;
    const int middle = (whole - breadth) / 2;
    const int far = whole - ARM;
    for (const QRect& arm : {QRect(middle, 0, breadth, ARM), QRect(middle, far, breadth, ARM),
                             QRect(0, middle, ARM, breadth), QRect(far, middle, ARM, breadth)}) {
        painter.fillRect(arm, Qt::white);
        painter.fillRect(arm.adjusted(1, 1, -1, -1), Qt::black);
    }
    painter.end();
    return QCursor(QPixmap::fromImage(image));
}

#include "tools/paint/FootprintCursor.h"

#include "hv_utils/hvu_image.h"

#include <QPainter>
#include <QPixmap>

QCursor footprintCursor(const QImage& outline, double ratio)
{
    const int line = std::max(qRound(ratio), 1);
    const int small = 16 * line;
    const int length = 6 * line;
    const int side = outline.width();
    if (outline.isNull() || side >= small) return QCursor(QPixmap::fromImage(outline));

    const int start = length + line;
    const int whole = side + 2 * start;
    QImage image = HVUtils::transparentImage({whole, whole});
    QPainter painter(&image);
    painter.drawImage(start, start, outline);
    // Black with a white edge, to be seen on any ground; in the middle also of an even side.
    const int breadth = 3 * line + (3 * line + side) % 2;
    const int middle = (whole - breadth) / 2;
    const int far = whole - length;
    for (const QRect& arm :
         {QRect(middle, 0, breadth, length), QRect(middle, far, breadth, length),
          QRect(0, middle, length, breadth), QRect(far, middle, length, breadth)}) {
        painter.fillRect(arm, Qt::white);
        painter.fillRect(arm.adjusted(line, line, -line, -line), Qt::black);
    }
    painter.end();
    return QCursor(QPixmap::fromImage(image));
}

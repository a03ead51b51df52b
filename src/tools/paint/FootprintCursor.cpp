#include "tools/paint/FootprintCursor.h"

#include "hv_utils/hvu_image.h"

#include <QGuiApplication>
#include <QPainter>
#include <QPixmap>
#include <QScreen>

QImage emptyFootprint(int side, double ratio)
{
    const QScreen* screen = QGuiApplication::primaryScreen();
    const int width = screen ? std::min(side, int(screen->size().width() * ratio)) : side;
    // X servers get a cursor in one piece, and more than 16 MB of it would end the program. Then
    // its top and bottom go, which the screen seldom has room for.
    constexpr int MOST_PIXELS = 2047 * 2047;
    const bool isWayland = QGuiApplication::platformName().startsWith("wayland");
    const int height = isWayland ? width : std::min(width, MOST_PIXELS / width);
    return HVUtils::transparentImage({width, height});
}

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

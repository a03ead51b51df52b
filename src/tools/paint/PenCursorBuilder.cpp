#include "tools/paint/PenCursorBuilder.h"

#include "hv_utils/hvu_image.h"
#include "tools/paint/FootprintCursor.h"

#include <QGuiApplication>
#include <QPainter>
#include <QScreen>

QCursor PenCursorBuilder::makeCursor(double scale)
{
    return makeFineCursor(scale, 1);
}

QCursor PenCursorBuilder::makeFineCursor(double scale, double ratio)
{
    return footprintCursor(createCursor(scale * ratio), ratio);
}

QImage PenCursorBuilder::createCursor(double scale) const
{
    const int width = std::max(1, int(m_pen.widthF() * scale));
    // The screen shows no more of a larger outline.
    int side = width + 2;
    if (const QScreen* screen = QGuiApplication::primaryScreen())
        side = std::min(side, screen->size().width());

    QImage image = HVUtils::transparentImage({side, side});
    QPainter painter(&image);
    painter.translate((side - width - 2) / 2, (side - width - 2) / 2);
    const auto outline = [&](Qt::GlobalColor color, const QRect& rect) {
        painter.setPen(QPen(color, 0));
        if (m_pen.capStyle() == Qt::RoundCap && !rect.isEmpty()) {
            painter.drawEllipse(rect);
        } else {
            painter.drawRect(rect);
        }
    };
    outline(Qt::black, QRect(QPoint(0, 0), QPoint(width, width)));
    outline(Qt::white, QRect(QPoint(1, 1), QPoint(width - 1, width - 1)));
    return image;
}

#include "tools/paint/PenCursorBuilder.h"

#include "tools/paint/FootprintCursor.h"

#include <QPainter>

QCursor PenCursorBuilder::makeCursor(double scale)
{
    return makeFineCursor(scale, 1);
}

QCursor PenCursorBuilder::makeFineCursor(double scale, double ratio)
{
    return footprintCursor(createCursor(scale * ratio, ratio), ratio);
}

QImage PenCursorBuilder::createCursor(double scale, double ratio) const
{
    const int width = std::max(1, int(m_pen.widthF() * scale));
    QImage image = emptyFootprint(width + 2, ratio);
    QPainter painter(&image);
    painter.translate((image.width() - width - 2) / 2, (image.height() - width - 2) / 2);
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

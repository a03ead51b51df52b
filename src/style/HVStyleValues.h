#pragma once

#include "style/HVStyleConfig.h"

#include <QBrush>
#include <QColor>
#include <QIcon>
#include <QLinearGradient>
#include <QPainter>
#include <QPen>
#include <QPixmap>

/// Short ways to read the style table while painting, and what painted widgets draw alike.
namespace HVStyleValues {

inline QColor color(const QString& key)
{
    return HVStyleConfig::instance()->value<QColor>(key);
}
inline QPen pen(const QString& key)
{
    return HVStyleConfig::instance()->value<QPen>(key);
}
/// On a doubled screen most pictures have twice the pixels: sizeOf() says how large they appear.
QPixmap pixmap(const QString& key);
/// The picture for an action, with its small drawing for menus where there is one: "KEY_small".
QIcon icon(const QString& key);
inline QSize sizeOf(const QPixmap& pixmap)
{
    return pixmap.deviceIndependentSize().toSize();
}
inline QImage image(const QString& key)
{
    return HVStyleConfig::instance()->value<QImage>(key);
}

/// The key's colour stops between two points.
inline QBrush gradient(const QString& key, const QPointF& from, const QPointF& to)
{
    auto gradient = HVStyleConfig::instance()->value<QLinearGradient>(key);
    gradient.setStart(from);
    gradient.setFinalStop(to);
    return gradient;
}

/// The key's colour stops between two heights.
inline QBrush gradient(const QString& key, double top, double bottom)
{
    return gradient(key, QPointF(0, top), QPointF(0, bottom));
}

/// A rectangle by its first and last pixels.
inline QRect corners(int left, int top, int right, int bottom)
{
    return {QPoint(left, top), QPoint(right, bottom)};
}

struct Edges
{
    int left, top, right, bottom;
};
inline Edges edges(const QRect& rect)
{
    return {rect.left(), rect.top(), rect.right(), rect.bottom()};
}

/// An upright or level line over whole pixels, where fillRect() puts them. QPainter's own lies half
/// a pixel beside them on doubled screens.
inline void drawStraight(QPainter* painter, int x1, int y1, int x2, int y2)
{
    painter->fillRect(
        corners(std::min(x1, x2), std::min(y1, y2), std::max(x1, x2), std::max(y1, y2)),
        painter->pen().color());
}

/// Such lines on the outermost pixels of `rect`, filled with the painter's brush.
inline void drawFrame(QPainter* painter, const QRect& rect)
{
    const auto [l, t, r, b] = edges(rect);
    painter->fillRect(rect.adjusted(1, 1, -1, -1), painter->brush());
    drawStraight(painter, l, t, r, t);
    drawStraight(painter, l, b, r, b);
    drawStraight(painter, l, t + 1, l, b - 1);
    drawStraight(painter, r, t + 1, r, b - 1);
}

/// A smooth rounded outline on the outermost pixels of `rect`, filled with the painter's brush.
inline void drawRounded(QPainter* painter, const QRect& rect, double radius)
{
    const bool antialiasing = painter->testRenderHint(QPainter::Antialiasing);
    painter->setRenderHint(QPainter::Antialiasing);
    painter->drawRoundedRect(QRectF(rect).adjusted(0.5, 0.5, -0.5, -0.5), radius, radius);
    painter->setRenderHint(QPainter::Antialiasing, antialiasing);
}

/// Four border lines one pixel inside `rect` that leave its corners open.
inline void drawOpenCorners(QPainter* painter, const QRect& rect)
{
    const auto [l, t, r, b] = edges(rect);
    drawStraight(painter, l + 1, t + 2, l + 1, b - 2);
    drawStraight(painter, l + 2, t + 1, r - 2, t + 1);
    drawStraight(painter, l + 2, b - 1, r - 2, b - 1);
    drawStraight(painter, r - 1, t + 2, r - 1, b - 2);
}

} // namespace HVStyleValues

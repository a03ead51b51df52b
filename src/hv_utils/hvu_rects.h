#pragma once

#include <QList>
#include <QRect>

/// Rectangles scaled between document and widget.
inline QRectF operator*(const QRectF& rect, const double& scale)
{
    return {rect.x() * scale, rect.y() * scale, rect.width() * scale, rect.height() * scale};
}
inline QRectF operator*(const double& scale, const QRectF& rect)
{
    return rect * scale;
}
inline QRectF operator/(const QRectF& rect, const double& scale)
{
    return {rect.x() / scale, rect.y() / scale, rect.width() / scale, rect.height() / scale};
}
inline QRectF operator*(const QRect& rect, const double& scale)
{
    return QRectF(rect) * scale;
}
inline QRectF operator*(const double& scale, const QRect& rect)
{
    return QRectF(rect) * scale;
}
inline QRectF operator/(const QRect& rect, const double& scale)
{
    return QRectF(rect) / scale;
}

/// A corner of the rectangle, clockwise from the top left one, 0 to 3; right and bottom are the
/// last column and row.
inline QPointF operator|(const QRect& rect, int corner)
{
    switch (corner) {
    case 0:
        return rect.topLeft();
    case 1:
        return rect.topRight();
    case 2:
        return rect.bottomRight();
    case 3:
        return rect.bottomLeft();
    default:
        return {};
    }
}

/// The part of `a` outside `b`: up to four rectangles that do not overlap.
inline QList<QRect> diff(const QRect& a, const QRect& b)
{
    const QRect common = a & b;
    if (common.isEmpty()) return a.isValid() ? QList<QRect>{a} : QList<QRect>();
    const QRect strips[] = {
        QRect(a.topLeft(), QPoint(a.right(), common.top() - 1)),
        QRect(QPoint(common.right() + 1, common.top()), QPoint(a.right(), common.bottom())),
        QRect(QPoint(a.left(), common.bottom() + 1), a.bottomRight()),
        QRect(QPoint(a.left(), common.top()), QPoint(common.left() - 1, common.bottom()))};
    QList<QRect> rest;
    for (const QRect& strip : strips)
        if (strip.isValid()) rest.append(strip);
    return rest;
}

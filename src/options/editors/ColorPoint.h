#pragma once

#include <QColor>
#include <QDataStream>
#include <QDebug>
#include <QPointF>

/// A stop of a gradient: x is its place from 0 to 1, y how transparent it is there.
struct ColorPoint
{
    ColorPoint() = default;
    /// The colour's alpha decides y.
    ColorPoint(const QPointF& position, const QColor& stopColor)
        : point(position.x(), 1 - stopColor.alphaF())
        , color(stopColor)
    {
    }
    bool operator==(const ColorPoint&) const = default;

    QPointF point;
    QColor color = Qt::white;
    /// Move bits of GradientPoint.
    qint32 moveOption = 1;
};

inline QDataStream& operator<<(QDataStream& stream, const ColorPoint& stop)
{
    return stream << stop.point << stop.color << stop.moveOption;
}

inline QDataStream& operator>>(QDataStream& stream, ColorPoint& stop)
{
    return stream >> stop.point >> stop.color >> stop.moveOption;
}

inline QDebug operator<<(QDebug debug, const ColorPoint& stop)
{
    return debug << stop.color << stop.point;
}

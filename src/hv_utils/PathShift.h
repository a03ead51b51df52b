#pragma once

#include <QLineF>
#include <QList>
#include <QPainterPath>
#include <QPointF>

/// Moves every piece of a path sideways by a signed distance, to the left of its direction. Drawn
/// beside the path itself, in another colour, the result makes an outline that shows on any ground.
class PathShift
{
public:
    /// One piece: the point of a lone move, the ends of a line, or the four points of a cubic.
    class PainterLine : public QList<QPointF>
    {
    public:
        using QList<QPointF>::QList;
        /// From the first point, square to the way to the last one and as long.
        QLineF normalVector() const;
    };

    /// The pieces become subpaths of their own and are not joined at corners.
    static QPainterPath shift(const QPainterPath& path, double distance);
    static QLineF shiftLine(const QLineF& line, double distance);
    static QList<QPointF> shiftLine(const PainterLine& piece, double distance);
    static QList<PainterLine> pathToLines(const QPainterPath& path);
};

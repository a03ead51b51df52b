#include "hv_utils/PathShift.h"

QLineF PathShift::PainterLine::normalVector() const
{
    if (isEmpty()) return {};
    const QPointF chord = last() - first();
    return {first(), first() + QPointF(chord.y(), -chord.x())};
}

QList<PathShift::PainterLine> PathShift::pathToLines(const QPainterPath& path)
{
    QList<PainterLine> pieces;
    PainterLine piece;
    for (int i = 0; i < path.elementCount(); ++i) {
        const QPainterPath::Element element = path.elementAt(i);
        if (element.isMoveTo()) {
            if (!piece.isEmpty()) pieces.append(piece);
            piece.clear();
        } else if (element.type != QPainterPath::CurveToDataElement && piece.size() > 1) {
            pieces.append(piece);
            piece = {piece.last()};
        }
        piece.append(element);
    }
    pieces.append(piece);
    return pieces;
}

QList<QPointF> PathShift::shiftLine(const PainterLine& piece, double distance)
{
    const QLineF normal = piece.normalVector();
    const double length = normal.length();
    QList<QPointF> shifted = piece;
    if (length <= 0) return shifted;
    const QPointF offset = (normal.p2() - normal.p1()) * (distance / length);
    for (QPointF& point : shifted) point += offset;
    return shifted;
}

QLineF PathShift::shiftLine(const QLineF& line, double distance)
{
    const QList<QPointF> shifted = shiftLine(PainterLine{line.p1(), line.p2()}, distance);
    return {shifted.first(), shifted.last()};
}

QPainterPath PathShift::shift(const QPainterPath& path, double distance)
{
    QPainterPath result;
    const QList<PainterLine> pieces = pathToLines(path);
    for (const PainterLine& piece : pieces) {
        const QList<QPointF> points = shiftLine(piece, distance);
        if (points.isEmpty()) continue;
        result.moveTo(points.first());
        if (points.size() < 4) {
            result.lineTo(points.last());
        } else {
            result.cubicTo(points.at(1), points.at(2), points.at(3));
        }
    }
    return result;
}

#include "tools/select/TESelection.h"

#include "hv_utils/PixelTracer.h"
#include "hv_utils/hvu_stream.h"

#include <limits>

namespace {

QPainterPath rectPath(const QRectF& rect)
{
    QPainterPath path;
    path.addRect(rect);
    return path;
}

QPainterPath combinedAsShapes(const QPainterPath& a, const QPainterPath& b, TESelection::Mode mode)
{
    switch (mode) {
    case TESelection::Union:
        return a.united(b);
    case TESelection::Subtraction:
        return a.subtracted(b);
    case TESelection::Intersection:
        return a.intersected(b);
    default:
        return b;
    }
}

/// The places of all lines in one direction, numbered from 0 on.
class Ruler
{
public:
    void reach(double place)
    {
        m_first = std::min(m_first, int(place));
        m_last = std::max(m_last, int(place));
    }
    void prepare() { m_numbers.resize(size_t(m_last - m_first + 1)); }
    void mark(double place) { m_numbers[size_t(int(place) - m_first)] = 1; }
    void finish()
    {
        for (size_t i = 0; i < m_numbers.size(); ++i) {
            if (!m_numbers[i]) continue;
            m_numbers[i] = int(m_places.size());
            m_places.push_back(int(i) + m_first);
        }
    }
    int spaces() const { return int(m_places.size()) - 1; }
    int number(double place) const { return m_numbers[size_t(int(place) - m_first)]; }
    int place(double number) const { return m_places[size_t(number)]; }

private:
    int m_first = std::numeric_limits<int>::max();
    int m_last = std::numeric_limits<int>::min();
    std::vector<int> m_numbers;
    std::vector<int> m_places;
};

template <class Use>
void forCorners(const QPainterPath& path, const Use& use)
{
    for (int i = 0; i < path.elementCount(); ++i) use(path.elementAt(i));
}

template <class Map>
QPainterPath mapped(QPainterPath path, const Map& map)
{
    for (int i = 0; i < path.elementCount(); ++i) {
        const QPointF corner = map(path.elementAt(i));
        path.setElementPositionAt(i, corner.x(), corner.y());
    }
    return path;
}

/// All pixels between two lines count as one: a few rectangles on a large canvas are a few pixels.
class Grid
{
public:
    Grid(const QPainterPath& a, const QPainterPath& b)
    {
        const auto forAll = [&](const auto& use) {
            forCorners(a, use);
            forCorners(b, use);
        };
        forAll([this](const QPointF& corner) {
            m_columns.reach(corner.x());
            m_rows.reach(corner.y());
        });
        m_columns.prepare();
        m_rows.prepare();
        forAll([this](const QPointF& corner) {
            m_columns.mark(corner.x());
            m_rows.mark(corner.y());
        });
        m_columns.finish();
        m_rows.finish();
    }
    QSize size() const { return {m_columns.spaces(), m_rows.spaces()}; }
    QPainterPath toGrid(const QPainterPath& path) const
    {
        return mapped(path, [this](const QPointF& corner) {
            return QPointF(m_columns.number(corner.x()), m_rows.number(corner.y()));
        });
    }
    QPainterPath fromGrid(const QPainterPath& path) const
    {
        return mapped(path, [this](const QPointF& corner) {
            return QPointF(m_columns.place(corner.x()), m_rows.place(corner.y()));
        });
    }

private:
    Ruler m_columns;
    Ruler m_rows;
};

/// The pixels whose centres lie in the shape.
QPainterPath alongPixels(const QPainterPath& shape)
{
    if (PixelTracer::isOnEdges(shape)) return shape;
    const QRect area = shape.boundingRect().toAlignedRect();
    const QImage mask = PixelTracer::mask(shape, area);
    PixelTracer tracer(mask.size());
    for (int y = 0; y < mask.height(); ++y) {
        const uchar* row = mask.constScanLine(y);
        uchar* states = &tracer.at(0, y);
        for (int x = 0; x < mask.width(); ++x)
            states[x] = row[x] ? PixelTracer::Inside : PixelTracer::Outside;
    }
    return tracer.outlines(mask.rect()).translated(area.topLeft());
}

/// For outlines along pixels. The magic wand makes some with 100,000 corners, which take seconds as
/// shapes; and where two shapes share an edge, a line would stay there.
QPainterPath combinedAsPixels(const QPainterPath& a, const QPainterPath& b, TESelection::Mode mode)
{
    const Grid grid(a, b);
    const QRect area(QPoint(0, 0), grid.size());
    if (area.isEmpty()) return {};
    const QImage first = PixelTracer::mask(grid.toGrid(a), area);
    const QImage second = PixelTracer::mask(grid.toGrid(b), area);
    const int flip = mode == TESelection::Subtraction ? 255 : 0;
    PixelTracer tracer(area.size());
    for (int y = 0; y < area.height(); ++y) {
        const uchar* one = first.constScanLine(y);
        const uchar* other = second.constScanLine(y);
        uchar* states = &tracer.at(0, y);
        for (int x = 0; x < area.width(); ++x) {
            const int both =
                mode == TESelection::Union ? one[x] | other[x] : one[x] & (other[x] ^ flip);
            states[x] = both ? PixelTracer::Inside : PixelTracer::Outside;
        }
    }
    return grid.fromGrid(tracer.outlines(area));
}

/// A shape keeps its slanted and round edges, unless it meets so many corners of pixels that nobody
/// would wait for that.
QPainterPath combined(const QPainterPath& a, const QPainterPath& b, TESelection::Mode mode)
{
    constexpr int MANY = 2000;
    if (a.isEmpty() || b.isEmpty()) return combinedAsShapes(a, b, mode);
    const bool isAOnEdges = PixelTracer::isOnEdges(a), isBOnEdges = PixelTracer::isOnEdges(b);
    const bool hasManyCorners =
        (isAOnEdges && a.elementCount() > MANY) || (isBOnEdges && b.elementCount() > MANY);
    return (isAOnEdges && isBOnEdges) || hasManyCorners
               ? combinedAsPixels(alongPixels(a), alongPixels(b), mode)
               : combinedAsShapes(a, b, mode);
}

bool enclosesAnything(const QPainterPath& path)
{
    const QRectF bounds = path.boundingRect();
    return path.elementCount() >= 3 && bounds.width() > 0 && bounds.height() > 0;
}

} // namespace

TESelection::TESelection(const QPainterPath& path, double margin)
    : m_margin(margin)
{
    if (path.elementCount() >= 3) replaceSelection(path);
}

QPainterPath TESelection::fullPath() const
{
    if (m_isStale) {
        m_fullPath = QPainterPath();
        for (const QPainterPath& part : m_parts)
            m_fullPath = m_fullPath.isEmpty() ? part : combined(m_fullPath, part, Union);
        m_isStale = false;
    }
    return m_fullPath;
}

bool TESelection::isValid() const
{
    return enclosesAnything(fullPath());
}

QRectF TESelection::boundingRect(bool withMargin) const
{
    const QRectF bounds = fullPath().boundingRect();
    const double margin = withMargin ? m_margin : 0;
    return bounds.adjusted(-margin, -margin, 2 * margin, 2 * margin);
}

void TESelection::clear()
{
    m_parts.clear();
    m_isStale = true;
}

void TESelection::replaceSelection(const QPainterPath& path)
{
    m_parts = {path};
    m_isStale = true;
}

void TESelection::uniteSelection(const QPainterPath& path)
{
    m_parts.append(path);
    m_isStale = true;
}

void TESelection::subtractSelection(const QPainterPath& path)
{
    keepPieces(path, Subtraction);
}

void TESelection::intersectSelection(const QPainterPath& path)
{
    keepPieces(path, Intersection);
}

/// Slivers go.
void TESelection::keepPieces(const QPainterPath& path, Mode mode)
{
    QList<QPainterPath> pieces;
    for (const QPainterPath& part : std::as_const(m_parts)) {
        const QPainterPath piece = combined(part, path, mode);
        if (enclosesAnything(piece)) pieces.append(piece);
    }
    m_parts = pieces;
    m_isStale = true;
}

void TESelection::update(const QPainterPath& path, Mode mode)
{
    switch (mode) {
    case Replace:
        return replaceSelection(path);
    case Union:
        return uniteSelection(path);
    case Subtraction:
        return subtractSelection(path);
    case Intersection:
        return intersectSelection(path);
    }
}

void TESelection::translate(const QPointF& way)
{
    for (QPainterPath& part : m_parts) part.translate(way);
    m_isStale = true;
}

TESelection TESelection::transformed(const QTransform& transform) const
{
    return {transform.map(fullPath()), m_margin};
}

TESelection TESelection::intersected(const QPainterPath& path) const
{
    QPainterPath common = combined(fullPath(), path, Intersection);
    common.closeSubpath();
    return {common, m_margin};
}

TESelection TESelection::intersected(const QRect& rect) const
{
    return intersected(rectPath(rect));
}

TESelection TESelection::inverted(bool withMargin) const
{
    return subtractFrom(boundingRect(withMargin));
}

TESelection TESelection::subtractFrom(const TESelection& other) const
{
    const QPainterPath all = other.fullPath();
    return {isValid() ? combined(all, fullPath(), Subtraction) : all, m_margin};
}

TESelection TESelection::subtractFrom(const QPainterPath& path) const
{
    return subtractFrom(TESelection(path, m_margin));
}

TESelection TESelection::subtractFrom(const QRectF& rect) const
{
    return subtractFrom(rectPath(rect));
}

QDataStream& operator<<(QDataStream& stream, const TESelection& selection)
{
    return stream << selection.m_margin << selection.fullPath();
}

QDataStream& operator>>(QDataStream& stream, TESelection& selection)
{
    stream >> selection.m_margin;
    selection.replaceSelection(HVUtils::readPath(stream));
    return stream;
}

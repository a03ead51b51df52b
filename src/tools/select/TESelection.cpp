/*
 * Keeps an area either as an outline or as a set of pixels, and combines areas in the form that
 * suits them. replaceSelection(), replacePixels() and update() leave at most one of the two forms
 * filled, and the other methods ask m_pixels.isEmpty() to learn which one counts. Methods that
 * return a selection work on a copy. In a stream, a line of two elements announces pixels, so
 * writeArea() and readArea() must change together.
 */
#include "tools/select/TESelection.h"

#include "hv_utils/hvu_stream.h"

namespace {

QPainterPath rectPath(const QRectF& rect)
{
    QPainterPath path;
    path.addRect(rect);
    return path;
}

// The bounds are checked too, because a path that runs to and fro along one level line has enough
// elements but no height.
bool enclosesAnything(const QPainterPath& path)
{
    const QRectF bounds = path.boundingRect();
    return path.elementCount() >= 3 && bounds.width() > 0 && bounds.height() > 0;
}

/// Of two outlines or two sets of pixels.
template <class Area>
Area combined(const Area& a, const Area& b, TESelection::Mode mode)
{
    switch (mode) {
    case TESelection::Union:
        return a.united(b);
    case TESelection::Subtraction:
        return a.subtracted(b);
    default:
        return a.intersected(b);
    }
}

/// Outlines with more corners are kept as pixels.
constexpr int MANY = 2000;

} // namespace

TESelection::TESelection(const QPainterPath& path, double margin)
    : m_margin(margin)
{
    if (path.elementCount() >= 3) replaceSelection(path);
}

TESelection::TESelection(const PixelArea& pixels, double margin)
    : m_margin(margin)
{
    replacePixels(pixels);
}

QPainterPath TESelection::fullPath() const
{
    return m_pixels.isEmpty() ? m_outline : m_pixels.outlines();
}

bool TESelection::isValid() const
{
    return !m_pixels.isEmpty() || enclosesAnything(m_outline);
}

bool TESelection::isTooSmall() const
{
    constexpr double SMALLEST_AREA = 4;
    const QRectF bounds = boundingRect(false);
    return bounds.width() * bounds.height() < SMALLEST_AREA;
}

bool TESelection::hasAreaOf(const TESelection& other) const
{
    if (boundingRect(false) != other.boundingRect(false)) return false;
    // Outlines are compared element by element, so the same shape begun at another corner counts
    // as different here.
    if (!isOnPixelEdges() || !other.isOnPixelEdges()) return m_outline == other.m_outline;
    const PixelArea mine = toPixels(), theirs = other.toPixels();
    return mine.subtracted(theirs).isEmpty() && theirs.subtracted(mine).isEmpty();
}

bool TESelection::contains(const QPoint& pixel) const
{
    return m_pixels.isEmpty() ? m_outline.contains(QPointF(pixel) + QPointF(0.5, 0.5))
                              : m_pixels.contains(pixel);
}

QRectF TESelection::boundingRect(bool withMargin) const
{
    const QRectF bounds = m_pixels.isEmpty() ? m_outline.boundingRect() : m_pixels.bounds();
    const double margin = withMargin ? m_margin : 0;
    // The last two numbers move the right and lower edges: with a margin of 1, a square from 10 to
    // 30 becomes one from 9 to 32.
    return bounds.adjusted(-margin, -margin, 2 * margin, 2 * margin);
}

void TESelection::clear()
{
    m_outline = QPainterPath();
    m_pixels = PixelArea();
}

void TESelection::replaceSelection(const QPainterPath& path)
{
    clear();
    if (path.elementCount() > MANY && PixelArea::isOnEdges(path)) {
        replacePixels({path, path.boundingRect().toAlignedRect()});
    } else {
        m_outline = path;
    }
}

void TESelection::replacePixels(const PixelArea& pixels)
{
    // An empty result means too many corners, or no pixels at all. Either way the pixels are kept,
    // and otherwise dropped in favour of the outline.
    m_outline = pixels.outlines(MANY);
    m_pixels = m_outline.isEmpty() ? pixels : PixelArea();
}

bool TESelection::isOnPixelEdges() const
{
    return !m_pixels.isEmpty() || PixelArea::isOnEdges(m_outline);
}

PixelArea TESelection::toPixels() const
{
    return m_pixels.isEmpty() ? PixelArea(m_outline, alignedRect()) : m_pixels;
}

void TESelection::update(const QPainterPath& path, Mode mode)
{
    TESelection other;
    other.replaceSelection(path);
    update(other, mode);
}

/// Shapes keep their slanted and round edges, unless there are so many corners that nobody would
/// wait for that: those of pixels, or of pixels that have been turned. What lies along pixels is
/// not combined as shapes: two that share an edge would leave a line there.
void TESelection::update(const TESelection& other, Mode mode)
{
    // The other area is taken over in the form it has, but this selection's margin stays.
    if (mode == Replace || (mode == Union && !isValid())) {
        m_outline = other.m_outline;
        m_pixels = other.m_pixels;
        return;
    }
    // combined() treats an unknown mode as an intersection, so such a mode has to stop here.
    if (mode != Union && mode != Subtraction && mode != Intersection) return;
    const QRect all = alignedRect() | other.alignedRect();
    constexpr qint64 VAST = 1LL << 30;
    constexpr int ENDLESS = 20000;
    // The product needs 64 bits: 50000 by 50000 is 2.5 billion, more than an int holds. Such an
    // area is vast, so two outlines are combined as shapes even when they lie on pixel edges; once
    // either side is pixels, pixels it remains.
    const bool isVast = qint64(all.width()) * all.height() > VAST;
    const bool isEndless = m_outline.elementCount() + other.m_outline.elementCount() > ENDLESS;
    if (!m_pixels.isEmpty() || !other.m_pixels.isEmpty() ||
        (!isVast && (isEndless || (isOnPixelEdges() && other.isOnPixelEdges())))) {
        replacePixels(combined(toPixels(), other.toPixels(), mode));
    } else {
        m_outline = combined(m_outline, other.m_outline, mode);
        if (!enclosesAnything(m_outline)) clear();
    }
}

void TESelection::translate(const QPointF& way)
{
    // A way of (2.5, 0) rounds to (3, 0) and differs from it, so pixels are then traced and moved
    // as an outline, since they cannot lie between pixels.
    const QPoint whole = way.toPoint();
    if (!m_pixels.isEmpty() && whole == way) {
        m_pixels = m_pixels.translated(whole);
    } else {
        replaceSelection(fullPath().translated(way));
    }
}

TESelection TESelection::transformed(const QTransform& transform) const
{
    if (transform.type() > QTransform::TxTranslate) return {transform.map(fullPath()), m_margin};
    TESelection result = *this;
    result.translate({transform.dx(), transform.dy()});
    return result;
}

TESelection TESelection::intersected(const QPainterPath& path) const
{
    TESelection common = *this;
    common.update(path, Intersection);
    return common;
}

TESelection TESelection::intersected(const QRect& rect) const
{
    return intersected(rectPath(rect));
}

TESelection TESelection::inverted(bool withMargin) const
{
    // Without the margin, a plain rectangle leaves nothing, as it fills its own bounds.
    return subtractFrom(boundingRect(withMargin));
}

TESelection TESelection::subtractFrom(const TESelection& other) const
{
    TESelection rest = other;
    rest.m_margin = m_margin;
    if (isValid()) rest.update(*this, Subtraction);
    return rest;
}

TESelection TESelection::subtractFrom(const QPainterPath& path) const
{
    return subtractFrom(TESelection(path, m_margin));
}

TESelection TESelection::subtractFrom(const QRectF& rect) const
{
    return subtractFrom(rectPath(rect));
}

void TESelection::writeArea(QDataStream& stream) const
{
    if (m_pixels.isEmpty()) {
        stream << m_outline;
        return;
    }
    const QRectF bounds = m_pixels.bounds();
    QPainterPath line(bounds.topLeft());
    line.lineTo(bounds.bottomRight());
    stream << line << m_pixels;
}

void TESelection::readArea(QDataStream& stream)
{
    constexpr int LINE = 2;
    replaceSelection(HVUtils::readPath(stream));
    if (m_outline.elementCount() != LINE) return;
    // replaceSelection() has kept the line as an outline. It must go before the pixels arrive, or
    // both forms would be filled.
    clear();
    stream >> m_pixels;
}

QDataStream& operator<<(QDataStream& stream, const TESelection& selection)
{
    stream << selection.margin();
    selection.writeArea(stream);
    return stream;
}

QDataStream& operator>>(QDataStream& stream, TESelection& selection)
{
    double margin = 0;
    stream >> margin;
    selection.setMargin(margin);
    selection.readArea(stream);
    return stream;
}

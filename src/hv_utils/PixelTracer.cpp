/*
 * Turns states set through at() into outlines, and paths into masks. A scan over the states finds
 * left edges that no outline has used yet and follows each around its piece or hole. For a mask,
 * vertical edges leave marks that a running sum along each row turns into 0 or 255; paths with
 * slanted, curved or off-grid lines are painted by QPainter instead.
 */
#include "hv_utils/PixelTracer.h"

#include "hv_utils/hvu_image.h"

#include <QPainter>

#include <cmath>

namespace {

/// Marks where rows enter and leave the area; a sum along each row then fills it.
void markEdge(QImage* marks, const QRect& rect, const QPointF& from, const QPointF& to,
              bool oddEven)
{
    // Horizontal edges change nothing along a row, nor do edges right of the rectangle. Those left
    // of it count in column 0, so that a row which begins inside the area starts with the right
    // sum.
    if (from.x() != to.x() || from.x() > rect.right()) return;
    const int column = std::max(0, int(from.x()) - rect.left());
    const bool isDown = from.y() < to.y();
    const int top = std::max(int(std::min(from.y(), to.y())), rect.top()) - rect.top();
    // The lower end is exclusive: an edge from y = 2 to y = 5 marks rows 2, 3 and 4.
    const int end = std::min(int(std::max(from.y(), to.y())) - 1, rect.bottom()) - rect.top();
    const uchar step = oddEven || isDown ? 1 : uchar(-1);
    uchar* mark = marks->scanLine(0) + top * marks->bytesPerLine() + column;
    for (int y = top; y <= end; ++y, mark += marks->bytesPerLine())
        *mark = oddEven ? *mark ^ 1 : *mark + step;
}

// The winding sum wraps as a byte: 1 in column 2 and 255 in column 5 give 1 in columns 2 to 4 and
// 0 from there on.
void fillRows(QImage* marks, bool oddEven)
{
    for (int y = 0; y < marks->height(); ++y) {
        uchar* row = marks->scanLine(y);
        uchar sum = 0;
        for (int x = 0; x < marks->width(); ++x) {
            sum = oddEven ? sum ^ row[x] : sum + row[x];
            row[x] = sum ? 255 : 0;
        }
    }
}

} // namespace

PixelTracer::PixelTracer(const QSize& size)
    : m_stride(size.width() + 2)
    , m_states(size_t(m_stride) * (size.height() + 2), Unknown)
{
    for (int x = -1; x <= size.width(); ++x) at(x, -1) = at(x, size.height()) = Outside;
    for (int y = 0; y < size.height(); ++y) at(-1, y) = at(size.width(), y) = Outside;
}

/// The inside pixels around a corner: 1 top left, 2 top right, 4 bottom left, 8 bottom right.
int PixelTracer::cornerType(int x, int y)
{
    // Traced counts as inside, so marking pixels on the way leaves the corner types as they were.
    const uchar* below = &at(x, y);
    const uchar* above = below - m_stride;
    return (above[-1] >= Inside) + 2 * (above[0] >= Inside) + 4 * (below[-1] >= Inside) +
           8 * (below[0] >= Inside);
}

/// Follows one outline, starting downwards on the left edge of pixel (x, y). The region lies to the
/// left of the way; pixels that touch only at a corner are passed one after the other.
void PixelTracer::trace(QPainterPath& path, int x, int y)
{
    enum Step { Up, Right, Down, Left, Saddle };
    static constexpr Step steps[16] = {Down, Up,     Right, Right, Left, Up, Saddle, Right,
                                       Down, Saddle, Down,  Down,  Left, Up, Left,   Down};
    path.moveTo(x, y);
    Step previous = Down;
    while (true) {
        const int type = cornerType(x, y);
        Step step = steps[type];
        // Types 6 and 9 are two pixels touching diagonally, and the last step tells which one is
        // being followed. After Up in type 6 it is the bottom left one, so the way turns left
        // along its top.
        if (type == 6) step = previous == Up ? Left : Right;
        if (type == 9) step = previous == Right ? Up : Down;
        // Only a step down marks a pixel, as it passes the left edge, so a marked one here means
        // that the way is back at its start.
        if (step == Down && at(x, y) == Traced) break;
        if (step != previous) path.lineTo(x, y);
        previous = step;
        if (step == Down) at(x, y) = Traced;
        x += (step == Right) - (step == Left);
        y += (step == Down) - (step == Up);
    }
    path.lineTo(x, y);
}

QPainterPath PixelTracer::outlines(const QRect& bounds)
{
    QPainterPath path;
    for (int y = bounds.top(); y <= bounds.bottom(); ++y) {
        const uchar* row = &at(0, y);
        // A hole is found at a pixel on its right side. The outside border allows reading x - 1 at
        // x = 0.
        for (int x = bounds.left(); x <= bounds.right(); ++x)
            if (row[x] == Inside && row[x - 1] < Inside) trace(path, x, y);
    }
    return path;
}

bool PixelTracer::isOnEdges(const QPainterPath& path)
{
    const auto isWhole = [](double value) { return value == std::floor(value); };
    const auto isStraight = [](const QPointF& a, const QPointF& b) {
        return a.x() == b.x() || a.y() == b.y();
    };
    QPointF start, last;
    for (int i = 0; i < path.elementCount(); ++i) {
        const QPainterPath::Element element = path.elementAt(i);
        // Filling closes each subpath, so the line back to its start must be straight as well.
        if (element.type > QPainterPath::LineToElement || !isWhole(element.x) ||
            !isWhole(element.y) || !isStraight(last, element.isMoveTo() ? start : element))
            return false;
        if (element.isMoveTo()) start = element;
        last = element;
    }
    return isStraight(last, start);
}

QImage PixelTracer::mask(const QPainterPath& path, const QRect& rect)
{
    QImage result(rect.size(), QImage::Format_Alpha8);
    if (result.isNull()) return result;
    result.fill(0);
    if (!isOnEdges(path)) {
        QPainter painter(&result);
        painter.translate(-rect.topLeft());
        painter.fillPath(path, Qt::black);
        return result;
    }
    const bool oddEven = path.fillRule() == Qt::OddEvenFill;
    QPointF start, last;
    for (int i = 0; i < path.elementCount(); ++i) {
        const QPainterPath::Element element = path.elementAt(i);
        if (element.isMoveTo()) {
            // Closes the previous subpath; at the first element both points are (0, 0), which
            // marks nothing.
            markEdge(&result, rect, last, start, oddEven);
            start = element;
        } else {
            markEdge(&result, rect, last, element, oddEven);
        }
        last = element;
    }
    markEdge(&result, rect, last, start, oddEven);
    constexpr int BAND_HEIGHT = 64;
    HVUtils::drawInBands(&result, result.rect(), BAND_HEIGHT,
                         [oddEven](QImage* band, int) { fillRows(band, oddEven); });
    return result;
}

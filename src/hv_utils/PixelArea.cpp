#include "hv_utils/PixelArea.h"

#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_parallel.h"

#include <QDataStream>
#include <QPainter>
#include <QtEndian>

#include <array>
#include <bit>
#include <cmath>
#include <numeric>

namespace {

constexpr int WORD = 64;
constexpr int BYTE = 8;
/// Words are read from any byte on, also from the last one.
constexpr int SLACK = WORD / BYTE;
constexpr int BAND_HEIGHT = 64;

int bytesOfRow(const QRect& rect)
{
    return (rect.right() >> 3) - (rect.left() >> 3) + 1;
}

/// In whole words.
QByteArray clearBits(const QRect& rect)
{
    const qsizetype bytes = qsizetype(bytesOfRow(rect)) * rect.height() + SLACK;
    return {(bytes + SLACK - 1) / SLACK * SLACK, '\0'};
}

void inBandsOfRows(const QRect& rect, const std::function<void(int top, int bottom)>& work)
{
    HVUtils::inParallel((rect.height() + BAND_HEIGHT - 1) / BAND_HEIGHT, [&](int band) {
        const int top = rect.top() + band * BAND_HEIGHT;
        work(top, std::min(top + BAND_HEIGHT - 1, rect.bottom()));
    });
}

// Places in a row are counted from its first byte on, and runs end before `end`.

bool isSet(const uchar* row, int x)
{
    return row[x >> 3] >> (x & 7) & 1;
}

/// The pixels from a place on, that in the lowest bit; the upper 7 bits may be missing.
quint64 wordAt(const uchar* row, int x)
{
    return qFromLittleEndian<quint64>(row + (x >> 3)) >> (x & 7);
}

/// The next place in the area.
int nextSet(const uchar* row, int x, int end)
{
    while (x < end) {
        if (const quint64 word = wordAt(row, x)) return std::min(x + std::countr_zero(word), end);
        x += WORD - (x & 7);
    }
    return end;
}

/// The next place outside the area.
int endOfRun(const uchar* row, int x, int end)
{
    while (x < end) {
        const int count = std::countr_one(wordAt(row, x));
        const int known = WORD - (x & 7);
        if (count < known) return std::min(x + count, end);
        x += known;
    }
    return end;
}

int startOfRun(const uchar* row, int x)
{
    while (x > 0 && isSet(row, x - 1)) x -= (x & 7) == 0 && row[(x >> 3) - 1] == 0xff ? BYTE : 1;
    return x;
}

template <class Change>
void changeRun(uchar* row, int start, int end, const Change& change)
{
    const int last = (end - 1) >> 3;
    uchar mask = uchar(0xff << (start & 7));
    for (int i = start >> 3; i < last; ++i, mask = 0xff) change(row[i], mask);
    change(row[last], uchar(mask & 0xff >> (7 - ((end - 1) & 7))));
}

void setRun(uchar* row, int start, int end)
{
    changeRun(row, start, end, [](uchar& byte, uchar mask) { byte |= mask; });
}

void clearRun(uchar* row, int start, int end)
{
    changeRun(row, start, end, [](uchar& byte, uchar mask) { byte &= ~mask; });
}

/// Eight bytes of 1 or 255 as bits.
uchar packed(const uchar* bytes)
{
    constexpr quint64 LOWEST_BITS = 0x0101010101010101;
    constexpr quint64 GATHER = 0x0102040810204080;
    return uchar((qFromLittleEndian<quint64>(bytes) & LOWEST_BITS) * GATHER >> 56);
}

/// Where an outline along pixels crosses the rows of a rectangle.
class Crossings
{
public:
    Crossings(const QPainterPath& path, const QRect& rect)
        : m_rect(rect)
        , m_isOddEven(path.fillRule() == Qt::OddEvenFill)
        , m_ends(size_t(rect.height()) + 1)
    {
        forUprightLines(path, [this](int, int y, bool) { ++m_ends[size_t(y) + 1]; });
        std::partial_sum(m_ends.begin(), m_ends.end(), m_ends.begin());
        m_all.resize(m_ends.back());
        std::vector<size_t> places = m_ends;
        forUprightLines(path, [&](int x, int y, bool isDown) {
            m_all[places[size_t(y)]++] = {x, isDown ? 1 : -1};
        });
    }

    /// Calls `use(start, end)` for each run of pixels inside.
    template <class Use>
    void forRuns(int y, const Use& use)
    {
        const auto first = m_all.begin() + ptrdiff_t(m_ends[size_t(y)]);
        const auto last = m_all.begin() + ptrdiff_t(m_ends[size_t(y) + 1]);
        std::sort(first, last);
        int winding = 0;
        for (auto crossing = first; crossing != last; ++crossing) {
            winding += crossing->second;
            const bool isInside = m_isOddEven ? winding & 1 : winding != 0;
            const int end = crossing + 1 == last ? m_rect.width() : (crossing + 1)->first;
            if (isInside && crossing->first < end) use(crossing->first, end);
        }
    }

private:
    /// Calls `use(x, y, isDown)` for each row that a line passes; x and y are counted from the
    /// rectangle's corner.
    template <class Use>
    void forUprightLines(const QPainterPath& path, const Use& use) const
    {
        const auto cross = [&](const QPointF& from, const QPointF& to) {
            if (from.x() != to.x() || from.x() > m_rect.right()) return;
            const int x = std::max(0, int(from.x()) - m_rect.left());
            const int top = std::max(int(std::min(from.y(), to.y())) - m_rect.top(), 0);
            const int bottom =
                std::min(int(std::max(from.y(), to.y())) - m_rect.top(), m_rect.height());
            for (int y = top; y < bottom; ++y) use(x, y, from.y() < to.y());
        };
        QPointF start, last;
        for (int i = 0; i < path.elementCount(); ++i) {
            const QPainterPath::Element element = path.elementAt(i);
            cross(last, element.isMoveTo() ? start : element);
            if (element.isMoveTo()) start = element;
            last = element;
        }
        cross(last, start);
    }

    QRect m_rect;
    bool m_isOddEven;
    /// Where the crossings of each row end, after a 0.
    std::vector<size_t> m_ends;
    std::vector<std::pair<int, int>> m_all;
};

PixelArea paintedPixels(const QPainterPath& shape, const QRect& rect)
{
    QImage mask(rect.size(), QImage::Format_Alpha8);
    if (mask.isNull()) return {};
    mask.fill(0);
    QPainter painter(&mask);
    painter.translate(-rect.topLeft());
    painter.fillPath(shape, Qt::black);
    painter.end();
    return {rect, [&](int y, uchar* row) {
                std::copy_n(mask.constScanLine(y - rect.top()), rect.width(), row);
            }};
}

using Visit = std::function<bool(const QPoint& corner, bool isFirst)>;

/// Follows the outlines of pixels that have a rim of others around them: nobody needs to look for
/// the edge.
class Outliner
{
public:
    Outliner(const uchar* bits, const QRect& bounds, const Visit& visit)
        : m_bits(bits)
        , m_stride(bytesOfRow(bounds))
        , m_height(bounds.height())
        , m_origin(bounds.left() & ~7, bounds.top())
        , m_passed(size_t(m_stride) * size_t(m_height) + SLACK)
        , m_visit(visit)
    {
    }

    void followAll();

private:
    /// The pixels around a corner: 1 top left, 2 top right, 4 bottom left, 8 bottom right.
    int cornerType(int x, int y) const
    {
        const uchar* const below = m_bits + qsizetype(y) * m_stride + ((x - 1) >> 3);
        const uchar* const above = below - m_stride;
        const auto pair = [shift = (x - 1) & 7](const uchar* bytes) {
            return (bytes[0] | bytes[1] << BYTE) >> shift & 3;
        };
        return pair(above) | pair(below) << 2;
    }
    bool follow(const QPoint& start);

    const uchar* m_bits;
    int m_stride;
    int m_height;
    /// Where the first byte begins: places are counted from there on.
    QPoint m_origin;
    /// Pixels whose left edge has been passed.
    std::vector<uchar> m_passed;
    const Visit& m_visit;
};

void Outliner::followAll()
{
    const int end = m_stride * BYTE;
    for (int y = 1; y < m_height - 1; ++y) {
        const uchar* const row = m_bits + qsizetype(y) * m_stride;
        const uchar* const passed = m_passed.data() + qsizetype(y) * m_stride;
        for (int x = 0; x < end; x += WORD) {
            const quint64 word = wordAt(row, x);
            const quint64 before = x > 0 && isSet(row, x - 1);
            // Beyond the end lies the next row.
            const quint64 own = end - x < WORD ? (quint64(1) << (end - x)) - 1 : ~quint64(0);
            const quint64 leftEdges = word & ~(word << 1 | before) & own;
            while (const quint64 left = leftEdges & ~wordAt(passed, x))
                if (!follow({x + std::countr_zero(left), y})) return;
        }
    }
}

/// Starts downwards on the left edge of a pixel. The area lies to the left of the way; pixels that
/// touch only at a corner are passed one after the other.
bool Outliner::follow(const QPoint& start)
{
    enum Step { Up, Right, Down, Left, Saddle };
    static constexpr Step steps[16] = {Down, Up,     Right, Right, Left, Up, Saddle, Right,
                                       Down, Saddle, Down,  Down,  Left, Up, Left,   Down};
    if (!m_visit(start + m_origin, true)) return false;
    auto [x, y] = start;
    Step previous = Down;
    while (true) {
        const int type = cornerType(x, y);
        Step step = steps[type];
        if (type == 6) step = previous == Up ? Left : Right;
        if (type == 9) step = previous == Right ? Up : Down;
        uchar* const passed = m_passed.data() + qsizetype(y) * m_stride;
        if (step == Down && isSet(passed, x)) break;
        if (step != previous && !m_visit(QPoint(x, y) + m_origin, false)) return false;
        previous = step;
        if (step == Down) setRun(passed, x, x + 1);
        x += (step == Right) - (step == Left);
        y += (step == Down) - (step == Up);
    }
    return m_visit(start + m_origin, false);
}

} // namespace

PixelArea::PixelArea(const QRect& rect)
{
    if (rect.isEmpty()) return;
    m_bounds = rect;
    m_bits = clearBits(rect);
    const int start = rect.left() & 7;
    for (int y = rect.top(); y <= rect.bottom(); ++y) setRun(row(y), start, start + rect.width());
}

PixelArea::PixelArea(const QRect& rect, const std::function<void(int y, uchar* row)>& mark)
{
    PixelArea area = PixelArea().framed(rect);
    if (rect.isEmpty()) return;
    inBandsOfRows(rect, [&](int top, int bottom) {
        const int bytes = bytesOfRow(rect);
        std::vector<uchar> marks(size_t(bytes) * BYTE);
        for (int y = top; y <= bottom; ++y) {
            std::fill(marks.begin(), marks.end(), uchar(0));
            mark(y, marks.data() + (rect.left() & 7));
            uchar* bits = area.row(y);
            for (int i = 0; i < bytes; ++i) bits[i] = packed(marks.data() + i * BYTE);
        }
    });
    *this = area.trimmed();
}

PixelArea::PixelArea(const QPainterPath& shape, const QRect& rect)
{
    const QRect seen = rect & shape.boundingRect().toAlignedRect();
    if (seen.isEmpty()) return;
    if (!isOnEdges(shape)) {
        *this = paintedPixels(shape, seen);
        return;
    }
    PixelArea area = PixelArea().framed(seen);
    Crossings crossings(shape, seen);
    inBandsOfRows(seen, [&](int top, int bottom) {
        const int left = seen.left() & 7;
        for (int y = top; y <= bottom; ++y)
            crossings.forRuns(y - seen.top(), [bits = area.row(y), left](int start, int end) {
                setRun(bits, left + start, left + end);
            });
    });
    *this = area.trimmed();
}

uchar* PixelArea::row(int y)
{
    return reinterpret_cast<uchar*>(m_bits.data()) +
           qsizetype(y - m_bounds.top()) * bytesOfRow(m_bounds);
}

const uchar* PixelArea::row(int y) const
{
    return reinterpret_cast<const uchar*>(m_bits.constData()) +
           qsizetype(y - m_bounds.top()) * bytesOfRow(m_bounds);
}

bool PixelArea::contains(const QPoint& pixel) const
{
    return m_bounds.contains(pixel) &&
           isSet(row(pixel.y()), pixel.x() - m_bounds.left() + (m_bounds.left() & 7));
}

PixelArea PixelArea::framed(const QRect& frame) const
{
    PixelArea result;
    if (frame.isEmpty()) return result;
    result.m_bounds = frame;
    result.m_bits = clearBits(frame);
    const QRect common = frame & m_bounds;
    if (common.isEmpty()) return result;
    const int first = common.left() >> 3;
    const int last = common.right() >> 3;
    for (int y = common.top(); y <= common.bottom(); ++y) {
        uchar* to = result.row(y) + first - (frame.left() >> 3);
        std::copy_n(row(y) + first - (m_bounds.left() >> 3), last - first + 1, to);
        to[0] &= uchar(0xff << (common.left() & 7));
        to[last - first] &= uchar(0xff >> (7 - (common.right() & 7)));
    }
    return result;
}

PixelArea PixelArea::trimmed() const
{
    const int end = isEmpty() ? 0 : bytesOfRow(m_bounds) * BYTE;
    int left = end, right = -1, top = 0, bottom = -1;
    for (int y = m_bounds.top(); y <= m_bounds.bottom(); ++y) {
        const uchar* const bits = row(y);
        const int first = nextSet(bits, 0, end);
        if (first == end) continue;
        left = std::min(left, first);
        for (int x; (x = nextSet(bits, right + 1, end)) < end;) right = endOfRun(bits, x, end) - 1;
        if (bottom < top) top = y;
        bottom = y;
    }
    if (right < 0) return {};
    const int origin = m_bounds.left() & ~7;
    const QRect bounds(QPoint(origin + left, top), QPoint(origin + right, bottom));
    return bounds == m_bounds ? *this : framed(bounds);
}

template <class Combine>
PixelArea PixelArea::combined(const PixelArea& other, const QRect& frame,
                              const Combine& combine) const
{
    PixelArea result = framed(frame);
    const PixelArea second = other.framed(frame);
    const auto* from = reinterpret_cast<const quint64*>(second.m_bits.constData());
    auto* to = reinterpret_cast<quint64*>(result.m_bits.data());
    const qsizetype words = result.m_bits.size() / SLACK;
    for (qsizetype i = 0; i < words; ++i) to[i] = combine(to[i], from[i]);
    return result.trimmed();
}

PixelArea PixelArea::united(const PixelArea& other) const
{
    return combined(other, m_bounds | other.m_bounds, [](quint64 a, quint64 b) { return a | b; });
}

PixelArea PixelArea::subtracted(const PixelArea& other) const
{
    return combined(other, m_bounds, [](quint64 a, quint64 b) { return a & ~b; });
}

PixelArea PixelArea::intersected(const PixelArea& other) const
{
    return combined(other, m_bounds & other.m_bounds, [](quint64 a, quint64 b) { return a & b; });
}

PixelArea PixelArea::translated(const QPoint& way) const
{
    PixelArea result = *this;
    result.m_bounds.translate(way);
    if (isEmpty() || (way.x() & 7) == 0) return result;
    const int bytes = bytesOfRow(result.m_bounds);
    const int shift = (result.m_bounds.left() & 7) - (m_bounds.left() & 7);
    result.m_bits = clearBits(result.m_bounds);
    for (int y = m_bounds.top(); y <= m_bounds.bottom(); ++y) {
        const uchar* from = row(y);
        uchar* to = result.row(y + way.y());
        for (int i = 0; i < bytesOfRow(m_bounds); ++i) {
            const int moved = shift > 0 ? from[i] << shift : from[i] << BYTE >> -shift;
            // The lower half belongs to this byte when the way leads right, else the upper one.
            const int place = shift > 0 ? i : i - 1;
            if (place >= 0) to[place] |= uchar(moved);
            if (place + 1 < bytes) to[place + 1] |= uchar(moved >> BYTE);
        }
    }
    return result;
}

PixelArea PixelArea::connectedWith(const QPoint& pixel) const
{
    if (!contains(pixel)) return {};
    PixelArea open = *this;
    PixelArea result = PixelArea().framed(m_bounds);
    const int origin = m_bounds.left() & ~7;
    const int end = bytesOfRow(m_bounds) * BYTE;
    const qsizetype stride = bytesOfRow(m_bounds);
    uchar* const openBits = open.row(m_bounds.top());
    uchar* const foundBits = result.row(m_bounds.top());
    std::vector<QPoint> waiting{{pixel.x() - origin, pixel.y() - m_bounds.top()}};
    while (!waiting.empty()) {
        const auto [x, y] = waiting.back();
        waiting.pop_back();
        uchar* const row = openBits + y * stride;
        if (!isSet(row, x)) continue;
        const int left = startOfRun(row, x);
        const int right = endOfRun(row, x, end);
        clearRun(row, left, right);
        setRun(foundBits + y * stride, left, right);

        // One place stands for each run above and below.
        for (int next : {y - 1, y + 1}) {
            if (next < 0 || next >= m_bounds.height()) continue;
            const uchar* const bits = openBits + next * stride;
            for (int i = nextSet(bits, left, right); i < right; i = nextSet(bits, i, right)) {
                waiting.emplace_back(i, next);
                i = endOfRun(bits, i, right);
            }
        }
    }
    return result.trimmed();
}

QImage PixelArea::mask(const QRect& rect) const
{
    static const std::array<std::array<uchar, BYTE>, 256> unpacked = [] {
        std::array<std::array<uchar, BYTE>, 256> bytes;
        for (int bits = 0; bits < 256; ++bits)
            for (int i = 0; i < BYTE; ++i) bytes[size_t(bits)][size_t(i)] = bits >> i & 1 ? 255 : 0;
        return bytes;
    }();
    QImage result(rect.size(), QImage::Format_Alpha8);
    if (result.isNull()) return result;
    const PixelArea part = framed(rect);
    HVUtils::drawInBands(&result, result.rect(), BAND_HEIGHT, [&](QImage* band, int top) {
        const int skipped = rect.left() & 7;
        std::vector<uchar> row(size_t(bytesOfRow(rect)) * BYTE);
        for (int y = 0; y < band->height(); ++y) {
            const uchar* bits = part.row(rect.top() + top + y);
            for (size_t i = 0; i < row.size(); i += BYTE)
                std::copy_n(unpacked[bits[i / BYTE]].data(), BYTE, row.data() + i);
            std::copy_n(row.data() + skipped, rect.width(), band->scanLine(y));
        }
    });
    return result;
}

void PixelArea::visitOutlines(const Visit& visit) const
{
    if (isEmpty()) return;
    const PixelArea area = framed(m_bounds.adjusted(-1, -1, 1, 1));
    Outliner(area.row(area.m_bounds.top()), area.m_bounds, visit).followAll();
}

QPainterPath PixelArea::outlines(int most) const
{
    QPainterPath path;
    visitOutlines([&](const QPoint& corner, bool isFirst) {
        if (isFirst) {
            path.moveTo(corner);
        } else {
            path.lineTo(corner);
        }
        return path.elementCount() <= most;
    });
    return path.elementCount() <= most ? path : QPainterPath();
}

bool PixelArea::isOnEdges(const QPainterPath& path)
{
    const auto isWhole = [](double value) { return value == std::floor(value); };
    const auto isStraight = [](const QPointF& a, const QPointF& b) {
        return a.x() == b.x() || a.y() == b.y();
    };
    QPointF start, last;
    for (int i = 0; i < path.elementCount(); ++i) {
        const QPainterPath::Element element = path.elementAt(i);
        if (element.type > QPainterPath::LineToElement || !isWhole(element.x) ||
            !isWhole(element.y) || !isStraight(last, element.isMoveTo() ? start : element))
            return false;
        if (element.isMoveTo()) start = element;
        last = element;
    }
    return isStraight(last, start);
}

QDataStream& operator<<(QDataStream& stream, const PixelArea& area)
{
    return stream << area.m_bounds << area.m_bits;
}

QDataStream& operator>>(QDataStream& stream, PixelArea& area)
{
    stream >> area.m_bounds >> area.m_bits;
    const QRect& bounds = area.m_bounds;
    const qint64 bytes = bounds.isEmpty() ? 0 : qint64(bytesOfRow(bounds)) * bounds.height();
    if (area.m_bits.size() < bytes + SLACK && bytes > 0) {
        stream.setStatus(QDataStream::ReadCorruptData);
        area = PixelArea();
    }
    return stream;
}

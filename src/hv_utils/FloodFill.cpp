#include "hv_utils/FloodFill.h"

#include <algorithm>
#include <array>

namespace {

QImage with32Bits(const QImage& image)
{
    return image.isNull() || image.depth() == 32 ? image
                                                 : image.convertToFormat(QImage::Format_ARGB32);
}

} // namespace

FloodFill::FloodFill(const QImage& source, int tolerance)
    : m_source(with32Bits(source))
    , m_sourceBits(m_source.constBits())
    , m_tolerance(tolerance)
{
}

bool FloodFill::checkColor(const QPoint& point)
{
    return difference(sourcePixel(point)) < m_tolerance;
}

int FloodFill::difference(QRgb color) const
{
    return std::max({std::abs(qRed(color) - qRed(m_seedColor)),
                     std::abs(qGreen(color) - qGreen(m_seedColor)),
                     std::abs(qBlue(color) - qBlue(m_seedColor)),
                     std::abs(qAlpha(color) - qAlpha(m_seedColor))});
}

QRect FloodFill::rectRegion() const
{
    return QRect(QPoint(m_minimumX, m_minimumY), QPoint(m_maximumX - 1, m_maximumY - 1));
}

void FloodFill::fillRow(int left, int right, int y)
{
    QRgb* row = reinterpret_cast<QRgb*>(m_mask.scanLine(y));
    std::fill(row + left, row + right + 1, m_value);
    m_count += right - left + 1;
    m_minimumX = std::min(m_minimumX, left);
    m_maximumX = std::max(m_maximumX, right);
    m_minimumY = std::min(m_minimumY, y);
    m_maximumY = std::max(m_maximumY, y);
}

void FloodFill::buildMask(const QPoint& seed, QRgb value)
{
    m_value = value;
    m_count = 0;
    m_mask = QImage(m_source.size(), QImage::Format_ARGB32);
    m_mask.fill(ORIGINAL_VALUE);
    if (!m_source.rect().contains(seed) || value == ORIGINAL_VALUE) return;
    m_seedColor = sourcePixel(seed);

    // Neighbours mostly have the same colour, which is all that counts.
    QRgb lastColor = m_seedColor;
    bool isSimilar = checkColor(seed);
    const auto isOpen = [&](const QRgb* mask, const QRgb* source, int x, int y) {
        if (mask[x] != ORIGINAL_VALUE) return false;
        if (source[x] != lastColor) {
            lastColor = source[x];
            isSimilar = checkColor({x, y});
        }
        return isSimilar;
    };
    const int last = m_source.width() - 1;
    std::vector<QPoint> waiting{seed};
    while (!waiting.empty()) {
        const QPoint start = waiting.back();
        waiting.pop_back();
        const int y = start.y();
        const QRgb* mask = reinterpret_cast<const QRgb*>(m_mask.constScanLine(y));
        const QRgb* source = sourceLine(y);
        if (mask[start.x()] != ORIGINAL_VALUE) continue;

        int left = start.x();
        while (left > 0 && isOpen(mask, source, left - 1, y)) --left;
        int right = start.x();
        while (right < last && isOpen(mask, source, right + 1, y)) ++right;
        fillRow(left, right, y);

        // One place stands for each run of open pixels above and below.
        for (int next : {y - 1, y + 1}) {
            if (next < 0 || next >= m_source.height()) continue;
            const QRgb* line = reinterpret_cast<const QRgb*>(m_mask.constScanLine(next));
            source = sourceLine(next);
            bool inRun = false;
            for (int x = left; x <= right; ++x) {
                const bool open = isOpen(line, source, x, next);
                if (open && !inRun) waiting.emplace_back(x, next);
                inRun = open;
            }
        }
    }
}

template <class Visit>
void FloodFill::visitNeighbours(QPoint point, bool withDiagonals, const Visit& visit) const
{
    const QRect near =
        QRect(point - QPoint(1, 1), point + QPoint(1, 1)).intersected(m_source.rect());
    for (int y = near.top(); y <= near.bottom(); ++y)
        for (int x = near.left(); x <= near.right(); ++x)
            if ((x == point.x()) != (y == point.y()) ||
                (withDiagonals && x != point.x() && y != point.y()))
                visit(QPoint(x, y));
}

std::vector<QPoint> FloodFill::besideFill()
{
    std::vector<QPoint> pixels;
    const auto isFilled = [](const QRgb* row, int x) { return qAlpha(row[x]) > 0; };
    const auto row = [this](int y) {
        return &maskPixel({0, std::clamp(y, 0, m_mask.height() - 1)});
    };
    const int last = m_mask.width() - 1;
    for (int y = m_minimumY - 1; y <= m_maximumY + 1; ++y) {
        if (y < 0 || y >= m_mask.height()) continue;
        const QRgb *above = row(y - 1), *own = row(y), *below = row(y + 1);
        for (int x = std::max(m_minimumX - 1, 0); x <= std::min(m_maximumX + 1, last); ++x)
            if (own[x] == ORIGINAL_VALUE &&
                (isFilled(above, x) || isFilled(below, x) || isFilled(own, std::max(x - 1, 0)) ||
                 isFilled(own, std::min(x + 1, last))))
                pixels.emplace_back(x, y);
    }
    return pixels;
}

/// Adds all that rises steeply from these pixels, but nothing beyond outlines.
void FloodFill::climb(std::vector<QPoint>* slopes)
{
    constexpr int STEEP = 8;
    for (size_t i = 0; i < slopes->size(); ++i) {
        const QPoint point = (*slopes)[i];
        if (maskPixel(point) & OUTLINE) continue;
        const int height = difference(sourcePixel(point));
        visitNeighbours(point, false, [&](const QPoint& next) {
            QRgb& mark = maskPixel(next);
            if (mark != ORIGINAL_VALUE || difference(sourcePixel(next)) < height + STEEP) return;
            mark = TAKEN;
            slopes->push_back(next);
        });
    }
}

/// Whether the test holds in one of the four diagonal directions. It may ask which of the pixels
/// around have the colour of this one.
template <class Test>
bool FloodFill::isInAnyDirection(const QPoint& point, const Test& test) const
{
    const auto isSame = [&](int x, int y) {
        const QPoint other = point + QPoint(x, y);
        return m_source.rect().contains(other) && sourcePixel(other) == sourcePixel(point);
    };
    return test(isSame, -1, -1) || test(isSame, 1, -1) || test(isSame, -1, 1) || test(isSame, 1, 1);
}

/// Whether a line of one colour goes around a corner here.
bool FloodFill::isCorner(const QPoint& point) const
{
    return isInAnyDirection(point, [](const auto& isSame, int x, int y) {
        return isSame(x, 0) && isSame(2 * x, 0) && isSame(0, y) && isSame(0, 2 * y);
    });
}

/// Whether a line of one colour goes on in the next row or column from here, as a curve does that
/// was drawn without smoothing.
bool FloodFill::isStep(const QPoint& point) const
{
    return isInAnyDirection(point, [](const auto& isSame, int x, int y) {
        return isSame(x, y) &&
               ((isSame(-x, 0) && isSame(2 * x, y)) || (isSame(0, -y) && isSame(x, 2 * y)));
    });
}

/// Marks the lines of one colour that bend, as around an icon: they were drawn. Where a smooth edge
/// bends, each of its pixels has its own share of the ground.
bool FloodFill::findOutlines(const std::vector<QPoint>& slopes)
{
    constexpr size_t SHORTEST = 8; // around a single pixel
    constexpr int ONE_STEP = 2;    // has a pixel on each side, and may be a notch in a smooth edge
    bool isAnyFound = false;
    std::vector<QPoint> line;
    for (const QPoint& start : slopes) {
        const QRgb color = sourcePixel(start);
        const auto take = [&](const QPoint& point) {
            QRgb& mark = maskPixel(point);
            if (mark != TAKEN || sourcePixel(point) != color) return;
            mark |= COMPARED;
            line.push_back(point);
        };
        line.clear();
        take(start);
        for (size_t i = 0; i < line.size(); ++i) visitNeighbours(line[i], true, take);
        if (line.size() < SHORTEST) continue;

        int steps = 0;
        bool hasCorner = false;
        for (const QPoint& point : line) {
            steps += isStep(point);
            // A fill inside a frame does not touch its corners.
            visitNeighbours(point, false, [&](const QPoint& next) {
                hasCorner = hasCorner || (sourcePixel(next) == color && isCorner(next));
            });
        }
        if (!hasCorner && steps <= ONE_STEP) continue;
        for (const QPoint& point : line) maskPixel(point) |= OUTLINE;
        isAnyFound = true;
    }
    return isAnyFound;
}

/// The pixels of the slopes that rise from the fill to the full colour of what stands around it.
/// Behind the top of a thin line the ground begins that was not meant.
std::vector<QPoint> FloodFill::takeSlopes()
{
    std::vector<QPoint> slopes = besideFill();
    const auto beside = std::ptrdiff_t(slopes.size());
    for (const QPoint& point : slopes) maskPixel(point) = TAKEN;
    climb(&slopes);
    if (!findOutlines(slopes)) return slopes;

    // Once more, as what stands behind an outline has no part in the edge.
    const auto forget = [this](const QPoint& point) {
        if (maskPixel(point) & OUTLINE) return false;
        maskPixel(point) = ORIGINAL_VALUE;
        return true;
    };
    slopes.erase(std::remove_if(slopes.begin() + beside, slopes.end(), forget), slopes.end());
    climb(&slopes);
    return slopes;
}

void FloodFill::softenEdge()
{
    if (m_count == 0 || m_tolerance == 0) return;
    m_maskBits = m_mask.bits();
    const std::vector<QPoint> slopes = takeSlopes();
    std::array<std::vector<QPoint>, 256> byHeight;
    for (const QPoint& point : slopes) byHeight[difference(sourcePixel(point))].push_back(point);

    // From above, so that each pixel learns from higher ones how high its slope gets.
    for (int height = 255; height >= 0; --height) {
        for (const QPoint& point : byHeight[height]) {
            int top = height;
            const auto learn = [&](const QPoint& next) {
                const int nextHeight = difference(sourcePixel(next));
                if (nextHeight <= height) return;
                const QRgb mark = maskPixel(next);
                top = std::max(top, mark & TAKEN ? int(mark & 0xff) : nextHeight);
            };
            if (!(maskPixel(point) & OUTLINE)) visitNeighbours(point, true, learn);
            maskPixel(point) = TAKEN | QRgb(top);
        }
    }
    for (const QPoint& point : slopes) {
        const int top = maskPixel(point) & 0xff;
        const int alpha = qAlpha(m_value) * (top - difference(sourcePixel(point))) / top;
        maskPixel(point) = alpha > 0 ? (m_value & RGB_MASK) | QRgb(alpha) << 24 : ORIGINAL_VALUE;
    }
}

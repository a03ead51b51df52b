#include "hv_utils/FloodFill.h"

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
void FloodFill::visitNeighbours(const QPoint& point, bool withDiagonals, const Visit& visit) const
{
    const QRect near =
        QRect(point - QPoint(1, 1), point + QPoint(1, 1)).intersected(m_source.rect());
    for (int y = near.top(); y <= near.bottom(); ++y)
        for (int x = near.left(); x <= near.right(); ++x)
            if ((x == point.x()) != (y == point.y()) ||
                (withDiagonals && x != point.x() && y != point.y()))
                visit(QPoint(x, y));
}

/// The pixels of the slopes that rise from the fill to the full colour of what stands around it.
/// Behind the top of a thin line the ground begins that was not meant.
std::vector<QPoint> FloodFill::takeSlopes()
{
    constexpr int STEEP = 8;
    std::vector<QPoint> slopes;
    const auto take = [&](const QPoint& point) {
        if (maskPixel(point) != ORIGINAL_VALUE) return;
        maskPixel(point) = TAKEN;
        slopes.push_back(point);
    };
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
                take({x, y});
    }
    for (size_t i = 0; i < slopes.size(); ++i) {
        const QPoint point = slopes[i];
        const int height = difference(sourcePixel(point));
        visitNeighbours(point, false, [&](const QPoint& next) {
            if (difference(sourcePixel(next)) >= height + STEEP) take(next);
        });
    }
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
            visitNeighbours(point, true, [&](const QPoint& next) {
                const int nextHeight = difference(sourcePixel(next));
                if (nextHeight <= height) return;
                const QRgb mark = maskPixel(next);
                top = std::max(top, mark & TAKEN ? int(mark & 0xff) : nextHeight);
            });
            maskPixel(point) = TAKEN | QRgb(top);
        }
    }
    for (const QPoint& point : slopes) {
        const int top = maskPixel(point) & 0xff;
        const int alpha = qAlpha(m_value) * (top - difference(sourcePixel(point))) / top;
        maskPixel(point) = alpha > 0 ? (m_value & RGB_MASK) | QRgb(alpha) << 24 : ORIGINAL_VALUE;
    }
}

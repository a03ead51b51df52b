#include "hv_utils/FloodFill.h"

#include <vector>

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

double FloodFill::groundShare(const QPoint& point) const
{
    int largest = 0;
    for (int y = std::max(point.y() - EDGE_WIDTH, 0);
         y <= std::min(point.y() + EDGE_WIDTH, m_source.height() - 1); ++y) {
        const QRgb* source = sourceLine(y);
        for (int x = std::max(point.x() - EDGE_WIDTH, 0);
             x <= std::min(point.x() + EDGE_WIDTH, m_source.width() - 1); ++x)
            largest = std::max(largest, difference(source[x]));
    }
    return largest > 0 ? 1 - double(difference(sourcePixel(point))) / largest : 0;
}

void FloodFill::softenEdge()
{
    if (m_count == 0 || m_tolerance == 0) return;
    constexpr QPoint STEPS[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}};
    const auto isFree = [this](const QPoint& point) {
        return m_source.rect().contains(point) &&
               reinterpret_cast<const QRgb*>(m_mask.constScanLine(point.y()))[point.x()] ==
                   ORIGINAL_VALUE;
    };

    std::vector<QPoint> edge;
    for (int y = m_minimumY; y <= m_maximumY; ++y) {
        const QRgb* row = reinterpret_cast<const QRgb*>(m_mask.constScanLine(y));
        for (int x = m_minimumX; x <= m_maximumX; ++x) {
            if (row[x] == ORIGINAL_VALUE) continue;
            for (const QPoint& step : STEPS)
                if (isFree(QPoint(x, y) + step)) edge.push_back(QPoint(x, y) + step);
        }
    }
    for (int distance = 1; distance <= EDGE_WIDTH; ++distance) {
        std::vector<QPoint> next;
        for (const QPoint& point : edge) {
            if (!isFree(point)) continue;
            const int alpha = qRound(qAlpha(m_value) * groundShare(point));
            if (alpha == 0) continue;
            reinterpret_cast<QRgb*>(m_mask.scanLine(point.y()))[point.x()] =
                (m_value & RGB_MASK) | QRgb(alpha) << 24;
            // Behind the top of a thin line the ground begins that was not meant.
            for (const QPoint& step : STEPS)
                if (isFree(point + step) &&
                    difference(sourcePixel(point + step)) > difference(sourcePixel(point)))
                    next.push_back(point + step);
        }
        edge = std::move(next);
    }
}

#include "hv_utils/FloodFill.h"

#include <vector>

namespace {

QImage with32Bits(const QImage& image)
{
    return image.isNull() || image.depth() == 32 ? image
                                                 : image.convertToFormat(QImage::Format_ARGB32);
}

bool isNear(int a, int b, int tolerance)
{
    return std::abs(a - b) < tolerance;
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
    const QRgb color = sourcePixel(point);
    return isNear(qRed(color), qRed(m_seedColor), m_tolerance) &&
           isNear(qGreen(color), qGreen(m_seedColor), m_tolerance) &&
           isNear(qBlue(color), qBlue(m_seedColor), m_tolerance);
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

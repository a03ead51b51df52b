#include "tools/paint/RegionsDetector.h"

#include "hv_utils/hvu_image.h"

namespace {

constexpr int BAND_HEIGHT = 64;

/// How much of each colour a lit pupil has.
constexpr double RED = 0.513;
constexpr double BLUE = 0.193;

QRgb corrected(QRgb pixel)
{
    const QRgb color = qUnpremultiply(pixel);
    const int red = int((qGreen(color) + qBlue(color) * BLUE) / (2 * RED));
    return qPremultiply(qRgba(std::min(red, 255), qGreen(color), qBlue(color), qAlpha(color)));
}

} // namespace

bool IsRed::operator()(QRgb pixel) const
{
    if (qAlpha(pixel) == 0) return false;
    const int tolerance = 2 * (sensitivity - 50);
    const int red = int(qRed(pixel) * RED);
    return qGreen(pixel) - tolerance <= red && int(qBlue(pixel) * BLUE) - tolerance <= red;
}

bool RedRegion::contains(const QPoint& point) const
{
    const QPoint place = point - rect.topLeft();
    return rect.contains(point) && mask.constScanLine(place.y())[place.x()] != 0;
}

RegionsDetector::RegionsDetector(const QImage& image, IsRed isRed)
    : m_image(image)
    , m_states(image.size(), QImage::Format_Grayscale8)
{
    if (image.isNull()) return;
    HVUtils::drawInBands(&m_states, m_states.rect(), BAND_HEIGHT, [&](QImage* band, int top) {
        for (int y = 0; y < band->height(); ++y) {
            const auto* row = reinterpret_cast<const QRgb*>(image.constScanLine(top + y));
            std::transform(row, row + band->width(), band->scanLine(y), [&](QRgb pixel) {
                return isRed(qUnpremultiply(pixel)) ? Red : State();
            });
        }
    });
}

bool RegionsDetector::isRed(const QPoint& point) const
{
    return m_states.rect().contains(point) && m_states.constScanLine(point.y())[point.x()] & Red;
}

RedRegion RegionsDetector::findRegion(const QPoint& seed)
{
    if (!isRed(seed)) return {};
    const int last = m_states.width() - 1;
    QRect rect;
    std::vector<QPoint> waiting{seed};
    while (!waiting.empty()) {
        const auto [x, y] = std::pair(waiting.back().x(), waiting.back().y());
        waiting.pop_back();
        const uchar* row = states(y);
        if (row[x] != Red) continue;
        int left = x;
        while (left > 0 && row[left - 1] == Red) --left;
        int right = x;
        while (right < last && row[right + 1] == Red) ++right;
        std::fill(states(y) + left, states(y) + right + 1, Red | Current);

        // With all that touches these pixels; one place stands for each run of red ones.
        const QRect around =
            QRect(QPoint(left - 1, y - 1), QPoint(right + 1, y + 1)) & m_states.rect();
        rect |= around;
        for (int next = around.top(); next <= around.bottom(); ++next) {
            uchar* const line = states(next);
            bool inRun = false;
            for (int column = around.left(); column <= around.right(); ++column) {
                const bool isOpen = line[column] == Red;
                if (isOpen && !inRun) waiting.emplace_back(column, next);
                if (line[column] == 0) line[column] = Current;
                inRun = isOpen;
            }
        }
    }
    return rect.isNull() ? RedRegion() : takeCurrent(rect);
}

RedRegion RegionsDetector::takeCurrent(const QRect& rect)
{
    RedRegion region{rect, QImage(rect.size(), QImage::Format_Grayscale8)};
    for (int y = 0; y < rect.height(); ++y) {
        uchar* const mask = region.mask.scanLine(y);
        uchar* const line = states(rect.top() + y) + rect.left();
        for (int x = 0; x < rect.width(); ++x) {
            const bool isCurrent = line[x] & Current;
            mask[x] = isCurrent ? 255 : 0;
            if (isCurrent) line[x] = (line[x] & Red) | Found;
        }
    }
    return region;
}

QList<RedRegion> RegionsDetector::findAllRegions()
{
    QList<RedRegion> regions;
    for (int x = 0; x < m_states.width(); ++x) {
        for (int y = 0; y < m_states.height(); ++y) {
            const RedRegion region = findRegion({x, y});
            if (!region.rect.isNull()) regions.append(region);
        }
    }
    return regions;
}

QImage RegionsDetector::convert(const RedRegion& region) const
{
    QImage patch = m_image.copy(region.rect);
    HVUtils::drawInBands(&patch, patch.rect(), BAND_HEIGHT, [&](QImage* band, int top) {
        for (int y = 0; y < band->height(); ++y) {
            auto* row = reinterpret_cast<QRgb*>(band->scanLine(y));
            const uchar* mask = region.mask.constScanLine(top + y);
            for (int x = 0; x < band->width(); ++x)
                if (mask[x]) row[x] = corrected(row[x]);
        }
    });
    return patch;
}

#include "spare/RemoveRedEye.h"

#include "hv_utils/hvu_colormath.h"
#include "spare/FloodFillRed.h"

namespace {

constexpr int WEIGHTS_SIZE = 25;

QRgb* line(QImage& image, int y)
{
    return reinterpret_cast<QRgb*>(image.scanLine(y));
}
const QRgb* line(const QImage& image, int y)
{
    return reinterpret_cast<const QRgb*>(image.constScanLine(y));
}

QImage weightedMask(int size, int power)
{
    QImage image(size, size, QImage::Format_ARGB32);
    const int half = size / 2;
    const auto distance = [&](int place) { return std::pow(double(place) / half - 1, power); };
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x)
            line(image, y)[x] =
                qRgb(HVUtils::toChannel8(std::exp(-1.5 * (distance(x) + distance(y)))), 0, 0);
    return image;
}

} // namespace

QImage buildFirstWightedMask(int size)
{
    return weightedMask(size, 2);
}

QImage buildSecondWightedMask(int size)
{
    return weightedMask(size, 4);
}

RemoveRedEye::RemoveRedEye(const QImage& image)
    : m_image(image.convertToFormat(QImage::Format_ARGB32))
{
}

bool RemoveRedEye::check(QRgb color)
{
    constexpr int STRONG = 16000;
    const auto square = [](int channel) { return channel * channel; };
    return square(qRed(color)) >= square(qGreen(color)) + square(qBlue(color)) + STRONG;
}

QRgb RemoveRedEye::correctPixel(QRgb color, double share)
{
    const int red = int((qGreen(color) + qRed(color) * (1 - share) + qBlue(color)) / 3);
    return qRgba(red, qGreen(color), qBlue(color), qAlpha(color));
}

QList<QRect> RemoveRedEye::getGroupedRegions() const
{
    constexpr QPoint NEIGHBOURS[] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}};
    constexpr size_t SPECK = 9;
    const QRect all = m_image.rect();
    std::vector<bool> isDone(size_t(all.width()) * size_t(all.height()));
    const auto isNew = [&](const QPoint& point) {
        if (!all.contains(point) || !check(line(m_image, point.y())[point.x()])) return false;
        auto done = isDone[size_t(point.y()) * size_t(all.width()) + size_t(point.x())];
        if (done) return false;
        done = true;
        return true;
    };

    QList<QRect> regions;
    for (int x = 0; x < all.width(); ++x) {
        for (int y = 0; y < all.height(); ++y) {
            if (!isNew({x, y})) continue;
            std::vector<QPoint> points{{x, y}};
            QRect box(x, y, 1, 1);
            for (size_t i = 0; i < points.size(); ++i) {
                const QPoint point = points[i];
                box |= QRect(point, QSize(1, 1));
                for (const QPoint& step : NEIGHBOURS)
                    if (isNew(point + step)) points.push_back(point + step);
            }
            if (points.size() > SPECK) regions.append(box.adjusted(-1, -1, 1, 1) & all);
        }
    }
    return regions;
}

bool RemoveRedEye::testByMask(const Histogram& histogram, const QImage& patch,
                              const QImage& weights, int tolerance, double ratio)
{
    const int lowest = histogram.minChannel(Histogram::Red);
    const int range = histogram.maxChannel(Histogram::Red) - lowest;
    if (range <= 0) return false;
    int count = 0;
    for (int y = 0; y < patch.height(); ++y) {
        for (int x = 0; x < patch.width(); ++x) {
            const int red = (qRed(line(patch, y)[x]) - lowest) * 255 / range;
            count += std::abs(red - qRed(line(weights, y)[x])) <= tolerance;
        }
    }
    return count >= ratio * patch.width() * patch.height();
}

bool RemoveRedEye::isEye(const QRect& region) const
{
    constexpr double OBLONG = 1.3;
    constexpr int TOLERANCE = 50;
    constexpr double RATIO = 0.6;
    static const QImage MASKS[] = {buildFirstWightedMask(WEIGHTS_SIZE),
                                   buildSecondWightedMask(WEIGHTS_SIZE)};
    const double proportion = double(region.width()) / region.height();
    if (std::max(proportion, 1 / proportion) >= OBLONG) return false;
    const QImage patch = m_image.copy(region);
    Histogram histogram;
    histogram.initialize(patch);
    return std::any_of(std::begin(MASKS), std::end(MASKS), [&](const QImage& mask) {
        return testByMask(histogram, patch, mask.scaled(region.size()), TOLERANCE, RATIO);
    });
}

void RemoveRedEye::correctRedness(const QPoint& middle, int correction, int sensitivity)
{
    constexpr int REACH = 2;
    const double strength = 1 - sensitivity / 100.0;
    const QRect near =
        QRect(middle, QSize(1, 1)).adjusted(-REACH, -REACH, REACH, REACH) & m_image.rect();
    const auto findSeed = [&]() -> std::optional<QPoint> {
        for (int x = near.right(); x >= near.left(); --x)
            for (int y = near.top(); y <= near.bottom(); ++y)
                if (FloodFillRed::testRed(line(std::as_const(m_image), y)[x], strength))
                    return QPoint(x, y);
        return {};
    };
    const std::optional<QPoint> seed = findSeed();
    if (!seed) return;

    FloodFillRed fill(m_image, strength);
    fill.buildMask(*seed, qRgb(255, 0, 0));
    const QImage filled = fill.mask();
    const QRect box = fill.rectRegion().adjusted(0, 0, 1, 1);
    for (int y = box.top(); y <= box.bottom(); ++y) {
        QRgb* row = line(m_image, y);
        for (int x = box.left(); x <= box.right(); ++x)
            if (line(filled, y)[x] != FloodFill::ORIGINAL_VALUE)
                row[x] = correctPixel(row[x], correction / 100.0);
    }
}

void RemoveRedEye::buildMask(int correction, int sensitivity)
{
    QList<QRect> eyes = getGroupedRegions();
    eyes.removeIf([this](const QRect& region) { return !isEye(region); });
    for (const QRect& eye : std::as_const(eyes))
        correctRedness(eye.center(), correction, sensitivity);
}

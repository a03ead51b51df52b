#include "hv_utils/MarchingSquares.h"

#include "hv_utils/PixelTracer.h"
#include "hv_utils/hvu_colormath.h"

#include <array>

namespace {

/// Hue in whole degrees, -1 for greys; saturation and value from 0 to 255.
std::array<int, 3> wholeHsv(QRgb color)
{
    const HVUtils::Hsv hsv = HVUtils::toHsv(HVUtils::fromQRgb(color));
    const int hue = hsv.hue < 0 ? -1 : int(hsv.hue * 36000 + 0.5) / 100 % 360;
    return {hue, HVUtils::toChannel8(hsv.saturation), HVUtils::toChannel8(hsv.value)};
}

/// The matching pixels around a seed. Each is tested once at most.
class Region : public PixelTracer
{
public:
    Region(const QImage& image, const MarchingSquares& matcher, const QPoint& seed);

    QRect bounds() const { return m_bounds; }

private:
    bool isOpen(int x, int y, const QRgb* row)
    {
        uchar& state = at(x, y);
        if (state == Unknown && m_matcher.isMatched(row[x]) != m_wanted) state = Outside;
        return state == Unknown;
    }
    void fill(const QPoint& seed);

    const QImage& m_image;
    const MarchingSquares& m_matcher;
    bool m_wanted;
    QRect m_bounds;
};

Region::Region(const QImage& image, const MarchingSquares& matcher, const QPoint& seed)
    : PixelTracer(image.size())
    , m_image(image)
    , m_matcher(matcher)
    , m_wanted(matcher.isMatched(image.pixel(seed)))
{
    fill(seed);
}

void Region::fill(const QPoint& seed)
{
    const auto pixels = [this](int y) {
        return reinterpret_cast<const QRgb*>(m_image.constScanLine(y));
    };
    std::vector<QPoint> waiting{seed};
    while (!waiting.empty()) {
        const auto [x, y] = waiting.back();
        waiting.pop_back();
        const QRgb* row = pixels(y);
        if (!isOpen(x, y, row)) continue;
        int left = x;
        while (isOpen(left - 1, y, row)) --left;
        int right = x;
        while (isOpen(right + 1, y, row)) ++right;
        std::fill(&at(left, y), &at(right, y) + 1, uchar(Inside));
        m_bounds |= QRect(QPoint(left, y), QPoint(right, y));

        // One place stands for each run of open pixels above and below.
        for (int next : {y - 1, y + 1}) {
            if (next < 0 || next >= m_image.height()) continue;
            const QRgb* line = pixels(next);
            bool inRun = false;
            for (int i = left; i <= right; ++i) {
                const bool open = isOpen(i, next, line);
                if (open && !inRun) waiting.emplace_back(i, next);
                inRun = open;
            }
        }
    }
}

} // namespace

MarchingSquares::MarchingSquares(unsigned int seedColor, ColorMatching channels, double tolerance)
    : color(seedColor)
    , threshold(int(tolerance * 255))
    , matching(channels)
{
}

bool MarchingSquares::isMatched(unsigned int pixel) const
{
    if (pixel == color) return threshold >= 0;
    const auto isNear = [this](int a, int b) { return std::abs(a - b) <= threshold; };
    const auto fits = [&](int channel, int a, int b) {
        return !(matching & channel) || isNear(a, b);
    };
    if ((isAlphaCompared || matching & Alpha) && !isNear(qAlpha(pixel), qAlpha(color)))
        return false;
    if (matching == Gray) return isNear(qGray(pixel), qGray(color));
    if (matching == Hsv) {
        const std::array<int, 3> a = wholeHsv(pixel);
        const std::array<int, 3> b = wholeHsv(color);
        return isNear(a[0], b[0]) && isNear(a[1], b[1]) && isNear(a[2], b[2]);
    }
    return fits(Red, qRed(pixel), qRed(color)) && fits(Green, qGreen(pixel), qGreen(color)) &&
           fits(Blue, qBlue(pixel), qBlue(color));
}

QPainterPath MarchingSquares::buildPath(const QImage& image, const QPoint& seed,
                                        const MarchingSquares& matcher)
{
    if (!image.rect().contains(seed)) return {};
    const QImage pixels = image.convertToFormat(QImage::Format_ARGB32);
    Region region(pixels, matcher, seed);
    return region.outlines(region.bounds());
}

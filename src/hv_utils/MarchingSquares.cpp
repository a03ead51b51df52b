#include "hv_utils/MarchingSquares.h"

#include "hv_utils/hvu_colormath.h"
#include "hv_utils/hvu_image.h"

#include <array>

namespace {

/// Hue in whole degrees, -1 for greys; saturation and value from 0 to 255.
std::array<int, 3> wholeHsv(QRgb color)
{
    const int red = qRed(color), green = qGreen(color), blue = qBlue(color);
    const auto [smallest, largest] = std::minmax({red, green, blue});
    const int range = largest - smallest;
    if (range == 0) return {-1, 0, largest};
    const double value = HVUtils::fromChannel8(largest);
    return {HVUtils::degreesOfHue(red, green, blue, largest, range),
            HVUtils::toChannel8((value - HVUtils::fromChannel8(smallest)) / value), largest};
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

PixelArea MarchingSquares::region(const QImage& image, const QPoint& seed,
                                  const MarchingSquares& matcher)
{
    if (!image.rect().contains(seed)) return {};
    const PixelArea matched(image.rect(), [&](int y, uchar* row) {
        const QImage line = HVUtils::rowsOf(image, y, 1).convertToFormat(QImage::Format_ARGB32);
        const auto* pixels = reinterpret_cast<const QRgb*>(line.constBits());
        std::transform(pixels, pixels + line.width(), row,
                       [&](QRgb pixel) { return matcher.isMatched(pixel); });
    });
    const bool isSeedMatched = matched.contains(seed);
    return (isSeedMatched ? matched : PixelArea(image.rect()).subtracted(matched))
        .connectedWith(seed);
}

QPainterPath MarchingSquares::buildPath(const QImage& image, const QPoint& seed,
                                        const MarchingSquares& matcher)
{
    return region(image, seed, matcher).outlines();
}

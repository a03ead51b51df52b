#include "adjustments/CalcHSVImage.h"

#include "hv_utils/hvu_colormath.h"
#include "hv_utils/hvu_image.h"

#include <QColor>

#include <atomic>

namespace {

/// Hands over each row of a picture in Format_ARGB32, on all cores.
template <class Work>
void eachRow(QImage* image, const Work& work)
{
    constexpr int BAND_HEIGHT = 64;
    HVUtils::drawInBands(image, image->rect(), BAND_HEIGHT, [&](QImage* band, int) {
        for (int y = 0; y < band->height(); ++y) {
            auto* row = reinterpret_cast<QRgb*>(band->scanLine(y));
            work(row, row + band->width());
        }
    });
}

// The same numbers as QColor gives, without its detours

/// QColor's 8-bit saturation by the largest and the smallest channel.
const uchar* saturations()
{
    static const std::array<uchar, 0x10000> table = [] {
        std::array<uchar, 0x10000> saturation{};
        for (int largest = 0; largest < 256; ++largest)
            for (int smallest = 0; smallest < largest; ++smallest)
                saturation[largest << 8 | smallest] =
                    uchar(QColor(largest, smallest, smallest).hsvSaturation());
        return saturation;
    }();
    return table.data();
}

int toChannel(float part)
{
    const uint channel16 = uint(part * 65535 + 0.5F) + 128;
    return int((channel16 - (channel16 >> 8)) >> 8);
}

/// QColor uses single precision here, which decides where a channel lies between two numbers.
QRgb fromHsv(int hue, int saturation, int value, int alpha)
{
    const float s = float(saturation) / 255;
    const float v = float(value) / 255;
    const float sixths = float(hue) / 60;
    const int sector = int(sixths);
    const float rest = sixths - float(sector);
    const int low = toChannel(v * (1 - s));
    const int between = toChannel(v * (1 - s * (sector & 1 ? rest : 1 - rest)));
    switch (sector) {
    case 0:
        return qRgba(value, between, low, alpha);
    case 1:
        return qRgba(between, value, low, alpha);
    case 2:
        return qRgba(low, value, between, alpha);
    case 3:
        return qRgba(low, between, value, alpha);
    case 4:
        return qRgba(between, low, value, alpha);
    default:
        return qRgba(value, low, between, alpha);
    }
}

/// A thousand times the brightness: whole numbers have the same sum in any order.
int lumaOf(QRgb pixel)
{
    return 299 * qRed(pixel) + 587 * qGreen(pixel) + 114 * qBlue(pixel);
}

} // namespace

QImage CalcHSVImage::adjusted(const QImage& image, const HSVValues& values,
                              Filters::TYPE_CHANGE type)
{
    return changeContrastImage(calcImage(image, values, type), values.contrast)
        .convertToFormat(QImage::Format_ARGB32_Premultiplied);
}

QImage CalcHSVImage::calcImage(QImage image, const HSVValues& values, Filters::TYPE_CHANGE type)
{
    image.convertTo(QImage::Format_ARGB32);
    const Filters::ChangeTable saturation = Filters::changeTable(values.saturation, type);
    const Filters::ChangeTable value = Filters::changeTable(values.value, type);
    // Whole degrees would move many colours a little.
    const Filters::ChangeTable same = Filters::changeTable(0, Filters::Add);
    if (image.isNull() || (saturation == same && value == same)) return image;

    const uchar* const saturationOf = saturations();
    const auto change = [&](QRgb pixel) {
        // What nobody sees stays black, or it would count for the contrast.
        if (qAlpha(pixel) == 0) return pixel;
        const int red = qRed(pixel);
        const int green = qGreen(pixel);
        const int blue = qBlue(pixel);
        const auto [smallest, largest] = std::minmax({red, green, blue});
        const int brightness = value[largest];
        if (smallest == largest) return (pixel & 0xff000000) | QRgb(brightness) * 0x010101;
        return fromHsv(HVUtils::degreesOfHue(red, green, blue, largest, largest - smallest),
                       saturation[saturationOf[largest << 8 | smallest]], brightness,
                       qAlpha(pixel));
    };
    eachRow(&image, [&](QRgb* begin, QRgb* end) { std::transform(begin, end, begin, change); });
    return image;
}

QImage CalcHSVImage::changeContrastImage(QImage image, double contrast)
{
    if (image.isNull() || contrast == 0) return image;
    std::atomic<qint64> sum = 0;
    std::atomic<qint64> count = 0;
    eachRow(&image, [&](const QRgb* begin, const QRgb* end) {
        qint64 rowSum = 0;
        qint64 rowCount = 0;
        for (const QRgb* pixel = begin; pixel != end; ++pixel) {
            const int luma = lumaOf(*pixel);
            rowSum += luma;
            rowCount += luma > 0;
        }
        sum += rowSum;
        count += rowCount;
    });
    if (count == 0) return image;

    const double mean = double(sum) / double(count);
    const auto change = [=](QRgb pixel) {
        const int luma = lumaOf(pixel);
        if (luma == 0) return pixel;
        const double shift = (luma - mean) * contrast / (1000 * DEFAULT_CONTRAST_NORMAL_FACTOR);
        const auto moved = [&](int channel) { return std::clamp(int(channel + shift), 0, 255); };
        return qRgba(moved(qRed(pixel)), moved(qGreen(pixel)), moved(qBlue(pixel)), qAlpha(pixel));
    };
    eachRow(&image, [&](QRgb* begin, QRgb* end) { std::transform(begin, end, begin, change); });
    return image;
}

#include "adjustments/Histogram.h"

#include "hv_utils/hvu_colormath.h"
#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_parallel.h"

#include <QPainter>

#include <mutex>
#include <numeric>

namespace {

struct Bars
{
    Histogram::Flag flag;
    Histogram::Channel channel;
    QColor color;
};

const Bars BARS[] = {
    {Histogram::DrawRed, Histogram::Red, QColor(255, 0, 0)},
    {Histogram::DrawGreen, Histogram::Green, QColor(0, 255, 0)},
    {Histogram::DrawBlue, Histogram::Blue, QColor(0, 0, 255)},
    {Histogram::DrawLuminance, Histogram::Luminance, QColor(128, 128, 128)},
    {Histogram::DrawAlpha, Histogram::Alpha, QColor(255, 255, 255)},
};

/// What becomes of each value of each channel.
struct ChannelTables
{
    using Table = std::array<uchar, 256>;
    Table red;
    Table green;
    Table blue;
    Table alpha;

    QRgb operator()(QRgb pixel) const
    {
        return qRgba(red[size_t(qRed(pixel))], green[size_t(qGreen(pixel))],
                     blue[size_t(qBlue(pixel))], alpha[size_t(qAlpha(pixel))]);
    }
};

QImage mapped(const QImage& image, const ChannelTables& tables)
{
    if (image.format() == QImage::Format_ARGB32_Premultiplied)
        return HVUtils::mapPixels(
            image, [&](QRgb pixel) { return qPremultiply(tables(qUnpremultiply(pixel))); });
    return HVUtils::mapPixels(image, tables, QImage::Format_ARGB32).convertToFormat(image.format());
}

int mapLevel(int value, int black, int middle, int white)
{
    if (value < black) return 0;
    if (value > white) return 255;
    if (white == black) return 0;
    const double place = double(value - black) / (white - black);
    const double exponent = double(white - middle) / (middle - black);
    return HVUtils::toChannel8(std::pow(place, exponent));
}

} // namespace

void Histogram::initialize(const QImage& image)
{
    clear();
    update(image);
}

void Histogram::update(const QImage& image)
{
    const QImage source = image.format() == QImage::Format_ARGB32_Premultiplied
                              ? image
                              : image.convertToFormat(QImage::Format_ARGB32);
    constexpr int BAND_HEIGHT = 128;
    std::mutex mutex;
    HVUtils::inParallel((source.height() + BAND_HEIGHT - 1) / BAND_HEIGHT, [&](int band) {
        const int top = band * BAND_HEIGHT;
        Histogram part;
        part.count(HVUtils::rowsOf(source, top, std::min(BAND_HEIGHT, source.height() - top)));
        const std::lock_guard lock(mutex);
        add(part);
    });
}

void Histogram::add(const Histogram& other)
{
    for (size_t channel = 0; channel < m_counts.size(); ++channel)
        std::transform(m_counts[channel].begin(), m_counts[channel].end(),
                       other.m_counts[channel].begin(), m_counts[channel].begin(), std::plus());
}

void Histogram::count(const QImage& source)
{
    const bool isPremultiplied = source.format() == QImage::Format_ARGB32_Premultiplied;
    for (int y = 0; y < source.height(); ++y) {
        const auto* row = reinterpret_cast<const QRgb*>(source.constScanLine(y));
        for (int x = 0; x < source.width(); ++x) {
            const QRgb pixel = isPremultiplied ? qUnpremultiply(row[x]) : row[x];
            const int red = qRed(pixel);
            const int green = qGreen(pixel);
            const int blue = qBlue(pixel);
            ++m_counts[Red][size_t(red)];
            ++m_counts[Green][size_t(green)];
            ++m_counts[Blue][size_t(blue)];
            ++m_counts[Alpha][size_t(qAlpha(pixel))];
            ++m_counts[Luminance][size_t((11 * red + 16 * green + 5 * blue) / 32)];
        }
    }
}

int Histogram::minChannel(Channel channel) const
{
    const Counts& counts = m_counts[channel];
    const auto isCounted = [](int count) { return count > 0; };
    return int(std::find_if(counts.begin(), counts.end(), isCounted) - counts.begin());
}

int Histogram::maxChannel(Channel channel) const
{
    const Counts& counts = m_counts[channel];
    int value = SIZE - 1;
    while (value > 0 && counts[size_t(value)] == 0) --value;
    return value;
}

int Histogram::largestCount(Channel channel) const
{
    return *std::max_element(m_counts[channel].begin() + 1, m_counts[channel].end());
}

QImage Histogram::createImage(unsigned drawFlags) const
{
    double scale = 1;
    QList<Bars> shown;
    for (const Bars& bars : BARS) {
        if (!(drawFlags & bars.flag)) continue;
        shown.append(bars);
        scale = std::min(scale, double(SIZE) / std::max(largestCount(bars.channel), 1));
    }
    if (drawFlags & DrawBlended)
        for (Bars& bars : shown) bars.color.setAlpha(255 / int(shown.size()));

    QImage image = HVUtils::transparentImage({SIZE, SIZE});
    QPainter painter(&image);
    for (int x = 0; x < SIZE; ++x) {
        // The highest bar first, so that none is hidden.
        const auto count = [&](const Bars& bars) { return countChannel(bars.channel, x); };
        std::stable_sort(shown.begin(), shown.end(),
                         [&](const Bars& a, const Bars& b) { return count(a) > count(b); });
        for (const Bars& bars : std::as_const(shown)) {
            const int top = std::max(int(SIZE - 1 - count(bars) * scale), 0);
            painter.fillRect(x, top, 1, SIZE - top, bars.color);
        }
    }
    return image;
}

void Histogram::draw(QPainter* painter, const QRect& rect, unsigned drawFlags) const
{
    const QImage image = createImage(drawFlags);
    painter->drawImage(QRectF(rect), image, QRectF(image.rect()));
}

QRgb Histogram::map(QRgb pixel, const LevelsConfig& config)
{
    QRgb result = 0;
    for (const int shift : {24, 16, 8, 0}) {
        const auto part = [shift](QRgb packed) { return int(packed >> shift & 0xff); };
        const int value = mapLevel(part(pixel), part(config.inBlack), part(config.inMiddle),
                                   part(config.inWhite));
        const int black = part(config.outBlack);
        const double step = (part(config.outWhite) - black) / 255.0;
        result |= QRgb(black + value * step) << shift;
    }
    return result;
}

QImage Histogram::levels(const QImage& image, const LevelsConfig& config)
{
    ChannelTables tables;
    for (int value = 0; value < SIZE; ++value) {
        const QRgb result = map(qRgba(value, value, value, value), config);
        tables.red[size_t(value)] = uchar(qRed(result));
        tables.green[size_t(value)] = uchar(qGreen(result));
        tables.blue[size_t(value)] = uchar(qBlue(result));
        tables.alpha[size_t(value)] = uchar(qAlpha(result));
    }
    return mapped(image, tables);
}

double Histogram::curveValue(const Interpolant& curve, double x)
{
    const QList<QPointF> points = curve.controlPoints();
    if (points.isEmpty()) return 0;
    const auto [first, last] =
        std::minmax_element(points.begin(), points.end(),
                            [](const QPointF& a, const QPointF& b) { return a.x() < b.x(); });
    if (x <= first->x()) return first->y();
    return x >= last->x() ? last->y() : curve.valuePointAt(x);
}

QImage Histogram::curves(const QImage& image, const CurvesConfig& config)
{
    ChannelTables::Table same;
    std::iota(same.begin(), same.end(), uchar(0));
    ChannelTables::Table curved{};
    // The curve has single precision: a hair below a whole number is that number.
    constexpr double HAIR = 1e-3;
    for (int value = 1; value < SIZE; ++value)
        curved[size_t(value)] =
            uchar(std::clamp(curveValue(config.curve, value) + HAIR, 0.0, 255.0));
    const auto table = [&](Flag mask) { return config.flags & mask ? curved : same; };
    return mapped(image, {table(MaskRed), table(MaskGreen), table(MaskBlue), table(MaskAlpha)});
}

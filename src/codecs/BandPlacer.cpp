#include "codecs/BandPlacer.h"

#include "hv_utils/hvu_rounding.h"
#include "imaging/PictureFile.h"

#include <opencv2/core/utility.hpp>

#include <QThreadPool>
#include <QtEndian>

#include <array>
#include <cmath>

namespace {

/// What an 8-bit sRGB value is for each 16-bit linear one.
const std::vector<quint8>& linearToSrgb()
{
    static const std::vector<quint8> table = [] {
        std::vector<quint8> result(65536);
        for (int i = 0; i < 65536; ++i) {
            const double v = i / 65535.0;
            const double srgb = v <= 0.0031308 ? v * 12.92 : 1.055 * std::pow(v, 1 / 2.4) - 0.055;
            result[size_t(i)] = quint8(HVUtils::roundHalfUp(srgb * 255));
        }
        return result;
    }();
    return table;
}

quint8 toByte(quint8 value)
{
    return value;
}
quint8 toByte(quint16 value)
{
    return quint8((value + 128) / 257);
}

template <class T>
std::array<quint8, 4> toArgb(const T* sample, const Samples& samples)
{
    constexpr quint32 FULL = std::numeric_limits<T>::max();
    const quint32 alpha = samples.alpha < 0 ? FULL : sample[samples.alpha];
    const auto light = [&](int i) {
        quint32 value = sample[i];
        if (samples.multiplied && alpha < FULL)
            value = alpha == 0 ? 0 : qMin(FULL, (value * FULL + alpha / 2) / alpha);
        return samples.inks ? FULL - value : value;
    };
    std::array<quint8, 4> result;
    result[0] = toByte(T(alpha));
    if (!samples.palette.isEmpty()) {
        const QRgb color = samples.palette.value(sample[0]);
        result[1] = quint8(qRed(color));
        result[2] = quint8(qGreen(color));
        result[3] = quint8(qBlue(color));
        return result;
    }
    for (int i = 0; i < 3; ++i) {
        quint32 value = light(samples.colors == 1 ? 0 : i);
        if (samples.colors == 4) value = (value * light(3) + FULL / 2) / FULL;
        result[size_t(i) + 1] = samples.linear ? linearToSrgb()[value] : toByte(T(value));
    }
    return result;
}

} // namespace

BandPlacer::BandPlacer(const Samples& samples, int orientation, int width, int height,
                       GFL_BITMAP* target)
    : m_samples(samples)
    , m_place(placement(orientation, width, height))
    , m_target(target->data)
    , m_isPlain(samples.channels == 3 && samples.colors == 3 && !samples.linear && !samples.inks &&
                orientation <= 1)
{
}

BandPlacer::~BandPlacer()
{
    m_placed.acquire(m_started);
}

BandPlacer::Placement BandPlacer::placement(int orientation, int width, int height)
{
    const qsizetype right = width - 1;
    const qsizetype bottom = height - 1;
    const qsizetype line = imaging::isTurned(orientation) ? height : width;
    switch (orientation) {
    case 2:
        return {right, -1, line};
    case 3:
        return {right + bottom * line, -1, -line};
    case 4:
        return {bottom * line, 1, -line};
    case 5:
        return {0, line, 1};
    case 6:
        return {bottom, line, -1};
    case 7:
        return {bottom + right * line, -line, -1};
    case 8:
        return {right * line, -line, 1};
    default:
        return {0, 1, line};
    }
}

template <class T>
void BandPlacer::place(std::vector<T>* rows, const Band& band)
{
    if (m_isPlain) {
        placePlain(std::move(*rows), band);
        return;
    }
    // Blocks keep a picture that lies on its side within the cache.
    constexpr int BLOCK = 128;
    cv::parallel_for_(cv::Range(0, (band.width + BLOCK - 1) / BLOCK), [&](const cv::Range& range) {
        for (int left = range.start * BLOCK; left < range.end * BLOCK; left += BLOCK) {
            const int columns = qMin(BLOCK, band.width - left);
            for (int y = band.firstRow; y < band.endRow; ++y) {
                const qsizetype first = qsizetype(y - band.firstRow) * band.width + left;
                const T* sample = rows->data() + first * m_samples.channels;
                quint8* pixel =
                    m_target + 4 * (m_place.first + left * m_place.xStep + y * m_place.yStep);
                for (int x = 0; x < columns; ++x) {
                    const std::array<quint8, 4> argb = toArgb(sample, m_samples);
                    std::memcpy(pixel, argb.data(), argb.size());
                    sample += m_samples.channels;
                    pixel += 4 * m_place.xStep;
                }
            }
        }
    });
}

/// Most photos are upright and have nothing but colours: each band is placed in another thread,
/// while the next one is decoded.
template <class T>
void BandPlacer::placePlain(std::vector<T>&& rgb, const Band& band)
{
    const auto pixels = std::make_shared<std::vector<T>>(std::move(rgb));
    quint8* const target = m_target + 4 * qsizetype(band.firstRow) * band.width;
    const auto work = [pixels, target] {
        quint8* pixel = target;
        const T* sample = pixels->data();
        for (const T* end = sample + pixels->size(); sample != end; sample += 3, pixel += 4)
            qToBigEndian(qRgb(toByte(sample[0]), toByte(sample[1]), toByte(sample[2])), pixel);
    };
    const bool isStarted = QThreadPool::globalInstance()->tryStart([this, work] {
        work();
        m_placed.release();
    });
    if (isStarted) {
        ++m_started;
    } else {
        work();
    }
}

template void BandPlacer::place(std::vector<quint8>* rows, const Band& band);
template void BandPlacer::place(std::vector<quint16>* rows, const Band& band);

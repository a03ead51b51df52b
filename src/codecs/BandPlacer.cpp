#include "codecs/BandPlacer.h"

#include "imaging/LinearLight.h"

#include <opencv2/core/utility.hpp>

#include <QtEndian>

#include <array>

namespace {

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
        result[size_t(i) + 1] = samples.linear ? imaging::linearToSrgb()[value] : toByte(T(value));
    }
    return result;
}

} // namespace

BandPlacer::BandPlacer(const Samples& samples, int orientation, int width, int height,
                       GFL_BITMAP* target)
    : m_samples(samples)
    , m_place(imaging::placement(orientation, width, height))
    , m_target(target->data)
    , m_isPlain(samples.channels == 3 && samples.colors == 3 && !samples.linear && !samples.inks &&
                orientation <= 1)
{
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
    m_work.start([pixels, target] {
        quint8* pixel = target;
        const T* sample = pixels->data();
        for (const T* end = sample + pixels->size(); sample != end; sample += 3, pixel += 4)
            qToBigEndian(qRgb(toByte(sample[0]), toByte(sample[1]), toByte(sample[2])), pixel);
    });
}

template void BandPlacer::place(std::vector<quint8>* rows, const Band& band);
template void BandPlacer::place(std::vector<quint16>* rows, const Band& band);

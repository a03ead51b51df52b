#include "tools/paint/StrokeBlend.h"

#include "hv_utils/hvu_image.h"

namespace {

constexpr quint32 WHOLE = 1 << 16;

/// The most alpha that an eraser of 10 % can't take a whole step from.
constexpr int TRACE = 5;

// Two channels of a pixel are worked on at once, each in 32 bits of its own.
constexpr quint64 CHANNELS = 0x000000ff000000ff;
constexpr quint64 BOTH = 0x0000000100000001;

quint64 unpacked(QRgb pixel)
{
    return (pixel | quint64(pixel) << 16) & CHANNELS;
}

QRgb packed(quint64 channels)
{
    const quint64 whole = channels >> 16 & CHANNELS;
    return QRgb(whole | whole >> 16);
}

/// `threshold` is what must be missing from the next value to be rounded down.
QRgb mixed(QRgb layer, QRgb paint, quint32 share, quint32 covering, quint32 threshold)
{
    const auto mix = [&](QRgb below, QRgb above) {
        return packed(unpacked(below) * (WHOLE - covering) + unpacked(above) * share +
                      threshold * BOTH);
    };
    return mix(layer, paint) | mix(layer >> 8, paint >> 8) << 8;
}

} // namespace

void StrokeBlend::start(double opacity)
{
    constexpr double FAINT = 0.1;
    m_isFaint = opacity < FAINT;
    for (int alpha = 0; alpha < 256; ++alpha)
        m_shares[alpha] = quint32(qRound(alpha / 255.0 * opacity * WHOLE));
    // By the golden section, so that the strokes' thresholds spread evenly at each pixel.
    m_pattern += 0x9e3779b9;
}

quint32 StrokeBlend::threshold(const QPoint& place) const
{
    // Neighbours spread evenly, too.
    return (quint32(place.x()) * 0xc13fa9a9 + quint32(place.y()) * 0x91e10da5 + m_pattern) >> 16;
}

void StrokeBlend::lay(QImage* layer, const QPoint& origin, const QRect& rect,
                      const QImage& coverage, const QPoint& coverageOrigin,
                      const StrokePaint& paint) const
{
    constexpr int BAND_PIXELS = 1 << 16;
    const int height = std::max(1, BAND_PIXELS / rect.width());
    const auto drawBand = [&](QImage* band, int top) {
        for (int y = 0; y < band->height(); ++y) {
            const QPoint place = rect.topLeft() + QPoint(0, top + y);
            const QPoint inCoverage = place - coverageOrigin;
            layRow(reinterpret_cast<QRgb*>(band->scanLine(y)),
                   reinterpret_cast<const QRgb*>(coverage.constScanLine(inCoverage.y())) +
                       inCoverage.x(),
                   place, band->width(), paint);
        }
    };
    HVUtils::drawInBands(layer, rect.translated(-origin), height, drawBand);
}

void StrokeBlend::layRow(QRgb* row, const QRgb* coverage, const QPoint& place, int width,
                         const StrokePaint& paint) const
{
    int first = 0;
    int end = width;
    const QRgb* copied = nullptr;
    if (paint.kind == StrokePaint::Copy) {
        // Outside the source there is nothing to copy.
        const QPoint from = place + paint.shift;
        if (from.y() < 0 || from.y() >= paint.source.height()) return;
        first = std::max(0, -from.x());
        end = std::min(width, paint.source.width() - from.x());
        copied = reinterpret_cast<const QRgb*>(paint.source.constScanLine(from.y())) + from.x();
    }
    for (int x = first; x < end; ++x) {
        const quint32 share = m_shares[qAlpha(coverage[x])];
        if (share == 0) continue;
        const QRgb color = copied ? copied[x] : paint.color;
        if (share == WHOLE && qAlpha(color) == 255) {
            row[x] = color;
            continue;
        }
        const quint32 covering = copied ? share * qAlpha(color) / 255 : share;
        // Rounded to the nearest, the last traces would stay however often they are erased.
        const bool isTrace = paint.kind == StrokePaint::Nothing && qAlpha(row[x]) <= TRACE;
        const quint32 rounding = isTrace ? 0 : WHOLE / 2;
        row[x] = mixed(row[x], color, share, covering,
                       m_isFaint ? threshold(place + QPoint(x, 0)) : rounding);
    }
}

#pragma once

#include <QImage>

#include <algorithm>
#include <functional>

namespace HVUtils {

/// Null when there is no memory for it.
QImage transparentImage(const QSize& size);

/// A part of a picture that shares its pixels and keeps them alive. Outside the picture it is
/// transparent, and then a copy.
QImage partOf(const QImage& image, const QRect& rect);
inline QImage rowsOf(const QImage& image, int top, int count)
{
    return partOf(image, {0, top, image.width(), count});
}

/// Whether no pixel of a picture of 32 bits lets anything through.
bool isOpaque(const QImage& image);

/// The height of bands that are worth waking another thread even for work as light as copying.
inline int largeBand(int width)
{
    return std::max(1, (1 << 20) / std::max(1, width));
}

/// Has a part of a picture drawn in bands of rows, on all cores. A band is a picture of its own
/// that shares the target's memory; `top` is where it begins, counted from the top of the area.
void drawInBands(QImage* target, const QRect& area, int bandHeight,
                 const std::function<void(QImage* band, int top)>& draw);

/// The picture in a format of 32 bits with `change(QRgb)` made to each of its pixels, on all cores.
template <class Change>
QImage mapPixels(const QImage& image, const Change& change,
                 QImage::Format format = QImage::Format_ARGB32_Premultiplied)
{
    constexpr int BAND_HEIGHT = 64;
    const QImage source = image.convertToFormat(format);
    QImage result(source.size(), source.format());
    if (result.isNull()) return result;
    drawInBands(&result, result.rect(), BAND_HEIGHT, [&](QImage* band, int top) {
        for (int y = 0; y < band->height(); ++y) {
            const auto* from = reinterpret_cast<const QRgb*>(source.constScanLine(top + y));
            auto* to = reinterpret_cast<QRgb*>(band->scanLine(y));
            std::transform(from, from + band->width(), to, change);
        }
    });
    return result;
}

} // namespace HVUtils

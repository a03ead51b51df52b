/*
 * Computes a test picture from size and pixel coordinates alone, so that the same size gives the
 * same pixels each time.
 */
#pragma once

#include <QImage>

/// Opaque, with slopes of colour and fine grain.
inline QImage photo(const QSize& size)
{
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < image.height(); ++y) {
        auto* row = reinterpret_cast<QRgb*>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x)
            row[x] = qRgb(x * 255 / image.width(), y * 255 / image.height(), (x ^ y) & 255);
    }
    return image;
}

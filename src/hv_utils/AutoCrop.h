#pragma once

#include <QImage>
#include <QRect>

/// Finds the part of an image that holds anything.
class AutoCrop
{
public:
    /// The box of all pixels whose alpha exceeds the threshold; null when there is none.
    static QRect boxOfPixels(const QImage& image, int threshold);
    /// The box of all pixels whose alpha exceeds the threshold, with one empty line on each side
    /// where the image has one. 1 x 1 at (0, 0) when there is no such pixel.
    static QRect calculateCropFromAlpha(const QImage& image, int threshold);
    static QImage croppedFromAlpha(const QImage& image, int threshold);
};

#pragma once

#include "hv_utils/PixelArea.h"

/// Finds the pixels around a point that match a colour. The magic wand selects with it, the brush
/// cursor gets its shape from it.
class MarchingSquares
{
public:
    /// The channels to compare, added up, or one of two other measures.
    enum ColorMatching {
        Red = 1,
        Green = 2,
        Blue = 4,
        Alpha = 8,
        Rgb = 7,
        Rgba = 15,
        Gray = 32,
        Hsv = 33
    };

    MarchingSquares() = default;
    /// The tolerance is a fraction of the channels' range, 0 to 1.
    MarchingSquares(unsigned int color, ColorMatching matching, double tolerance);

    /// Whether no compared part differs by more than the threshold.
    bool isMatched(unsigned int pixel) const;

    /// The matching pixels that are connected with the seed through their four neighbours. A seed
    /// that does not match gives pixels that do not.
    static PixelArea region(const QImage& image, const QPoint& seed,
                            const MarchingSquares& matcher);
    /// Its outlines, those of holes included, as one path along the pixels' edges.
    static QPainterPath buildPath(const QImage& image, const QPoint& seed,
                                  const MarchingSquares& matcher);

    unsigned int color = 0;
    int threshold = 0;
    ColorMatching matching = Rgb;
    /// Whatever is compared, clear pixels differ from black ones.
    bool isAlphaCompared = false;
};

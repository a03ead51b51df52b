#pragma once

#include <QtGlobal>

#include <array>

namespace imaging {

// What becomes of an ARGB pixel in formats that hold no half transparent ones.

/// A colour of a picture without alpha.
using Rgb = std::array<quint8, 3>;

/// True when the pixel is more than half transparent.
inline bool isClear(const quint8* argb)
{
    return argb[0] < 128;
}

/// The pixel's colour over white.
inline Rgb overWhite(const quint8* argb)
{
    const int alpha = argb[0];
    if (alpha == 255) return {argb[1], argb[2], argb[3]};
    const auto mix = [alpha](int value) {
        return quint8((value * alpha + 255 * (255 - alpha) + 127) / 255);
    };
    return {mix(argb[1]), mix(argb[2]), mix(argb[3])};
}

} // namespace imaging

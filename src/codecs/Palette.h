#pragma once

#include "imaging/Bitmap.h"

#include <array>
#include <vector>

/// A colour of a picture without alpha.
using Rgb = std::array<quint8, 3>;

/// The colours that a picture keeps in a format with few of them, and which of them stands for each
/// other colour.
class Palette
{
public:
    /// At most `size` colours for the pixels that are at least half opaque, over white.
    Palette(const GFL_BITMAP& bitmap, int size);

    const std::vector<Rgb>& colors() const { return m_colors; }
    /// True when the picture has no other colours.
    bool isExact() const { return m_exact; }
    int nearest(const Rgb& color);

private:
    std::vector<Rgb> m_colors;
    bool m_exact = false;
    /// Answers of nearest() for colours of 6 bits a channel; -1 where nobody has asked.
    std::vector<qint16> m_answers;
};

/// Null when the pixel is more than half transparent.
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

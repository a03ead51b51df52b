#pragma once

#include "imaging/Bitmap.h"
#include "imaging/Pixels.h"

#include <vector>

/// The colours that a picture keeps in a format with few of them, and which of them stands for each
/// other colour.
class Palette
{
public:
    /// At most `size` colours for the pixels that are at least half opaque, over white.
    Palette(const GFL_BITMAP& bitmap, int size);

    const std::vector<imaging::Rgb>& colors() const { return m_colors; }
    /// True when the picture has no other colours.
    bool isExact() const { return m_exact; }
    int nearest(const imaging::Rgb& color);

private:
    std::vector<imaging::Rgb> m_colors;
    bool m_exact = false;
    /// Answers of nearest() for colours of 6 bits a channel; -1 where nobody has asked.
    std::vector<qint16> m_answers;
};

#pragma once

#include "imaging/Bitmap.h"

namespace imaging {

enum class Filter {
    GaussianBlur,
    Blur,
    Soften,
    Average,
    ReduceNoise,
    EmbossMore,
    Emboss,
    EdgeHeavy,
    EdgeMedium,
    EdgeLight,
    FocusRestoration,
    EnhanceFocus,
    EnhanceDetail,
    AutoLevels,
    Equalize,
    Normalize,
    LogCorrection,
    AutoContrast
};

/// Changes an ARGB bitmap in place. Only the first four take a strength, and 0 leaves the picture
/// as it is. Pixels beyond the edge repeat the border.
void apply(Filter filter, GFL_BITMAP* bitmap, int strength = 0);

} // namespace imaging

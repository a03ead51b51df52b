#pragma once

#include "adjustments/TypeChange.h"

#include <QImage>

struct RGBValues
{
    double red;
    double green;
    double blue;
    double alpha;
};

namespace CalcRGBImage {

/// Changes each channel, alpha among them, by its own number. The colours are those before they
/// were multiplied by alpha.
QImage calcImage(const QImage& image, const RGBValues& values, Filters::TYPE_CHANGE type);

} // namespace CalcRGBImage

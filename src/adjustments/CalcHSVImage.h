#pragma once

#include "adjustments/TypeChange.h"

#include <QImage>

struct HSVValues
{
    double saturation;
    double value;
    double contrast;
};

namespace CalcHSVImage {

/// What makes the contrast twice as strong.
constexpr double DEFAULT_CONTRAST_NORMAL_FACTOR = 100;

/// Changes saturation and value, then the contrast. A layer comes and goes with its colours
/// multiplied by alpha; the two steps work on plain ones, in Format_ARGB32.
QImage adjusted(const QImage& image, const HSVValues& values, Filters::TYPE_CHANGE type);

/// Greys stay greys. Colours go through QColor's 8-bit HSV with its hues of whole degrees.
QImage calcImage(QImage image, const HSVValues& values, Filters::TYPE_CHANGE type);
/// Moves all colours away from their mean brightness, or with less than 0 towards it. Black stays
/// black and does not count.
QImage changeContrastImage(QImage image, double contrast);

} // namespace CalcHSVImage

#pragma once

#include "hv_utils/RefinedCurveOptionConfig.h"

#include <QPainterPath>

/// Turns a free-hand polyline into fewer straight pieces or, if wanted, into a smooth curve.
class RefinedCurve
{
public:
    static QPainterPath refined(const QPainterPath& path, const RefinedCurveOptionConfig& config);

    /// Replaces every stretch that is at most 10 x `level` longer than its chord by the chord,
    /// halving the path until all stretches are.
    static QPainterPath segmentation(const QPainterPath& path, double level);
    /// Few curves that run into each other without corners. They follow the line without the
    /// trembling of the hand; a higher `level` takes more for trembling.
    static QPainterPath smoothCurve(const QPainterPath& path, double level);
};

#pragma once

#include "hv_utils/RefinedCurveOptionConfig.h"

#include <QPainterPath>

/// Turns a free-hand polyline into fewer straight pieces and, if wanted, a smooth curve through
/// their ends.
class RefinedCurve
{
public:
    static QPainterPath refined(const QPainterPath& path, const RefinedCurveOptionConfig& config);

    /// Replaces every stretch that is at most 10 x `level` longer than its chord by the chord,
    /// halving the path until all stretches are.
    static QPainterPath segmentation(const QPainterPath& path, double level);
    /// A chain of curves through all points; `k` is 0 for sharp corners, 1 for full bows.
    static QPainterPath bezier2(const QPainterPath& path, double k);
    /// The control points on both sides of p1 that make the curve smooth there.
    static void controlPoints(const QPointF& p0, const QPointF& p1, const QPointF& p2,
                              QPointF& before, QPointF& after, double k);
};

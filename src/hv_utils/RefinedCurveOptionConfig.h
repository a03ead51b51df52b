#pragma once

/// How a free-hand path is refined: by how much it is simplified, and whether it is smoothed.
struct RefinedCurveOptionConfig
{
    double level = 0;
    bool smoothing = false;

    bool operator==(const RefinedCurveOptionConfig&) const = default;
};

#pragma once

#include "tools/paint/RegionsDetector.h"

/// Whether a region is as round as an eye.
struct EyeShapeDetector
{
    bool operator()(const RedRegion& region) const;

    double threshold = 0.9;
    int minimumSize = 3;
};

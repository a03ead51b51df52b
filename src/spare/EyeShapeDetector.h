#pragma once

#include "tools/paint/RegionsDetector.h"

/// Whether a region is as round as an eye. RedEyeTool takes any that is pointed at.
struct EyeShapeDetector
{
    bool operator()(const RedRegion& region) const;

    double threshold = 0.9;
    int minimumSize = 3;
};

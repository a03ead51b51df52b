#pragma once

#include <OpenImageIO/imageio.h>

/// Whole dots an inch; 0 where a file gives none, or only an aspect ratio.
struct Resolution
{
    int x = 0;
    int y = 0;
};

Resolution resolutionOf(const OIIO::ImageSpec& spec);
/// With the unit's number in photo tags.
Resolution resolutionOf(double x, double y, int unit);

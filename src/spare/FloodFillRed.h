#pragma once

#include "hv_utils/FloodFill.h"

/// Fills what is red enough for the pupil of a flashed eye, for RemoveRedEye.
class FloodFillRed : public FloodFill
{
public:
    FloodFillRed(const QImage& source, double strength);

    bool checkColor(const QPoint& point) override;
    static bool testRed(QRgb color, double strength);

private:
    double m_strength;
};

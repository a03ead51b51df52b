#include "spare/FloodFillRed.h"

FloodFillRed::FloodFillRed(const QImage& source, double strength)
    : FloodFill(source, 0)
    , m_strength(strength)
{
}

bool FloodFillRed::checkColor(const QPoint& point)
{
    return testRed(sourcePixel(point), m_strength);
}

bool FloodFillRed::testRed(QRgb color, double strength)
{
    const double sum = qRed(color) + qGreen(color) + qBlue(color);
    return qRed(color) > 100 * strength && qRed(color) / sum > 0.4 &&
           qGreen(color) / sum < 0.3 - strength / 10 && qBlue(color) / sum < 0.36;
}

#include "hv_utils/hvu_color.h"

#include <algorithm>
#include <cmath>

namespace HVUtils {

static unsigned char toByte(float part, float power)
{
    const double value = std::pow(double(part), double(power)) * 255.999f;
    return value > 0 ? static_cast<unsigned char>(std::min(value, 255.0)) : 0;
}

static unsigned char alphaToByte(float alpha)
{
    const float value = alpha * 255.0f + 0.5f;
    return value > 0 ? static_cast<unsigned char>(std::min(value, 255.0f)) : 0;
}

void Color::to8bitRgb(ScaledRgb* out, float power) const
{
    const float largest = std::max({red, green, blue});
    const float scale = largest > 1.0f ? largest : 1.0f;
    const auto byteOf = [&](float part) -> unsigned char {
        return scale > 1.0f && part == largest ? 255 : toByte(part * (1.0f / scale), power);
    };
    *out = {byteOf(red), byteOf(green), byteOf(blue), alphaToByte(alpha), scale};
}

bool Color::isEqualA(const unsigned char* rgba, float power) const
{
    return toByte(red, power) == rgba[0] && toByte(green, power) == rgba[1] &&
           toByte(blue, power) == rgba[2] && alphaToByte(alpha) == rgba[3];
}

} // namespace HVUtils

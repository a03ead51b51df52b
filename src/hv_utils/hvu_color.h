#pragma once

namespace HVUtils {

/// An 8-bit colour with the factor by which its red, green and blue were divided to fit into bytes;
/// 1 for ordinary colours.
struct ScaledRgb
{
    unsigned char red = 0;
    unsigned char green = 0;
    unsigned char blue = 0;
    unsigned char alpha = 0;
    float scale = 1.0f;

    bool operator==(const ScaledRgb&) const = default;
};

/// The colour of a parameter, in linear light: four floats, nominally 0 to 1. Red, green and blue
/// above 1 mean brighter than white.
struct Color
{
    float red = 0.0f;
    float green = 0.0f;
    float blue = 0.0f;
    float alpha = 1.0f;

    /// Red, green and blue are raised to `power`, the inverse gamma of the screen.
    void to8bitRgb(ScaledRgb* out, float power) const;
    /// Whether the colour's 8-bit form equals the four bytes (red, green, blue, alpha). Parts that
    /// are too bright count as 255.
    bool isEqualA(const unsigned char* rgba, float power) const;

    bool operator==(const Color&) const = default;
};

} // namespace HVUtils

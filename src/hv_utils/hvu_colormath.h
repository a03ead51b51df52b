#pragma once

#include <QRgb>

#include <algorithm>
#include <cmath>

/// Colour conversion in doubles, 0 to 1 for every part, and the program's one rule for 8-bit
/// channels: a value becomes 16 bits first and is then shifted right by 8. QColor of Qt 6 rounds to
/// nearest instead, which gives other pixels.
namespace HVUtils {

struct Rgb
{
    double red = 0;
    double green = 0;
    double blue = 0;
};

/// Grey colours have hue -1, as in QColor.
struct Hsv
{
    double hue = -1;
    double saturation = 0;
    double value = 0;
};

struct Hsl
{
    double hue = -1;
    double saturation = 0;
    double lightness = 0;
};

struct Cmyk
{
    double cyan = 0;
    double magenta = 0;
    double yellow = 0;
    double black = 0;
};

inline int toChannel16(double part)
{
    return int(std::clamp(part, 0.0, 1.0) * 65535.0 + 0.5); // floor() would take most of the time
}
inline int toChannel8(double part)
{
    return toChannel16(part) >> 8;
}
inline double fromChannel8(int channel)
{
    return channel / 255.0;
}

inline QRgb toQRgb(const Rgb& color, double alpha = 1.0)
{
    return qRgba(toChannel8(color.red), toChannel8(color.green), toChannel8(color.blue),
                 toChannel8(alpha));
}
inline Rgb fromQRgb(QRgb color)
{
    return {fromChannel8(qRed(color)), fromChannel8(qGreen(color)), fromChannel8(qBlue(color))};
}

/// Hue of a colour whose largest part exceeds the smallest by `range`, 0 to below 1.
inline double hueOf(const Rgb& c, double largest, double range)
{
    double sixth = 0;
    if (c.red == largest) {
        sixth = (c.green - c.blue) / range;
    } else if (c.green == largest) {
        sixth = 2.0 + (c.blue - c.red) / range;
    } else {
        sixth = 4.0 + (c.red - c.green) / range;
    }
    return (sixth < 0 ? sixth + 6.0 : sixth) / 6.0;
}

/// The same of 8-bit channels, as QColor gives it: hundredths of degrees, rounded to nearest and
/// then cut off to whole ones.
inline int degreesOfHue(int red, int green, int blue, int largest, int range)
{
    int sixths = 0; // times the range
    if (red == largest) {
        sixths = green - blue + (green < blue ? 6 * range : 0);
    } else if (green == largest) {
        sixths = 2 * range + blue - red;
    } else {
        sixths = 4 * range + red - green;
    }
    return (12000 * sixths + range) / (200 * range);
}

inline Hsv toHsv(const Rgb& c)
{
    const double largest = std::max({c.red, c.green, c.blue});
    const double range = largest - std::min({c.red, c.green, c.blue});
    if (range <= 0) return {-1, 0, largest};
    return {hueOf(c, largest, range), range / largest, largest};
}

inline Hsl toHsl(const Rgb& c)
{
    const double largest = std::max({c.red, c.green, c.blue});
    const double smallest = std::min({c.red, c.green, c.blue});
    const double lightness = (largest + smallest) / 2;
    const double range = largest - smallest;
    if (range <= 0) return {-1, 0, lightness};
    const double room = lightness < 0.5 ? largest + smallest : 2.0 - largest - smallest;
    return {hueOf(c, largest, range), range / room, lightness};
}

inline Rgb toRgb(const Hsv& c)
{
    if (c.saturation <= 0 || c.hue < 0) return {c.value, c.value, c.value};
    const double sixth = (c.hue >= 1.0 ? 0.0 : c.hue) * 6.0;
    const int sector = int(sixth);
    const double rest = sixth - sector;
    const double low = c.value * (1.0 - c.saturation);
    const double falling = c.value * (1.0 - c.saturation * rest);
    const double rising = c.value * (1.0 - c.saturation * (1.0 - rest));
    switch (sector) {
    case 0:
        return {c.value, rising, low};
    case 1:
        return {falling, c.value, low};
    case 2:
        return {low, c.value, rising};
    case 3:
        return {low, falling, c.value};
    case 4:
        return {rising, low, c.value};
    default:
        return {c.value, low, falling};
    }
}

inline Rgb toRgb(const Hsl& c)
{
    if (c.saturation <= 0 || c.hue < 0) return {c.lightness, c.lightness, c.lightness};
    const double value = c.lightness < 0.5
                             ? c.lightness * (1.0 + c.saturation)
                             : c.lightness + c.saturation - c.lightness * c.saturation;
    const double saturation = value > 0 ? 2.0 * (1.0 - c.lightness / value) : 0.0;
    return toRgb(Hsv{c.hue, saturation, value});
}

/// In the order in which QColor calculates: the last digits decide about channels of half the
/// largest one.
inline Cmyk toCmyk(const Rgb& c)
{
    const double black = 1.0 - std::max({c.red, c.green, c.blue});
    if (black >= 1.0) return {0, 0, 0, 1};
    const auto ink = [black](double part) { return (1.0 - part - black) / (1.0 - black); };
    return {ink(c.red), ink(c.green), ink(c.blue), black};
}

inline Rgb toRgb(const Cmyk& c)
{
    const double rest = 1.0 - c.black;
    return {(1.0 - c.cyan) * rest, (1.0 - c.magenta) * rest, (1.0 - c.yellow) * rest};
}

} // namespace HVUtils

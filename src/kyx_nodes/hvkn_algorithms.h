#pragma once

#include "hv_utils/hvu_color.h"

#include <QRgb>
#include <QVarLengthArray>

#include <algorithm>
#include <array>

/// Pixel arithmetic of the node types. What is rounded and what is cut off decides about the pixels
/// of stored filters, so the order of the operations matters. Packed results have alpha 0xFF unless
/// said otherwise; samples have alpha 0.
namespace HVKYXNodes {

inline int clampByte(int value)
{
    return value < 0 ? 0 : value > 255 ? 255 : value;
}
/// A 3D sample of channels that may lie outside 0 to 255.
inline unsigned int toSample(int red, int green, int blue)
{
    return static_cast<unsigned int>(clampByte(red) << 16 | clampByte(green) << 8 |
                                     clampByte(blue));
}
inline unsigned int greySample(unsigned char value)
{
    return value * 0x010101u;
}
/// Calls `channel` for red, green and blue and packs what it returns, 0 to 255, as a sample.
template <class Channel, class... Colours>
unsigned int mapChannels(Channel channel, Colours... colours)
{
    return static_cast<unsigned int>(channel(qRed(colours)...)) << 16 |
           static_cast<unsigned int>(channel(qGreen(colours)...)) << 8 |
           static_cast<unsigned int>(channel(qBlue(colours)...));
}

/// A value from 0 to 1 as the nearest byte; 0 for what is no number.
template <class Real>
unsigned char toByte(Real value)
{
    const Real byte = value * 255 + Real(0.5);
    return static_cast<unsigned char>(byte >= 255 ? 255 : byte > 0 ? int(byte) : 0);
}

/// A channel of a colour parameter, which is linear light, as a byte: gamma 1 / 2.2, cut off.
int encodeChannel(float channel);
/// A colour parameter as a 3D sample.
unsigned int encodeColor(const HVUtils::Color& color);
/// The opaque colour parameter that encodeColor() turns into this colour, or this grey.
HVUtils::Color linearColor(unsigned int rgb);
HVUtils::Color linearGrey(int value);

/// Whole degrees, -1 for greys, and bytes.
struct HsvColor
{
    int hue = -1;
    int saturation = 0;
    int value = 0;
};
int hueOf(unsigned int rgb);
int saturationOf(unsigned int rgb);
inline int valueOf(unsigned int rgb)
{
    return std::max({qRed(rgb), qGreen(rgb), qBlue(rgb)});
}
inline HsvColor toHsv(unsigned int rgb)
{
    return {hueOf(rgb), saturationOf(rgb), valueOf(rgb)};
}
/// As a 3D sample.
unsigned int fromHsv(const HsvColor& color);

/// Degrees as a 1D sample, -1 as 0, and the way back. It doesn't always lead to the same degrees.
unsigned char hueToSample(int degrees);
int hueFromSample(unsigned char sample);

struct CmykColor
{
    int cyan = 0;
    int magenta = 0;
    int yellow = 0;
    int black = 0;
};
CmykColor toCmyk(unsigned int rgb);
/// As a 3D sample.
unsigned int fromCmyk(const CmykColor& color);

int transformToNewBounds(int value, int oldMin, int oldMax, int newMin, int newMax);
double transformToNewBounds(double value, double oldMin, double oldMax, double newMin,
                            double newMax);
/// The value, brought between the bounds, divided by their distance.
double transformToRealOne(int value, int lo, int hi);
int transformFromRealOne(double x, int lo, int hi);

/// From a at t = 0 to b at t = 1, channel by channel.
unsigned int blend(unsigned int a, unsigned int b, double t);
int blendVal(int a, int b, double t);

/// Stretches every channel from low to high onto 0 to 255; equal bounds give 0, alpha too.
unsigned int linearCorrection(unsigned int rgb, unsigned int high, unsigned int low);
unsigned char linearCorrectionOneChannel(unsigned char value, unsigned char high,
                                         unsigned char low);

struct GammaLUT
{
    double power = -1.0;
    std::array<unsigned char, 256> table = {};
};
/// The power for a gamma setting, -100 to 100: above 1 darkens.
double gammaPower(int gamma);
void initGammaLUT(int white, int black, int gamma, GammaLUT& lut);

/// Counts of each value, 0 to 255.
struct Histogram
{
    std::array<int, 256> red = {};
    std::array<int, 256> green = {};
    std::array<int, 256> blue = {};
};

/// 0 for base 1.
double log(double x, double base);
double toRadians(double degrees);
double sinAtAngle(double degrees);
double cosAtAngle(double degrees);
double asinInAngle(double x);
double acosInAngle(double x);

/// A colour as hue, 0 to 1 for 0 to 360 degrees, saturation and luma.
class HSYColor
{
public:
    HSYColor(double hue, double saturation, double brightness);
    HSYColor(unsigned int rgb);

    static HSYColor fromRgb(unsigned int rgb);
    static unsigned int fromHSYNormalizedToOne(double hue, double saturation, double brightness);
    static unsigned int fromHSYint(unsigned short hue, unsigned char saturation,
                                   unsigned char brightness);
    unsigned int toRgb() const;

    double hueF() const { return m_hue; }
    double saturationF() const { return m_saturation; }
    double brightnessF() const { return m_brightness; }
    /// 0 to 360.
    unsigned short hue() const;
    unsigned char saturation() const;
    unsigned char brightness() const;
    bool operator==(const HSYColor&) const = default;

private:
    double m_hue;
    double m_saturation;
    double m_brightness;
};

/// A colour at a place from 0 to 100. Of stops at one place, that of the lower order comes first.
class KYXGradientPoint
{
public:
    KYXGradientPoint() = default;
    KYXGradientPoint(const HVUtils::Color& color, int position, int order);
    /// Of a colour in 8 bits.
    KYXGradientPoint(unsigned int packed, int position, int order);

    int pos() const { return m_position; }
    /// In 8 bits, with its alpha.
    unsigned int color() const { return m_packed; }
    bool operator<(const KYXGradientPoint& other) const;
    bool operator<(int position) const { return m_position < position; }
    bool operator>(int position) const { return m_position > position; }
    /// Compares the places alone.
    bool operator==(const KYXGradientPoint& other) const { return m_position == other.m_position; }

private:
    unsigned int m_packed = 0;
    int m_position = 0;
    int m_order = 0;
};

/// Colours on a ring of 100 units: after the last stop they run on towards the first.
class KYXGradient
{
public:
    void addPoint(const KYXGradientPoint& point);
    /// 0 for a gradient without stops.
    unsigned int colorForPos(double position) const;

private:
    QVarLengthArray<KYXGradientPoint, 5> m_points; // made for single pixels
};

} // namespace HVKYXNodes

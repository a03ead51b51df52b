/*
 * Converts packed 8-bit colours to and from linear light, HSV, CMYK and a hue, saturation and luma
 * space, and stretches, blends and gamma-corrects channels. clampTo() underlies the rescaling
 * functions, which in turn round and bound the HSY parts. HSY conversion goes through a matrix,
 * its inverse and a table of hue terms, all filled during static initialisation in the order they
 * stand here. A gradient sorts its stops as they are added and blends the two around a position.
 */
#include "kyx_nodes/hvkn_algorithms.h"

#include "hv_utils/hvu_colormath.h"
#include "hv_utils/hvu_rounding.h"

#include <QTransform>

#include <bit>

namespace HVKYXNodes {

using HVUtils::roundHalfUp;

static constexpr double PI = 3.141592653589793;
static constexpr double ROOT_OF_3 = 1.7320508075688772;

/// Against the upper bound first, so that the lower one wins when they are the wrong way round.
template <class T>
static T clampTo(T value, T lo, T hi)
{
    if (value > hi) value = hi;
    return value <= lo ? lo : value;
}

/// Both constants are single-precision values: 1 / 2.2 and 255.999.
static int encodeByPower(float channel)
{
    const double byte = std::pow(double(channel), 0.45454543828964233) * 255.99899291992188;
    return byte > 255 ? 255 : byte > 0 ? int(byte) : 0;
}

/// For each byte the least channel that gives it.
static std::array<float, 256> leastChannels()
{
    std::array<float, 256> least = {};
    for (int byte = 1; byte < 256; ++byte) {
        // Positive floats sort like their bits.
        unsigned int below = 0;
        unsigned int reached = std::bit_cast<unsigned int>(1.0f);
        // Bisects the bit patterns: `below` stays short of the byte and `reached` gives it, which
        // holds from the start because 1.0 encodes to 255. The loop ends at neighbouring floats,
        // so `reached` is the exact threshold.
        while (reached - below > 1) {
            const unsigned int middle = below + (reached - below) / 2;
            (encodeByPower(std::bit_cast<float>(middle)) >= byte ? reached : below) = middle;
        }
        least[byte] = std::bit_cast<float>(reached);
    }
    return least;
}

// Settles the byte bit by bit with eight comparisons instead of a power for each pixel. A channel
// of 1 or more passes each test and gives 128 + 64 + ... + 1 = 255; a negative one or NaN passes
// none and gives 0.
int encodeChannel(float channel)
{
    static const std::array<float, 256> least = leastChannels();
    int byte = 0;
    for (int step = 128; step > 0; step /= 2)
        if (channel >= least[byte + step]) byte += step;
    return byte;
}

unsigned int encodeColor(const HVUtils::Color& color)
{
    return toSample(encodeChannel(color.red), encodeChannel(color.green),
                    encodeChannel(color.blue));
}

// encodeColor() cuts off, yet the byte comes back, because its factor of nearly 256 lifts v / 255
// a little above v: 128 comes to about 128.5 and is cut to 128.
HVUtils::Color linearColor(unsigned int rgb)
{
    const auto linear = [](int channel) {
        return float(std::pow(double(float(channel) / 255.0f), double(2.2f)));
    };
    return {linear(qRed(rgb)), linear(qGreen(rgb)), linear(qBlue(rgb)), 1.0f};
}

HVUtils::Color linearGrey(int value)
{
    return linearColor(greySample(static_cast<unsigned char>(value)));
}

static int leastOf(unsigned int rgb)
{
    return std::min({qRed(rgb), qGreen(rgb), qBlue(rgb)});
}

int hueOf(unsigned int rgb)
{
    const int largest = valueOf(rgb);
    const int range = largest - leastOf(rgb);
    if (range == 0) return -1;
    return HVUtils::degreesOfHue(qRed(rgb), qGreen(rgb), qBlue(rgb), largest, range);
}

int saturationOf(unsigned int rgb)
{
    const int value = valueOf(rgb);
    if (value == 0) return 0;
    const double largest = value / 255.0;
    return HVUtils::toChannel8((largest - leastOf(rgb) / 255.0) / largest);
}

// Hue 90 is 1.5 sixths: sector 1, rest 0.5. Row {2, 0, 1} then gives red the falling part, green
// the value itself and blue the lowest part. The value is packed unclamped, so it must lie in 0 to
// 255 or it would spill into other channels.
unsigned int fromHsv(const HsvColor& color)
{
    /// Which of the four parts below red, green and blue are in each sixth of the circle.
    constexpr unsigned char PARTS[6][3] = {{0, 3, 1}, {2, 0, 1}, {1, 0, 3},
                                           {1, 2, 0}, {3, 1, 0}, {0, 1, 2}};
    if (color.hue < 0) return greySample(static_cast<unsigned char>(color.value));
    const double sixth = color.hue % 360 / 60.0;
    const int sector = int(sixth);
    const double rest = sixth - sector;
    const double value = color.value / 255.0;
    const double saturation = color.saturation / 255.0;
    const int parts[4] = {color.value, HVUtils::toChannel8(value * (1.0 - saturation)),
                          HVUtils::toChannel8(value * (1.0 - saturation * rest)),
                          HVUtils::toChannel8(value * (1.0 - saturation * (1.0 - rest)))};
    const unsigned char* order = PARTS[sector];
    return static_cast<unsigned int>(parts[order[0]] << 16 | parts[order[1]] << 8 |
                                     parts[order[2]]);
}

/// Not quite 255 / 359.
static constexpr float SAMPLES_PER_DEGREE = 0.71031f;

// 359 degrees come to 255.001 and so to 255. There are fewer samples than degrees, so some share
// one: 1 and 2 degrees both become 1, which hueFromSample() turns into 1.
unsigned char hueToSample(int degrees)
{
    return static_cast<unsigned char>(
        clampByte(roundHalfUp(double(float(degrees) * SAMPLES_PER_DEGREE))));
}

int hueFromSample(unsigned char sample)
{
    return clampTo(roundHalfUp(double(float(sample) / SAMPLES_PER_DEGREE)), 0, 359);
}

CmykColor toCmyk(unsigned int rgb)
{
    const HVUtils::Cmyk color = HVUtils::toCmyk(HVUtils::fromQRgb(rgb));
    return {HVUtils::toChannel8(color.cyan), HVUtils::toChannel8(color.magenta),
            HVUtils::toChannel8(color.yellow), HVUtils::toChannel8(color.black)};
}

unsigned int fromCmyk(const CmykColor& color)
{
    const HVUtils::Cmyk parts{color.cyan / 255.0, color.magenta / 255.0, color.yellow / 255.0,
                              color.black / 255.0};
    return HVUtils::toQRgb(HVUtils::toRgb(parts)) & 0xFFFFFF;
}

// 50 from 0 to 100 onto 0 to 255 gives 127.5 and so 128. The product is formed in double, so it
// can't overflow an int. With newMin above newMax the final clamp returns newMin whatever the
// value.
int transformToNewBounds(int value, int oldMin, int oldMax, int newMin, int newMax)
{
    if (oldMin == oldMax) return newMin;
    const double offset =
        (clampTo(value, oldMin, oldMax) - oldMin) * double(newMax - newMin) / (oldMax - oldMin);
    return clampTo(newMin + roundHalfUp(offset), newMin, newMax);
}

double transformToNewBounds(double value, double oldMin, double oldMax, double newMin,
                            double newMax)
{
    if (oldMin == oldMax) return newMin;
    const double scale = (newMax - newMin) / (oldMax - oldMin);
    return clampTo((clampTo(value, oldMin, oldMax) - oldMin) * scale + newMin, newMin, newMax);
}

double transformToRealOne(int value, int lo, int hi)
{
    return hi == lo ? 0.0 : clampTo(value, lo, hi) / double(hi - lo);
}

int transformFromRealOne(double x, int lo, int hi)
{
    return clampTo(lo + roundHalfUp((hi - lo) * clampTo(x, 0.0, 1.0)), lo, hi);
}

int blendVal(int a, int b, double t)
{
    return int(a * (1 - t) + b * t);
}

// Needs t from 0 to 1, since qRgb() keeps just the low 8 bits of a channel and larger values would
// wrap. The alpha of both colours is dropped.
unsigned int blend(unsigned int a, unsigned int b, double t)
{
    return qRgb(blendVal(qRed(a), qRed(b), t), blendVal(qGreen(a), qGreen(b), t),
                blendVal(qBlue(a), qBlue(b), t));
}

/// The factor comes first: where it is a hair too small, the highest value gives 254.
static unsigned int stretch(unsigned int value, unsigned int high, unsigned int low)
{
    if (high <= low) return 0;
    return static_cast<unsigned int>((clampTo(value, low, high) - low) * (255.0 / (high - low)));
}

unsigned int linearCorrection(unsigned int rgb, unsigned int high, unsigned int low)
{
    // Equal bounds give 0 with alpha 0, whereas reversed ones get as far as stretch() and give
    // opaque black.
    if (high == low) return 0;
    return qRgb(int(stretch(qRed(rgb), high, low)), int(stretch(qGreen(rgb), high, low)),
                int(stretch(qBlue(rgb), high, low)));
}

unsigned char linearCorrectionOneChannel(unsigned char value, unsigned char high, unsigned char low)
{
    return static_cast<unsigned char>(stretch(value, high, low));
}

// -50 gives 2 and 5 gives 0.5. At -100 the divisor is 0 and the power infinite, so pow() keeps 1
// at 1 and takes smaller parts to 0.
double gammaPower(int gamma)
{
    gamma = clampTo(gamma, -100, 100);
    return gamma < 0 ? 100.0 / (100 + gamma) : gamma > 0 ? 5.0 / (gamma + 5) : 1.0;
}

// With bounds 0 and 255 and gamma -50, 128 becomes 255 * (128 / 255)^2 = 64.25 and so 64. White at
// or below black leaves the table all 0, but the power is still set.
void initGammaLUT(int white, int black, int gamma, GammaLUT& lut)
{
    lut.power = gammaPower(gamma);
    lut.table = {};
    if (white <= black) return;
    for (int i = 0; i < 256; ++i) {
        const int stretched = int((clampTo(i, black, white) - black) * (255.0 / (white - black)));
        const double part = (stretched & 0xFF) / 255.0;
        const int value = roundHalfUp(255 * std::pow(part, lut.power));
        lut.table[i] = static_cast<unsigned char>(clampByte(value));
    }
}

double log(double x, double base)
{
    return base == 1.0 ? 0.0 : std::log(x) / std::log(base);
}

double toRadians(double degrees)
{
    return degrees * PI / 180;
}

double sinAtAngle(double degrees)
{
    return std::sin(toRadians(degrees));
}

double cosAtAngle(double degrees)
{
    return std::cos(toRadians(degrees));
}

double asinInAngle(double x)
{
    return std::asin(x) * 180 / PI;
}

double acosInAngle(double x)
{
    return std::acos(x) * 180 / PI;
}

/// Luma and two parts of chroma from red, green and blue, and the way back.
static const QTransform toLuma(0.2125, 0.7154, 0.0721, 1.0, -0.5, -0.5, 0.0, -0.8660254037844386,
                               0.8660254037844386);
static const QTransform fromLuma = toLuma.inverted();

// Uses QTransform as a plain 3 by 3 matrix and multiplies along its rows, whereas its own map()
// works along the columns.
static std::array<double, 3> transformed(const QTransform& m, double a, double b, double c)
{
    return {m.m11() * a + m.m12() * b + m.m13() * c, m.m21() * a + m.m22() * b + m.m23() * c,
            m.m31() * a + m.m32() * b + m.m33() * c};
}

/// Stretches the hexagon of all colours of one luma, whose corners are the pure ones.
static double hexagonFactor(double angle)
{
    while (angle > 60) angle -= 60;
    // Gives the root of 3 at 0 and 60 degrees and 2 at 30. The colour (1, 0.5, 0) has chroma 0.866
    // at 30 degrees, so 0.866 * 2 / 1.732 makes its saturation 1, like that of pure red with
    // chroma 1 at 0 degrees.
    return 2 * sinAtAngle(120 - angle);
}

HSYColor::HSYColor(double hue, double saturation, double brightness)
    : m_hue(hue)
    , m_saturation(saturation)
    , m_brightness(brightness)
{
}

HSYColor::HSYColor(unsigned int rgb)
    : HSYColor(fromRgb(rgb))
{
}

HSYColor HSYColor::fromRgb(unsigned int rgb)
{
    const auto [luma, c1, c2] =
        transformed(toLuma, qRed(rgb) / 255.0, qGreen(rgb) / 255.0, qBlue(rgb) / 255.0);
    const double chroma = std::sqrt(c1 * c1 + c2 * c2);
    double angle = 0;
    if (chroma != 0) {
        angle = acosInAngle(c1 / chroma);
        // acos() covers only 0 to 180 degrees. More blue than green means the other half of the
        // circle, which moves pure blue from 120 to 240.
        if (c2 > 0) angle = 360 - angle;
    }
    return {clampTo(int(angle), 0, 360) / 360.0, chroma * hexagonFactor(angle) / ROOT_OF_3, luma};
}

/// What takes long to compute for a hue, in whole degrees.
struct HueTerms
{
    double factor;
    double cosine;
};
// Has 361 entries because a hue of 1.0 looks up 360 itself. Statics of other files must not turn
// HSY colours into RGB during their initialisation, as this table may not be filled yet.
static const std::array<HueTerms, 361> hueTerms = [] {
    std::array<HueTerms, 361> terms;
    for (int angle = 0; angle <= 360; ++angle)
        terms[angle] = {hexagonFactor(angle), cosAtAngle(angle)};
    return terms;
}();

// Undoes fromRgb() with the hue in whole degrees. Hue 0, saturation 1 and brightness 0.2125 give
// chroma 1, the parts 1 and 0, and so pure red.
unsigned int HSYColor::fromHSYNormalizedToOne(double hue, double saturation, double brightness)
{
    const int angle = transformFromRealOne(hue, 0, 360);
    const double chroma = saturation * ROOT_OF_3 / hueTerms[angle].factor;
    const double c1 = chroma * hueTerms[angle].cosine;
    const double length = std::sqrt(std::max(0.0, chroma * chroma - c1 * c1));
    // Mirrors fromRgb(), where a positive second part stands for an angle above 180.
    const double c2 = angle <= 180 ? -length : length;
    const auto [red, green, blue] = transformed(fromLuma, brightness, c1, c2);
    return HVUtils::toQRgb({red, green, blue});
}

unsigned int HSYColor::fromHSYint(unsigned short hue, unsigned char saturation,
                                  unsigned char brightness)
{
    return fromHSYNormalizedToOne((hue > 360 ? 360 : hue) / 360.0, saturation / 255.0,
                                  brightness / 255.0);
}

unsigned int HSYColor::toRgb() const
{
    return fromHSYNormalizedToOne(m_hue, m_saturation, m_brightness);
}

unsigned short HSYColor::hue() const
{
    return static_cast<unsigned short>(transformFromRealOne(m_hue, 0, 360));
}

unsigned char HSYColor::saturation() const
{
    return static_cast<unsigned char>(transformFromRealOne(m_saturation, 0, 255));
}

unsigned char HSYColor::brightness() const
{
    return static_cast<unsigned char>(transformFromRealOne(m_brightness, 0, 255));
}

KYXGradientPoint::KYXGradientPoint(const HVUtils::Color& color, int position, int order)
    : m_position(position)
    , m_order(order)
{
    // Alpha is rounded, unlike the colour channels, so 0.5 gives 128. NaN fails both tests below
    // and gives 0.
    const float alpha = color.alpha * 255.0f + 0.5f;
    const int byte = alpha >= 255.0f ? 255 : alpha > 0.0f ? int(alpha) : 0;
    m_packed = encodeColor(color) | static_cast<unsigned int>(byte) << 24;
}

KYXGradientPoint::KYXGradientPoint(unsigned int packed, int position, int order)
    : m_packed(packed)
    , m_position(position)
    , m_order(order)
{
}

bool KYXGradientPoint::operator<(const KYXGradientPoint& other) const
{
    return m_position != other.m_position ? m_position < other.m_position : m_order < other.m_order;
}

// Goes behind equal stops and keeps the list sorted, which the search in colorForPos() relies on.
void KYXGradient::addPoint(const KYXGradientPoint& point)
{
    m_points.insert(std::upper_bound(m_points.begin(), m_points.end(), point), point);
}

// Blends the last stop at or before the position with the first one beyond it. Outside the stops
// it goes from the last to the first: with stops at 20 and 80, position 10 counts as 110 and lies
// (110 - 80) / 40 = 0.75 of the way.
unsigned int KYXGradient::colorForPos(double position) const
{
    if (m_points.isEmpty()) return 0;
    const auto next = std::find_if(m_points.begin(), m_points.end(),
                                   [whole = int(position)](const auto& p) { return p > whole; });
    const bool wraps = next == m_points.begin() || next == m_points.end();
    const KYXGradientPoint& from = wraps ? m_points.last() : *(next - 1);
    const KYXGradientPoint& to = wraps ? m_points.first() : *next;
    // Holds just between two stops, whose places then differ, so the divisor isn't 0. When
    // wrapping, the last stop is not less than the first.
    if (from < to)
        return blend(from.color(), to.color(), (position - from.pos()) / (to.pos() - from.pos()));
    const int span = 100 - from.pos() + to.pos();
    // A last stop at 100 and a first one at 0 share one place on the ring, which leaves no
    // distance to divide by.
    if (span == 0) return from.color() | 0xFF000000;
    const double ahead = position >= from.pos() ? position : position + 100;
    return blend(from.color(), to.color(), (ahead - from.pos()) / span);
}

} // namespace HVKYXNodes

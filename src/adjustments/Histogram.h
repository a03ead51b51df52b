#pragma once

#include "options/editors/Interpolant.h"

#include <QImage>

#include <array>

class QPainter;

/// Counts how often each 8-bit value occurs in the channels of an image, and draws that. Colours
/// count as they were before they were multiplied by alpha. The two mappings that users choose
/// beside a histogram, levels and curves, are here too.
class Histogram
{
public:
    enum Channel { Red, Green, Blue, Alpha, Luminance };
    /// What to draw, and which channels a mapping changes.
    enum Flag : unsigned {
        DrawLuminance = 0x1,
        DrawRed = 0x2,
        DrawGreen = 0x4,
        DrawBlue = 0x8,
        DrawAlpha = 0x10,
        DrawBlended = 0x100, ///< bars are translucent
        MaskRed = 0x10000,
        MaskGreen = 0x20000,
        MaskBlue = 0x40000,
        MaskAlpha = 0x80000
    };

    /// Each level has a value for every channel, packed as in a QRgb. Neutral levels are no exact
    /// identity: the one in the middle bends the values by up to 1.
    struct LevelsConfig
    {
        QRgb inBlack = 0;
        QRgb inMiddle = 0x80808080;
        QRgb inWhite = 0xffffffff;
        QRgb outBlack = 0;
        QRgb outWhite = 0xffffffff;
    };
    struct CurvesConfig
    {
        unsigned flags = 0; ///< the masks say what the curve changes
        Interpolant curve;  ///< from 0 to 255 both ways, with one point for each x
    };

    void initialize(const QImage& image);
    /// Adds the pixels of another image.
    void update(const QImage& image);
    void clear() { *this = Histogram(); }

    int countChannel(Channel channel, int bin) const { return m_counts[channel][size_t(bin)]; }
    /// The lowest value that occurs, 256 when there is none.
    int minChannel(Channel channel) const;
    /// The highest value that occurs, or 0.
    int maxChannel(Channel channel) const;

    /// A column for each value, 256 pixels high.
    QImage createImage(unsigned drawFlags) const;
    void draw(QPainter* painter, const QRect& rect, unsigned drawFlags) const;

    static QImage levels(const QImage& image, const LevelsConfig& config);
    static QRgb map(QRgb pixel, const LevelsConfig& config);
    /// A channel that is 0 stays so, whatever the curve says.
    static QImage curves(const QImage& image, const CurvesConfig& config);
    /// Flat beyond the curve's outer points, and 0 without any.
    static double curveValue(const Interpolant& curve, double x);

private:
    static constexpr int SIZE = 256;
    using Counts = std::array<int, SIZE>;

    /// Takes pixels of 32 bits.
    void count(const QImage& source);
    void add(const Histogram& other);
    /// Of any value but 0: plain black and what is transparent would dwarf all others.
    int largestCount(Channel channel) const;

    std::array<Counts, 5> m_counts{};
};

#pragma once

#include "adjustments/Histogram.h"

/// Finds the red eyes of a whole picture and takes the red out of them, without anybody pointing at
/// them: strongly red regions whose red fades from the middle to all sides. RedEyeTool, to which
/// the user points them out, has RegionsDetector instead.
class RemoveRedEye
{
public:
    explicit RemoveRedEye(const QImage& image);

    /// How much of the red goes and how weak a red is taken along, in percent. mask() has the
    /// result.
    void buildMask(int correction, int sensitivity);
    QImage mask() const { return m_image; }
    /// The boxes around the red regions, with a rim of one pixel, whatever their shape.
    QList<QRect> getGroupedRegions() const;

    static bool check(QRgb color);
    /// `share` of the red goes, then the rest is spread.
    static QRgb correctPixel(QRgb color, double share);
    /// Whether that `ratio` of the patch's pixels are as red as the weights say. The histogram is
    /// the patch's own.
    static bool testByMask(const Histogram& histogram, const QImage& patch, const QImage& weights,
                           int tolerance, double ratio);

private:
    bool isEye(const QRect& region) const;
    void correctRedness(const QPoint& middle, int correction, int sensitivity);

    QImage m_image;
};

/// Red that fades from the middle, as in a round pupil.
QImage buildFirstWightedMask(int size);
/// The same with a broader middle.
QImage buildSecondWightedMask(int size);

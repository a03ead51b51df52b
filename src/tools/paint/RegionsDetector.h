#pragma once

#include <QImage>
#include <QList>

/// Whether a pixel has the colour of a pupil that a flash has lit. Black has it too, what is
/// transparent never.
struct IsRed
{
    bool operator()(QRgb pixel) const;

    int sensitivity = 50; ///< 0 to 100
};

/// Red pixels that touch each other, with a rim of the others around them.
struct RedRegion
{
    bool contains(const QPoint& point) const;

    QRect rect;
    /// As large as the rectangle, not 0 where the region is.
    QImage mask;
};

/// Finds red regions in a premultiplied picture, and takes the red out of them. The red-eye tool
/// takes the one that is pointed at; all regions are for finding eyes unasked.
class RegionsDetector
{
public:
    RegionsDetector() = default;
    RegionsDetector(const QImage& image, IsRed isRed);

    bool isRed(const QPoint& point) const;
    /// Empty when the seed isn't red, and in a region that was found before.
    RedRegion findRegion(const QPoint& seed);
    QList<RedRegion> findAllRegions();
    /// The region's part of the picture, corrected.
    QImage convert(const RedRegion& region) const;

private:
    /// What is known of a pixel.
    enum State : uchar { Red = 1, Current = 2, Found = 4 };

    uchar* states(int y) { return m_states.scanLine(y); }
    RedRegion takeCurrent(const QRect& rect);

    QImage m_image;
    QImage m_states;
};

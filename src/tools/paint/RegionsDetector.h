#pragma once

#include <QImage>
#include <QList>

#include <vector>

/// Whether a pixel has the colour of a pupil that a flash has lit. Black has it too, what is
/// transparent never.
struct IsRed
{
    bool operator()(QRgb pixel) const;

    int sensitivity = 50; ///< 0 to 100
};

/// Whether a region is as round as an eye.
struct EyeShapeDetector
{
    bool operator()(const QList<QPoint>& region) const;

    double threshold = 0.9;
    int minimumSize = 3;
};

/// Finds red regions in a premultiplied picture, and takes the red out of them. A region is the red
/// pixels that touch each other, with a rim of the others around them.
class RegionsDetector
{
public:
    RegionsDetector() = default;
    RegionsDetector(const QImage& image, IsRed isRed);

    bool isRed(const QPoint& point) const;
    /// Whether the point is in a region found before.
    bool isFound(const QPoint& point) const;

    /// Empty when the seed isn't red. Leaves out what belongs to a region found before.
    QList<QPoint> findRegion(const QPoint& seed);
    QList<QList<QPoint>> findAllRegions();
    /// The corrected part of the picture and where it belongs. Both are null for an empty region.
    std::pair<QRect, QImage> convert(const QList<QPoint>& region) const;

private:
    QRgb pixel(const QPoint& point) const;
    size_t index(const QPoint& point) const
    {
        return size_t(point.y()) * size_t(m_image.width()) + size_t(point.x());
    }

    QImage m_image;
    IsRed m_isRed;
    std::vector<bool> m_found;
};

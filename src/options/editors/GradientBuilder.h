#pragma once

#include <QImage>

#include <vector>

class GradientOption;

/// Fades a brush tip from the contour of a shape towards its centre. The shape is measured once, as
/// the contour's distance in every direction; masks of any size follow from that.
class GradientBuilder
{
public:
    /// The colour of the shape's first pixel is its background.
    void buildFactors(const QImage& shape);

    /// A black image whose alpha is full up to `falloff` (0 to 1) before the contour and follows
    /// the curve from there. Null, which masks nothing, when the shape has no contour.
    QImage buildGradient(double scale, double falloff, const GradientOption& curve) const;

private:
    /// The contour in one half of the shape by its direction dy / dx.
    class Contour
    {
    public:
        void add(double dx, double dy);
        void finish();
        bool isEmpty() const { return m_radii.empty(); }
        double radiusAt(double direction) const;

    private:
        struct Entry
        {
            double direction;
            double radius;
        };
        std::vector<Entry> m_radii;
    };

    QSize m_size;
    Contour m_lower;
    Contour m_upper;
};

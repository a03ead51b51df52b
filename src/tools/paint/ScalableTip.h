#pragma once

#include <QImage>

#include <vector>

/// A brush tip at any size up to its own, with its middle anywhere between the pixels. A pen that
/// is pressed lightly paints with a small one, which is still whole: it never gets smaller than a
/// pixel.
class ScalableTip
{
public:
    struct Print
    {
        QImage image;
        /// Where it begins, seen from the pixel that the pointer is on.
        QPoint corner;
    };

    ScalableTip() = default;
    /// Only the alpha counts. A hard one keeps its hard edges at each size.
    explicit ScalableTip(const QImage& tip, bool isHard = false);

    QSize size() const { return m_tip.size(); }
    /// `fraction` is how far the middle lies beyond that of the pointer's pixel.
    Print print(double scale, const QPointF& fraction) const;

private:
    std::vector<double> sumsAbove(double y) const;

    QImage m_tip;
    bool m_isHard = false;
    /// Of all alpha above and to the left of each corner between the pixels.
    std::vector<double> m_sums;
};

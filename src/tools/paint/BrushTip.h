#pragma once

#include "options/editors/GradientBuilder.h"

#include <QHash>
#include <QImage>

class GradientOption;
class ImagesOption;

/// How a brush tip comes about, for the brush itself and for its pictures: a mask that fades from
/// the contour of a falloff shape inwards, cut to the brush's own shape and turned.
class BrushTip
{
public:
    /// The mask of the chosen falloff shape; null without one. `falloff` is in percent.
    QImage mask(const ImagesOption* shapes, const GradientOption* curve, int side, int falloff);
    /// Leaves of the tip what lies inside the shape; a null shape leaves all.
    static void cut(QImage* tip, const QImage& shape);
    /// The turned square is squeezed into the one it came from.
    static QImage turned(const QImage& tip, int angle);

private:
    /// The shapes measured so far, by index.
    QHash<int, GradientBuilder> m_measured;
};

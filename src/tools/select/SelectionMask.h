#pragma once

#include "tools/select/TESelection.h"

#include <QImage>

/// Tells the pixels inside a selection from those outside. Masks are Alpha8 images, 255 inside; an
/// image and its mask show the same rectangle.
class SelectionMask
{
public:
    enum Edge {
        /// A pixel belongs to one side: what is painted twice is not painted through.
        Hard,
        /// Curved edges are smooth, straight ones between pixels stay exact.
        Soft
    };

    /// For `rect` of a picture in which a pixel of the document is `scale` wide.
    static QImage createMask(const TESelection& selection, const QRect& rect, Edge edge,
                             double scale = 1.0);
    /// The part that comes along when the selection is lifted off a picture, which `rect` lies in.
    /// Edges are smooth where the picture goes on beyond them. Where it ends with the selection,
    /// all of it comes: a thin line would stay behind.
    static QImage createMask(const TESelection& selection, const QRect& rect, const QImage& picture,
                             double scale = 1.0);
    /// `fresh` inside, `old` outside. A null image is transparent.
    static QImage merged(const QImage& old, const QImage& fresh, const QImage& mask);
    /// Only the inside stays.
    static QImage clearedOuter(const QImage& image, const QImage& mask);
    /// Only the outside stays.
    static QImage clearedInner(const QImage& image, const QImage& mask);
};

#pragma once

#include <QImage>
#include <QRectF>
#include <QTransform>

namespace HVUtils {

/// The transform without the tiny errors of its computation: what is only moved, turned by a right
/// angle or mirrored stays exactly as sharp as it was.
QTransform withoutNoise(const QTransform& transform);

/// The transform with `centre` in place of the origin: what is scaled, turned or mirrored stays
/// there.
QTransform about(const QPointF& centre, const QTransform& transform);

/// Whether the sides of a rectangle stay level and upright.
bool keepsRightAngles(const QTransform& transform);

/// A rectangle with its edges on whole pixels, at least one wide.
QRect onWholePixels(const QRectF& rect);

/// The picture after whole quarter turns and mirrorings: of `transform` only the directions count.
/// Every pixel stays as it is.
QImage turned(const QImage& picture, const QTransform& transform);

/// The picture scaled to a size. Each pixel is a mean of all those that it covers, or a smooth
/// curve through its neighbours where the picture grows.
QImage resized(const QImage& picture, const QSize& size);

/// A small copy of a picture that may be large. Of that it reads only what makes the copy smooth.
QImage thumbnail(const QImage& picture, const QSize& size);

/// The part `area` of a picture that is transformed, to the same quality. Its edges are smooth, and
/// outside them all is transparent.
QImage warped(const QImage& picture, const QTransform& transform, const QRect& area);

} // namespace HVUtils

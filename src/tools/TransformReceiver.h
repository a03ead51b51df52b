#pragma once

#include <QRect>

class PaintChain;
class QTransform;
class VectorPaintChain;

/// An object that can be transformed: the selected layer, a selection.
class TransformReceiver
{
public:
    /// The rectangle that the transform starts from.
    virtual QRect workingRect() const = 0;
    virtual void visualize(const QTransform& transform, PaintChain* canvas) = 0;
    /// Applies the transform for good.
    virtual void save(const QTransform& transform, VectorPaintChain* canvas) = 0;
    virtual bool canBeTransformed() const = 0;

protected:
    ~TransformReceiver() = default;
};

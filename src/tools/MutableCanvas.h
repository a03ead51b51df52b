#pragma once

#include <QRect>

class QTransform;

/// A canvas whose size and resolution can be changed with all its layers.
class MutableCanvas
{
public:
    /// `rect` is the part of the old canvas that becomes the new one, `transform` maps old document
    /// positions to new ones.
    virtual void modifyCanvas(const QRect& rect, const QTransform& transform) = 0;
    /// The whole canvas.
    virtual QRect workingRect() const = 0;
    virtual int dpi() const = 0;
    virtual void setDpi(int dpi) = 0;

protected:
    ~MutableCanvas() = default;
};

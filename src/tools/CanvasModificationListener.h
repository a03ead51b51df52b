#pragma once

class MutableCanvas;
class QRect;
class QTransform;

/// Told before and after every change of the canvas.
class CanvasModificationListener
{
public:
    /// With what MutableCanvas::modifyCanvas() is about to do.
    virtual void onCanvasModifying(const QRect&, const QTransform&) {}
    virtual void onCanvasModified(MutableCanvas* canvas) = 0;

protected:
    ~CanvasModificationListener() = default;
};

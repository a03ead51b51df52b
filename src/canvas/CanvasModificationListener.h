#pragma once

class MutableCanvas;

/// Told after every change of the canvas.
class CanvasModificationListener
{
public:
    virtual void onCanvasModified(MutableCanvas* canvas) = 0;

protected:
    ~CanvasModificationListener() = default;
};

#pragma once

class MutableCanvas;

/// A tool that changes the canvas; it has the canvas while it is active.
class CanvasModifier
{
public:
    virtual void setMutableCanvas(MutableCanvas* canvas) = 0;

protected:
    ~CanvasModifier() = default;
};

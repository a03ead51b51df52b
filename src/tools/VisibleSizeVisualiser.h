#pragma once

class PaintChain;

/// Draws previews at the size in which the canvas shows them.
class VisibleSizeVisualiser
{
public:
    virtual void setVisibleSizeCanvas(PaintChain* canvas) = 0;

protected:
    ~VisibleSizeVisualiser() = default;
};

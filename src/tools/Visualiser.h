#pragma once

class PaintChain;

/// Draws previews into the visualisation chain while its tool is active.
class Visualiser
{
public:
    virtual void setVisualisationCanvas(PaintChain* canvas) = 0;

protected:
    ~Visualiser() = default;
};

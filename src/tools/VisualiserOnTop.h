#pragma once

class VectorPaintChain;

/// Draws overlay items above the document; holds its chain for the whole run.
class VisualiserOnTop
{
public:
    virtual void setTopVisualisationCanvas(VectorPaintChain* canvas) = 0;

protected:
    ~VisualiserOnTop() = default;
};

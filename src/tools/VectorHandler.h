#pragma once

class VectorPaintChain;

/// Commits vector overlays through the main chain while its tool is active.
class VectorHandler
{
public:
    virtual void setVectorCanvas(VectorPaintChain* canvas) = 0;

protected:
    ~VectorHandler() = default;
};

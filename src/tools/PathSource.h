#pragma once

class VectorInteractor;

/// A tool that offers paths to others.
class PathSource
{
public:
    virtual void setVectorInteractor(VectorInteractor* interactor) = 0;

protected:
    ~PathSource() = default;
};

#pragma once

#include <QString>

class PaintChain;
class QPainterPath;

/// A tool that does something with a path: strokes it, fills it, selects it. As all shapes, paths
/// count from the corners of pixels.
class PathReceiver
{
public:
    virtual QString description() const = 0;
    virtual void receviePath(const QPainterPath& path, PaintChain* canvas) = 0;

protected:
    ~PathReceiver() = default;
};

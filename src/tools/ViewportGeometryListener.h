#pragma once

#include <QRect>
#include <QSize>

/// Told how the canvas is shown: zoom in percent, document size, visible area.
class ViewportGeometryListener
{
public:
    virtual void scaleChanged(int) {}
    virtual void sizeChanged(const QSize&) {}
    virtual void visibleAreaChanged(const QRect&) {}

protected:
    ~ViewportGeometryListener() = default;
};

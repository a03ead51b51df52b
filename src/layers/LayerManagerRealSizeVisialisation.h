#pragma once

#include "tools/PaintTarget.h"
#include "tools/ViewportGeometryListener.h"

class LayerManagerVisualization;

/// The same stage for the visible-size chain, whose pixels have the size they take on the screen.
/// Below 100 % it keeps the neighbours of the selected layer at that size until clean().
class LayerManagerRealSizeVisialisation : public PaintTarget, public ViewportGeometryListener
{
public:
    explicit LayerManagerRealSizeVisialisation(LayerManagerVisualization* source);

    void scaleChanged(int percent) override;
    void sizeChanged(const QSize& size) override;
    /// To be called whenever the source is refilled.
    void clean();

    QImage input() override;
    QRect inputRect() const override;
    void chain(const QImage& image, const QRect& rect) override;

private:
    void prepareLayers();
    QImage inGroup(const QImage& layer, const QRect& rect) const;
    QSize scaledSize() const;

    LayerManagerVisualization* m_source;
    QSize m_documentSize{-1, -1};
    double m_scale = 1.0;
    QImage m_scaledBelow;
    QImage m_scaledCurrent;
    QImage m_scaledInGroup;
    QImage m_scaledAbove;
    bool m_prepared = false;
};

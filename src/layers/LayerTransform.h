#pragma once

#include "documents/LayerAdapter.h"
#include "tools/TransformReceiver.h"
#include "tools/ViewportGeometryListener.h"

#include <QImage>
#include <QTransform>

class LayerMgr;
class NormalLayer;

/// Moves, turns and bends the selected layer: a preview of what is on screen while the user drags,
/// the real pixels when the transform is confirmed. A group stays one, each of its layers follows;
/// a text does until it is scaled or turned.
class LayerTransform : public TransformReceiver, public ViewportGeometryListener
{
public:
    explicit LayerTransform(LayerMgr* manager)
        : m_manager(manager)
    {
    }

    /// What the selected layer's pixels and shapes take up.
    QRect workingRect() const override;
    /// Each call shows the whole transform; an identity takes the preview back.
    void visualize(const QTransform& transform, PaintChain* canvas) override;
    void save(const QTransform& transform, VectorPaintChain* canvas) override;
    bool canBeTransformed() const override { return true; }

    void scaleChanged(int percent) override { m_viewScale = percent / 100.0; }
    void visibleAreaChanged(const QRect& area) override { m_visibleArea = area; }

    /// The layer's pixels have changed: the next preview reads them anew.
    void forgetPreview() { m_pixels.clear(); }
    /// A shape layer's overlay as the preview has it.
    QByteArray shownOverlay(const QByteArray& overlay) const;

private:
    struct Pixels
    {
        QImage image;
        QTransform toDocument;
    };
    QRect visibleRect(const NormalLayer* layer) const;
    const Pixels& pixels(const LayerAdapter& layer, const QSizeF& scale, double shrinking);
    void takeBack();
    void renewCanvas();

    LayerMgr* m_manager;
    /// The picture that was searched last, and what is visible of it: each move of a drag asks.
    mutable qint64 m_searchedPicture = 0;
    mutable QRect m_visiblePart;
    double m_viewScale = 1.0;
    /// In pixels of the zoomed canvas; empty while the canvas is not on screen.
    QRect m_visibleArea;
    /// What is being previewed.
    QTransform m_transform;
    int m_documentId = -1;
    int m_layerIndex = -1;
    QSizeF m_scale;
    /// The layer at display size, then at half of that, and so on.
    QList<Pixels> m_pixels;
    /// What the preview has touched; in document pixels.
    QRect m_shown;
    /// The part of the canvas's own picture that it has drawn over, from 100 % on.
    QRect m_covered;
};

#pragma once

#include "canvas/TransformReceiver.h"
#include "documents/LayerAdapter.h"
#include "documents/LayerContent.h"

#include <QTransform>

class LayerMgr;

/// Moves, turns and bends the selected layer: a preview at the size of the display while the user
/// drags, the real pixels when the transform is confirmed.
class LayerTransform : public TransformReceiver
{
public:
    explicit LayerTransform(LayerMgr* manager)
        : m_manager(manager)
    {
    }

    /// The selected layer's real rectangle.
    QRect workingRect() const override;
    void visualize(const QTransform& transform, PaintChain* canvas) override;
    void save(const QTransform& transform, VectorPaintChain* canvas) override;
    bool canBeTransformed() const override { return true; }

    /// The layer's pixels have changed: the next preview reads them anew.
    void forgetPreview() { m_previewDocumentId = m_previewLayerIndex = -1; }

private:
    void preparePreview(const LayerAdapter& layer, const QTransform& toDisplay);

    LayerMgr* m_manager;
    int m_previewDocumentId = -1;
    int m_previewLayerIndex = -1;
    QTransform m_previewScale;
    /// The layer at display size.
    LayerContent m_preview;
    /// What the last preview covers.
    QRect m_previewArea;
};

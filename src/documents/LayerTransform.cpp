#include "documents/LayerTransform.h"

#include "canvas/PaintChain.h"
#include "canvas/VectorPaintChain.h"
#include "documents/LayerGroup.h"
#include "documents/LayerMgr.h"
#include "documents/OverlayTransform.h"
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"
#include "hv_utils/hvu_image.h"
#include "vector/VectorLayer.h"

#include <QRegion>

/// A smooth edge may touch pixels beside the outline.
static constexpr QMargins PREVIEW_MARGINS(5, 5, 5, 5);

QRect LayerTransform::workingRect() const
{
    const TEDocument* document = m_manager->currentDocument();
    return document ? document->selectedLayer().realRect() : QRect();
}

void LayerTransform::preparePreview(const LayerAdapter& layer, const QTransform& toDisplay)
{
    if (layer.documentId() == m_previewDocumentId && layer.index() == m_previewLayerIndex &&
        toDisplay == m_previewScale)
        return;
    m_previewDocumentId = layer.documentId();
    m_previewLayerIndex = layer.index();
    m_previewScale = toDisplay;
    m_preview =
        LayerContent::of(layer.item()->toLayer()).transformed(toDisplay, Qt::FastTransformation);
    m_previewArea = m_preview.rect();
}

void LayerTransform::visualize(const QTransform& transform, PaintChain* canvas)
{
    const TEDocument* document = m_manager->currentDocument();
    if (!document || !canvas) return;
    const LayerAdapter layer = document->selectedLayer();
    if (!layer.isVisible() || layer.isLocked()) return;
    UndoStack::instance()->rasterizeLayer(layer.documentId(), layer.index());

    const QSize display = canvas->documentRect().size();
    const auto toDisplay =
        QTransform::fromScale(double(display.width()) / document->size().width(),
                              double(display.height()) / document->size().height());
    if (!toDisplay.isInvertible()) return;
    preparePreview(layer, toDisplay);

    const LayerContent preview =
        m_preview.transformed(toDisplay.inverted() * transform * toDisplay, Qt::FastTransformation);
    for (const QRect& left : QRegion(m_previewArea) - preview.rect())
        canvas->commit(HVUtils::transparentImage(left.size()), left);
    if (!preview.isEmpty()) canvas->commit(preview.pixels(), preview.rect());
    canvas->updateChain();
    m_previewArea = preview.isEmpty() ? QRect() : preview.rect().marginsAdded(PREVIEW_MARGINS);
}

void LayerTransform::save(const QTransform& transform, VectorPaintChain* canvas)
{
    TEDocument* document = m_manager->currentDocument();
    if (!document || !canvas) return;
    const LayerAdapter layer = document->selectedLayer();
    if (!layer.isValid()) return;
    if (!layer.isVisible() || layer.isLocked()) {
        // The document tells the user why.
        document->update(HVUtils::transparentImage(QSize(1, 1)), QRect(0, 0, 1, 1));
        return;
    }

    UndoStack* undo = UndoStack::instance();
    undo->rasterizeLayer(layer.documentId(), layer.index());
    const LayerContent content =
        LayerContent::of(layer.item()->toLayer()).transformed(transform, Qt::SmoothTransformation);
    if (!content.isEmpty()) {
        undo->clearLayer(layer.documentId(), layer.index());
        undo->drawLayer(layer, content.pixels(), content.rect());
    }
    if (layer.hasVector())
        undo->drawLayerVector(layer,
                              transformedOverlay(layer.vectorLayer()->serealize(), transform),
                              document->rect());
    canvas->updateChain();
    m_manager->paintVisualization();
    m_previewArea = QRect();
    forgetPreview();
}

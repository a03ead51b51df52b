#pragma once

#include "tools/PaintTarget.h"

#include <QPointer>

class LayerGroup;
class TEDocument;

/// The stage of the visualisation chain that shows a stroke in progress as it will look once
/// committed: between the layers below and above the selected one, in its mode and opacity, inside
/// the document's mask. It keeps no pixels: the document composes the stroke's rectangle when a
/// stroke comes in, so refilling the stage costs nothing.
class LayerManagerVisualization : public PaintTarget
{
public:
    LayerManagerVisualization();
    ~LayerManagerVisualization() override;

    /// Called by TEDocument::setupVisualisation(); null keeps the item shown before.
    void setSelected(TEDocument* document, LayerGroup* item);
    void setTextLayer(bool on) { m_textLayer = on; }
    /// Whether the text tool is working: it alone may paint on text layers.
    void setTextWork(bool on) { m_textWork = on; }

    /// Whether what comes in stands for all of the item, a group's layers and a text included,
    /// instead of the strokes on it.
    void setWholeItem(bool on) { m_wholeItem = on; }
    bool isWholeItem() const { return m_wholeItem; }

    TEDocument* document() const;
    LayerGroup* selectedItem() const;
    /// False for hidden and locked layers, and for text layers without the text tool: they are
    /// shown as they are, whatever comes in.
    bool acceptsStrokes() const;

    /// The selected item alone, as large as the document.
    QImage input() override;
    QRect inputRect() const override;
    void chain(const QImage& image, const QRect& rect) override;
    QImage output(const QRect& rect) override;

private:
    QPointer<TEDocument> m_document;
    QPointer<LayerGroup> m_item;
    bool m_visible = true;
    bool m_showsTopLayer = true;
    bool m_textLayer = false;
    bool m_textWork = false;
    bool m_wholeItem = false;
    bool m_locked = false;
};

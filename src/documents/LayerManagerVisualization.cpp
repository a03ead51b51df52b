#include "documents/LayerManagerVisualization.h"

#include "documents/LayerGroup.h"
#include "documents/TEDocument.h"

LayerManagerVisualization::LayerManagerVisualization() = default;
LayerManagerVisualization::~LayerManagerVisualization() = default;

void LayerManagerVisualization::setSelected(TEDocument* document, LayerGroup* item)
{
    m_document = document;
    if (!item) return;
    m_item = item;
    m_visible = item->isVisible();
    m_showsTopLayer = item->showsTopLayer();
    m_locked = item->isLocked();
}

TEDocument* LayerManagerVisualization::document() const
{
    return m_document;
}

LayerGroup* LayerManagerVisualization::selectedItem() const
{
    return m_item;
}

bool LayerManagerVisualization::acceptsStrokes() const
{
    const bool takesPixels = m_wholeItem || (m_showsTopLayer && (!m_textLayer || m_textWork));
    return m_document && m_visible && !m_locked && takesPixels;
}

QImage LayerManagerVisualization::input()
{
    return m_document && m_item ? m_document->itemImage(m_item) : QImage();
}

QRect LayerManagerVisualization::inputRect() const
{
    return m_document ? m_document->rect() : QRect();
}

void LayerManagerVisualization::chain(const QImage& image, const QRect& rect)
{
    if (!m_document || !rect.isValid()) return;
    // A tool may have to wipe what it has shown before the layer was hidden or locked.
    PaintTarget::chain(acceptsStrokes() ? m_document->mergeWith(m_item, image, rect, m_wholeItem)
                                        : m_document->merge(rect, true),
                       rect);
}

QImage LayerManagerVisualization::output(const QRect& rect)
{
    if (!m_queuedImages.isEmpty()) return PaintTarget::output(rect);
    QImage nothing(1, 1, QImage::Format_ARGB32);
    nothing.fill(0);
    return nothing;
}

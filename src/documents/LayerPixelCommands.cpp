#include "documents/LayerPixelCommands.h"

#include "documents/LayerGroup.h"
#include "documents/OpenDocuments.h"
#include "documents/TEDocument.h"
#include "documents/UnlockedLayer.h"
#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_parallel.h"
#include "tools/LayerEvent.h"
#include "vector/VectorLayer.h"

#include <numeric>

/// Where a picture that is to lie in `rect` differs from the layer, in large tiles.
static QRegion changedTiles(const NormalLayer* layer, const QImage& picture, const QRect& rect)
{
    const QRect before = layer->realLayerRect();
    if (picture.size() != rect.size() || !before.contains(rect)) return rect;
    constexpr int SIDE = 256;
    std::vector<QRegion> rows((rect.height() - 1) / SIDE + 1);
    HVUtils::inParallel(int(rows.size()), [&](int row) {
        for (int x = 0; x < rect.width(); x += SIDE) {
            const QRect tile = QRect(x, row * SIDE, SIDE, SIDE) & picture.rect();
            const QRect place = tile.translated(rect.topLeft());
            if (HVUtils::partOf(picture, tile) !=
                HVUtils::partOf(layer->realLayerData(), place.translated(-before.topLeft())))
                rows[row] += place;
        }
    });
    return std::accumulate(rows.begin(), rows.end(), QRegion());
}

DrawLayerCommand::DrawLayerCommand(int documentId, int index, const QImage& image,
                                   const QRect& rect, const QString& label)
    : LayerCommand(documentId, index, label)
    , m_rect(rect)
{
    m_parts.push_back({StepPixels(image), rect});
}

void DrawLayerCommand::keepChanges()
{
    const NormalLayer* layer = topLayer();
    if (!layer) return;
    const QImage image = m_parts.front().pixels.image();
    const QRegion changed = changedTiles(layer, image, m_rect);
    // One that changes nothing is a step all the same.
    if (changed.isEmpty() || changed == m_rect) return;
    std::vector<Part> parts;
    for (const QRect& part : changed) {
        parts.push_back({StepPixels(image.copy(part.translated(-m_rect.topLeft()))), part});
        // There is no memory for it, but for the whole.
        if (parts.back().pixels.isNull()) return;
    }
    m_parts = std::move(parts);
}

void DrawLayerCommand::perform()
{
    NormalLayer* layer = topLayer();
    if (!layer) return;
    m_oldRealRect = layer->realLayerRect();
    for (auto& [pixels, rect] : m_parts) {
        const QRect covered = m_oldRealRect & rect;
        const QImage old = covered.isValid() ? layer->dataForRect(covered) : QImage();
        layer->update(pixels.take(), rect);
        pixels.keep(old);
    }
    // Who has shown it beforehand counts on the canvas to take all of it.
    if (!isStackMoving()) layer->addRect(m_rect);
    refresh();
}

void DrawLayerCommand::revert()
{
    NormalLayer* layer = topLayer();
    if (!layer) return;
    for (auto& [pixels, rect] : m_parts) {
        const QImage drawn = layer->dataForRect(rect);
        if (!m_oldRealRect.contains(rect)) layer->shrinkToRect(m_oldRealRect);
        if (!pixels.isNull()) layer->update(pixels.take(), m_oldRealRect & rect);
        pixels.keep(drawn);
    }
    refresh();
}

ClearLayerCommand::ClearLayerCommand(int documentId, int index)
    : LayerCommand(documentId, index, "Clear layer")
{
}

void ClearLayerCommand::perform()
{
    NormalLayer* layer = topLayer();
    if (!layer || layer->isLocked()) return;
    m_content.keep(LayerContent::of(layer));
    LayerContent().writeTo(layer);
    refresh();
}

void ClearLayerCommand::revert()
{
    NormalLayer* layer = topLayer();
    if (!layer || m_content.isEmpty()) return;
    m_content.take().writeTo(layer);
    refresh();
}

ReplaceContentsCommand::ReplaceContentsCommand(int documentId, int index,
                                               const QList<LayerContent>& contents,
                                               const QList<QByteArray>& overlays)
    : LayerCommand(documentId, index, "Replace contents")
{
    for (int i = 0; i < contents.size(); ++i)
        m_parts.push_back({StepContent(contents[i]), overlays[i]});
}

void ReplaceContentsCommand::exchange()
{
    const LayerGroup* group = item().item();
    if (!group || group->groupItemsCount() != int(m_parts.size())) return;
    auto part = m_parts.begin();
    for (NormalLayer* layer : group->layers()) {
        auto& [content, overlay, isMoved] = *part++;
        const LayerContent before = LayerContent::of(layer);
        const LayerContent next = content.take();
        const QImage pixels = isMoved ? before.pixels() : next.pixels();
        isMoved = pixels.cacheKey() == before.pixels().cacheKey();
        content.keep({isMoved ? QImage() : before.pixels(), before.rect(), before.text()});
        LayerContent(pixels, next.rect(), next.text()).writeTo(layer);
        if (overlay.isEmpty()) continue;
        const QByteArray shapes = std::exchange(overlay, layer->vectorLayer()->serealize());
        layer->vectorLayer()->deserealize(shapes);
        layer->vectorLayer()->update(layer->rect());
    }
    document()->setChanged(true);
    refresh();
}

void ReplaceContentsCommand::revert()
{
    exchange();
    // A tool that edits an overlay has to take the old one.
    if (layerManager()) layerManager()->sendLayerEvent(LayerEvent::StateChanged);
}

DrawLayerVectorCommand::DrawLayerVectorCommand(int documentId, int index, const QByteArray& before,
                                               const QByteArray& after, const QRectF& rect,
                                               const QString& label)
    : LayerCommand(documentId, index, label)
    , m_before(before)
    , m_after(after)
    , m_rect(rect)
{
}

void DrawLayerVectorCommand::show(const QByteArray& overlay)
{
    VectorLayer* layer = item().vectorLayer();
    if (!layer) return;
    layer->deserealize(overlay);
    layer->update(m_rect);
    document()->setChanged(true);
    refresh();
}

void DrawLayerVectorCommand::perform()
{
    show(m_after);
}

void DrawLayerVectorCommand::revert()
{
    show(m_before);
    // A tool that edits the overlay has to take the old one.
    if (layerManager()) layerManager()->sendLayerEvent(LayerEvent::StateChanged);
}

SetTextCommand::SetTextCommand(int documentId, int index, const Text& text)
    : LayerCommand(documentId, index, "Add text")
    , m_text(text)
{
}

void SetTextCommand::perform()
{
    NormalLayer* layer = topLayer();
    if (!layer) return;
    m_oldText = layer->text();
    m_wasTextLayer = layer->isTextLayer();
    m_oldRealRect = layer->realLayerRect();
    layer->setText(m_text);
    refresh();
}

void SetTextCommand::revert()
{
    NormalLayer* layer = topLayer();
    if (!layer) return;
    layer->setText(m_oldText);
    if (!m_wasTextLayer) layer->rasterize();
    if (layer->realLayerRect() != m_oldRealRect) layer->shrinkToRect(m_oldRealRect);
    refresh();
}

RasterizeCommand::RasterizeCommand(int documentId, int index)
    : LayerCommand(documentId, index, "Rasterize")
{
}

void RasterizeCommand::perform()
{
    NormalLayer* layer = topLayer();
    m_wasTextLayer = layer && layer->isTextLayer();
    if (!m_wasTextLayer) return;
    const UnlockedLayer unlocked(layer);
    m_text = layer->text();
    layer->setText(Text());
    m_realRect = layer->realLayerRect();
    const QRect covered = m_realRect & m_text.rect();
    m_underText.keep(covered.isValid() ? layer->dataForRect(covered) : QImage());
    layer->setText(m_text);
    layer->rasterize();
    refresh();
}

void RasterizeCommand::revert()
{
    NormalLayer* layer = topLayer();
    if (!layer || !m_wasTextLayer) return;
    const UnlockedLayer unlocked(layer);
    layer->shrinkToRect(m_realRect);
    if (!m_underText.isNull()) layer->update(m_underText.take(), m_realRect & m_text.rect());
    layer->becomeTextLayer();
    layer->setText(m_text);
    refresh();
}

RasterizeGroupCommand::RasterizeGroupCommand(int documentId, int index)
    : LayerCommand(documentId, index, "Rasterize Group")
{
}

RasterizeGroupCommand::~RasterizeGroupCommand()
{
    for (const QPointer<NormalLayer>& layer : std::as_const(m_detached)) delete layer;
}

void RasterizeGroupCommand::perform()
{
    LayerGroup* group = item().item();
    if (!group || !group->isGroup()) return;
    NormalLayer* top = group->toLayer();
    const UnlockedLayer unlocked(top);
    m_look = GroupLook::takenFrom(item());
    m_topOpacity = top->opacity();
    m_topVisible = top->isVisible();
    m_topContent.keep(LayerContent::of(top));
    const LayerContent merged = LayerContent::merged(*group);

    m_detachedContents.clear();
    for (NormalLayer* layer : group->ungroup()) {
        m_detached.append(layer);
        m_detachedContents.emplace_back(LayerContent::of(layer));
        LayerContent().writeTo(layer);
    }
    merged.writeTo(top);
    top->setOpacity(m_look.opacity);
    top->setVisible(m_look.visible);
    refresh();
}

void RasterizeGroupCommand::revert()
{
    LayerGroup* group = item().item();
    if (!group || m_detached.isEmpty()) return;
    NormalLayer* top = group->toLayer();
    const UnlockedLayer unlocked(top);
    m_topContent.take().writeTo(top);
    top->setOpacity(m_topOpacity);
    top->setVisible(m_topVisible);
    auto content = m_detachedContents.begin();
    for (const QPointer<NormalLayer>& layer : std::exchange(m_detached, {})) {
        const LayerContent kept = (content++)->take();
        if (!layer) continue;
        if (!kept.isEmpty()) kept.writeTo(layer);
        group->group(layer);
    }
    m_look.giveTo(item());
    document()->updateMerge(group->realGroupRect());
    layerManager()->updateChain();
    refresh();
}

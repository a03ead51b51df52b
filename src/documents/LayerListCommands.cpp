#include "documents/LayerListCommands.h"

#include "documents/LayerGroup.h"
#include "documents/OpenDocuments.h"
#include "documents/TEDocument.h"
#include "documents/UnlockedLayer.h"
#include "vector/VectorLayer.h"

ItemsCommand::ItemsCommand(int documentId, int index, const QString& label)
    : LayerCommand(documentId, index, label)
{
    if (!document()) return;
    m_checkedBefore = document()->checked();
    m_selectedBefore = document()->selectedLayer().index();
}

void ItemsCommand::revert()
{
    takeBack();
    if (document()) {
        // Tools go on with the same one of several.
        document()->setChecked({m_selectedBefore});
        document()->setChecked(m_checkedBefore);
    }
    refresh();
}

ManagedLayerCommand::ManagedLayerCommand(int documentId, int index, const QImage& image,
                                         const QString& materialUuid, const QString& label)
    : ItemsCommand(documentId, index, label)
    , m_content(LayerContent(image, image.rect()))
    , m_materialUuid(materialUuid)
{
}

void ManagedLayerCommand::add()
{
    if (!document()) return;
    document()->insertLayer(index(), m_name, m_opacity, m_visible, QImage(), m_materialUuid);
    LayerAdapter layer = item();
    if (!layer.isValid()) return;
    layer.setCompositionMode(m_mode);
    if (!m_content.isEmpty()) m_content.take().writeTo(topLayer());
    if (!m_overlay.isEmpty()) layer.vectorLayer()->deserealize(m_overlay);
    if (!m_visibleOverlay) layer.setVisibleVector(false);
    if (m_locked) layer.setLocked(true);
    refresh();
}

void ManagedLayerCommand::remove()
{
    const LayerAdapter layer = item();
    if (!layer.isValid()) return;
    m_content.keep(LayerContent::of(topLayer()));
    m_materialUuid = layer.materialUuid();
    m_name = layer.name();
    m_opacity = layer.opacity();
    m_visible = layer.isVisible();
    m_locked = layer.isLocked();
    m_mode = layer.compositionMode();
    m_overlay = layer.vectorLayer()->serealize();
    m_visibleOverlay = layer.isVisibleVector();
    document()->removeLayer(index());
    refresh();
}

AddLayerCommand::AddLayerCommand(int documentId, int index, const QImage& image,
                                 const QString& materialUuid)
    : ManagedLayerCommand(documentId, index, image, materialUuid, "New Layer")
{
}

RemoveLayerCommand::RemoveLayerCommand(int documentId, int index)
    : ManagedLayerCommand(documentId, index, QImage(), QString(), "Remove Layer")
{
}

CloneCommand::CloneCommand(int documentId, int source, int copy)
    : ManagedLayerCommand(documentId, copy, QImage(), QString(), "Clone")
    , m_source(source)
{
}

void CloneCommand::perform()
{
    add();
    const LayerAdapter source(m_source, documentId());
    LayerAdapter copy = item();
    if (!source.isValid() || !copy.isValid()) return;
    copy.vectorLayer()->deserealize(source.vectorLayer()->serealize());
    copy.setVisibleVector(source.isVisibleVector());
    copy.setOpacity(source.opacity());
    copy.setCompositionMode(source.compositionMode());
    LayerContent::of(source.item()->toLayer()).writeTo(topLayer());
    copy.setVisible(source.isVisible());
    refresh();
}

SwapLayersCommand::SwapLayersCommand(int documentId, int first, int second)
    : LayerCommand(documentId, first, "Switch layers")
    , m_second(second)
{
}

void SwapLayersCommand::perform()
{
    if (document()) document()->swapLayers(index(), m_second);
    refresh();
}

void SwapLayersCommand::revert()
{
    if (document()) document()->swapLayers(m_second, index());
    refresh();
}

GroupLayers::GroupLayers(int documentId, const QList<int>& indices)
    : ItemsCommand(documentId, indices.value(0), "Group")
    , m_indices(indices)
{
}

void GroupLayers::perform()
{
    if (!document() || m_indices.isEmpty()) return;
    document()->groupLayers(m_indices);
    if (m_look) m_look->giveTo(item());
    refresh();
}

void GroupLayers::takeBack()
{
    if (!document() || m_indices.isEmpty()) return;
    m_look = GroupLook::of(item());
    document()->ungroupLayers(index());
}

UngroupLayers::LayerLook UngroupLayers::LayerLook::of(const NormalLayer* layer)
{
    return {layer->opacity(), layer->isVisible(), layer->isLocked()};
}

void UngroupLayers::LayerLook::giveTo(NormalLayer* layer) const
{
    if (layer->isLocked()) layer->setLocked(false);
    layer->setOpacity(opacity);
    layer->setVisible(visible);
    if (locked) layer->setLocked(true);
}

UngroupLayers::UngroupLayers(int documentId, int index, Purpose purpose)
    : ItemsCommand(documentId, index, "Ungroup")
    , m_purpose(purpose)
{
}

void UngroupLayers::perform()
{
    m_indices.clear();
    m_layers.clear();
    if (!item().isGroup()) return;
    const bool isFree = m_purpose == Purpose::Free;
    m_look = isFree ? GroupLook::takenFrom(item()) : GroupLook::of(item());
    const bool isLocked = item().isLocked();
    const QList<NormalLayer*> layers = item().item()->layers();
    if (isFree)
        for (const NormalLayer* layer : layers) m_layers.append(LayerLook::of(layer));
    m_indices = document()->ungroupLayers(index());
    for (int i = 0; i < m_layers.size(); ++i) {
        const auto& [opacity, isVisible, wasLocked] = m_layers[i];
        LayerLook{opacity * m_look.opacity, isVisible && m_look.visible, wasLocked || isLocked}
            .giveTo(layers[i]);
    }
    refresh();
}

void UngroupLayers::takeBack()
{
    if (!document() || m_indices.isEmpty()) return;
    for (int i = 0; i < m_layers.size(); ++i)
        m_layers[i].giveTo(document()->item(m_indices[i])->toLayer());
    document()->groupLayers(m_indices);
    m_look.giveTo(item());
}

ImportCommand::ImportCommand(int documentId, const QList<imaging::PictureLayer>& layers,
                             const QRect& placement)
    : ItemsCommand(documentId, -1, "Importing")
    , m_corner(placement.topLeft())
{
    for (const auto& [rect, image, traits] : layers)
        m_layers.push_back({rect, StepPixels(image), traits});
}

void ImportCommand::perform()
{
    if (!document()) return;
    m_inserted.clear();
    layerManager()->setImportMode(true);
    for (const auto& [rect, pixels, traits] : m_layers) {
        const QRect place = rect.translated(m_corner);
        LayerContent content(pixels.image(), place);
        if (!LayerContent::isWithinReach(place, document()->rect()))
            content = content.inside(document()->rect());
        if (content.isEmpty()) continue;
        const int top = document()->layersCount();
        document()->insertLayer(top, traits.name, traits.opacity, traits.visible, QImage(),
                                QString());
        document()->layer(top).setCompositionMode(traits.mode);
        document()->layer(top).update(content.pixels(), content.rect());
        m_inserted.append(top);
    }
    layerManager()->setImportMode(false);
    refresh();
    layerManager()->updateChain();
}

void ImportCommand::takeBack()
{
    if (!document()) return;
    while (!m_inserted.isEmpty()) document()->removeLayer(m_inserted.takeLast());
}

ResizeCommand::ResizeCommand(int documentId, const QRect& oldRect, const QRect& newRect)
    : LayerCommand(documentId, -1, "Resize document")
    , m_oldRect(oldRect)
    , m_newRect(newRect)
{
}

QList<NormalLayer*> ResizeCommand::layers() const
{
    QList<NormalLayer*> result;
    for (int i = 0; i < document()->layersCount(); ++i) result += document()->item(i)->layers();
    return result;
}

void ResizeCommand::perform()
{
    if (!document()) return;
    m_contents.clear();
    for (NormalLayer* layer : layers()) m_contents.emplace_back(LayerContent::of(layer));
    layerManager()->resize(m_newRect.size(), documentId());
    const QList<NormalLayer*> all = layers();
    for (int i = 0; i < all.size(); ++i)
        if (!m_contents[i].isEmpty())
            m_contents[i].content().inside(m_newRect).moved(-m_newRect.topLeft()).writeTo(all[i]);
    refresh();
}

void ResizeCommand::revert()
{
    if (!document()) return;
    layerManager()->resize(m_oldRect.size(), documentId());
    const QList<NormalLayer*> all = layers();
    for (qsizetype i = 0; i < qMin(all.size(), qsizetype(m_contents.size())); ++i)
        if (!m_contents[i].isEmpty()) m_contents[i].take().writeTo(all[i]);
    m_contents.clear();
    refresh();
}

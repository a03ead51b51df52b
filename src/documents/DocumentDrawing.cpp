#include "documents/DocumentDrawing.h"

#include "documents/GroupLook.h"
#include "documents/LayerContent.h"
#include "documents/LayerGroup.h"
#include "documents/NormalLayer.h"
#include "documents/OverlayTransform.h"
#include "documents/TEDocument.h"
#include "documents/UndoMacro.h"
#include "vector/VectorLayer.h"

#include <QTransform>

#include <new>

namespace {

/// What layers and items are both stored with.
template <class T>
DrawingLayer stored(const T& layer, const LayerContent& content)
{
    return {.name = layer.name(),
            .visible = layer.isVisible(),
            .opacity = layer.opacity(),
            .type = layer.type(),
            .rect = content.rect(),
            .image = content.pixels(),
            .overlay = layer.vectorLayer()->serealize(),
            .mode = layer.compositionMode(),
            .locked = layer.isLocked(),
            .overlayHidden = !layer.isVisibleVector(),
            .members = {},
            .text = content.text()};
}

DrawingLayer stored(const LayerGroup& item)
{
    DrawingLayer result = stored(item, LayerContent::merged(item));
    if (!item.isGroup() && !item.isTextLayer()) return result;
    for (const NormalLayer* layer : item.layers())
        result.members.append(stored(*layer, LayerContent::of(layer)));
    return result;
}

void insertLayer(TEDocument* document, const DrawingLayer& stored)
{
    const int top = document->layersCount();
    document->insertLayer(top, stored.name, stored.opacity, stored.visible, QImage(), QString());
    const LayerAdapter layer = document->layer(top);
    layer.item()->setCompositionMode(stored.mode);
    const LayerContent content(stored.image, stored.rect, stored.text);
    if (!content.isEmpty()) content.writeTo(layer.item()->toLayer());
    layer.vectorLayer()->deserealize(stored.overlay);
    if (stored.overlayHidden) layer.item()->setVisibleVector(false);
    layer.item()->setLocked(stored.locked);
}

void insertItem(TEDocument* document, const DrawingLayer& stored)
{
    if (stored.members.isEmpty()) {
        insertLayer(document, stored);
        return;
    }
    const int first = document->layersCount();
    for (const DrawingLayer& member : stored.members) insertLayer(document, member);
    if (stored.members.size() == 1) return;
    QList<int> places(stored.members.size());
    std::iota(places.begin(), places.end(), first);
    document->groupLayers(places);
    GroupLook{stored.name, stored.opacity, stored.visible}.giveTo(document->layer(first));
}

/// Makes a drawing that is larger than the document fit into it.
QTransform fitting(const QSize& drawing, const QSize& document)
{
    if (drawing.isEmpty()) return {};
    const double scale = std::min({1.0, double(document.width()) / drawing.width(),
                                   double(document.height()) / drawing.height()});
    return QTransform::fromScale(scale, scale);
}

/// Throws when there is no memory for it.
LayerContent fitted(const DrawingLayer& layer, const QTransform& fit)
{
    const LayerContent whole(layer.image, layer.rect, layer.text);
    const LayerContent result = whole.transformed(fit);
    if (result.pixels().isNull() && !whole.pixels().isNull()) throw std::bad_alloc();
    return result;
}

bool hasLetters(const DrawingLayer& layer)
{
    return layer.text && !layer.text->text().isEmpty();
}

} // namespace

Drawing drawingOf(const TEDocument& document)
{
    Drawing drawing;
    drawing.size = document.size();
    drawing.dpi = document.dpi();
    drawing.id = document.id();
    for (int i = 0; i < document.layersCount(); ++i)
        drawing.layers.append(stored(*document.item(i)));
    return drawing;
}

void insertItems(TEDocument* document, const Drawing& drawing)
{
    for (const DrawingLayer& item : drawing.layers) insertItem(document, item);
}

bool importLayers(TEDocument* document, const Drawing& drawing)
{
    bool losesTexts = false;
    const QTransform fit = fitting(drawing.size, document->size());
    const auto keepsText = [&](const DrawingLayer& stored) {
        return fit.isIdentity() && stored.members.size() == 1;
    };
    QList<LayerContent> contents;
    for (const DrawingLayer& stored : drawing.layers)
        contents.append(fitted(keepsText(stored) ? stored.members.first() : stored, fit));

    UndoStack* undo = UndoStack::instance();
    const UndoMacro macro("Importing");
    for (const DrawingLayer& stored : drawing.layers) {
        const int top = document->layersCount();
        undo->addLayer(document->id(), top, QImage(), QString());
        LayerAdapter layer = document->layer(top);
        // The step that adds the layer knows its mode from then on.
        layer.setCompositionMode(stored.mode);
        undo->changeLayerName(layer, stored.name);
        undo->changeLayerOpacity(layer, stored.opacity);
        losesTexts =
            losesTexts || (!keepsText(stored) &&
                           std::any_of(stored.members.begin(), stored.members.end(), hasLetters));
        const QByteArray overlay =
            stored.overlay.isEmpty() ? QByteArray() : transformedOverlay(stored.overlay, fit);
        undo->replaceContents(layer, {contents.takeFirst()}, {overlay});
        if (!stored.visible) undo->offLayer(layer);
    }
    return losesTexts;
}

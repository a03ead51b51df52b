#include "documents/TEDocument.h"

#include "documents/Composition.h"
#include "documents/LayerContent.h"
#include "documents/LayerGroup.h"
#include "documents/LayerManagerVisualization.h"
#include "documents/MaterialHandler.h"
#include "documents/MaterialLayer.h"
#include "documents/UndoMacro.h"
#include "documents/UndoStep.h"
#include "documents/UnlockedLayer.h"
#include "hv_utils/hvu_file.h"
#include "hv_utils/hvu_image.h"
#include "vector/VectorLayer.h"
#include "widgets/Information.h"

#include <QDebug>
#include <QScopedValueRollback>
#include <QUndoStack>

/// Enlarging adds transparent pixels on the right and below, shrinking cuts there.
static QImage resizedCanvas(const QImage& image, const QSize& size)
{
    return image.copy(QRect(QPoint(0, 0), size));
}

TEDocument::TEDocument(int id, const QSize& size, MaterialHandler* handler, const QImage& mask,
                       QObject* parent)
    : QObject(parent)
    , m_size(size.width() < 0 || size.height() < 0 ? QSize(1, 1) : size)
    , m_mask(mask)
    , m_id(id)
    , m_materialHandler(handler)
    , m_name("Untitled")
    , m_undoStack(new QUndoStack(this))
{
    m_picture.setSize(m_size);
    m_rasterPicture.setSize(m_size);
    m_ownPicture.setSize(m_size);
    m_ground.setSize(m_size);
    connect(m_undoStack, &QUndoStack::cleanChanged, this, &TEDocument::stackIsClean);
    if (handler)
        connect(handler, &MaterialHandler::materialRemoved, this, &TEDocument::removeMaterial);
}

TEDocument::~TEDocument()
{
    m_undoStack->disconnect(this);
    clear();
    m_undoStack->clear();
}

void TEDocument::setSize(const QSize& size)
{
    setChanged(true);
    m_size = size;
    m_picture.setSize(size);
    m_rasterPicture.setSize(size);
    m_ownPicture.setSize(size);
    m_ground.setSize(size);
    m_dirtyRect = rect();
    if (!m_mask.isNull()) m_mask = resizedCanvas(m_mask, size);
    // Locked layers follow too: one of another size could not be edited any more. Layers that an
    // undo step holds outside the document keep the size they had with it.
    for (const LayerGroup* item : std::as_const(m_items)) {
        for (NormalLayer* layer : item->layers()) {
            const UnlockedLayer unlocked(layer);
            layer->resize(size);
        }
    }
    qDebug() << "Document::size" << size;
    emit sizeChanged(size);
}

void TEDocument::setDpi(int dpi)
{
    m_dpi = dpi;
    emit dpiChanged(dpi);
}

QString TEDocument::name() const
{
    return isChanged() ? m_name + "*" : m_name;
}

void TEDocument::setChanged(bool changedNow)
{
    const bool before = std::exchange(m_changed, changedNow);
    m_changedForGood = changedNow && (m_changedForGood || !UndoStep::isRunning());
    if (!changedNow) m_undoStack->setClean();
    if (changedNow && !before) emit changed();
}

void TEDocument::stackIsClean(bool isClean)
{
    if (!isClean || !m_changed) return;
    // An emptied stack takes nothing back any more.
    if (m_undoStack->count() == 0) m_changedForGood = true;
    if (m_changedForGood) return;
    m_changed = false;
    emit changed();
}

void TEDocument::setEditPending(bool isPending)
{
    if (isPending == m_editPending) return;
    m_editPending = isPending;
    if (!m_changed) emit changed();
}

bool TEDocument::isPlainPicture() const
{
    if (m_items.size() != 1) return false;
    const LayerGroup* item = m_items.first();
    return item->isVisible() && item->type() == 0 && !item->isGroup() && !item->isTextLayer() &&
           !item->hasVector();
}

/// Pixels that are quite clear don't count.
static qint64 countPixelsOutside(const QRect& rect, const NormalLayer* layer)
{
    const QImage& pixels = layer->realLayerData();
    const QRect inside = rect.translated(-layer->realLayerRect().topLeft());
    qint64 count = 0;
    for (const QRect& part : QRegion(pixels.rect()) - inside) {
        for (int y = part.top(); y <= part.bottom(); ++y) {
            const auto* row = reinterpret_cast<const QRgb*>(pixels.constScanLine(y)) + part.left();
            count += std::count_if(row, row + part.width(),
                                   [](QRgb pixel) { return qAlpha(pixel) > 0; });
        }
    }
    return count;
}

bool TEDocument::isCutByCanvas() const
{
    qint64 beyond = 0;
    for (const LayerGroup* item : m_items)
        for (const NormalLayer* layer : item->layers()) beyond += countPixelsOutside(rect(), layer);
    constexpr int SHARE = 4;
    return SHARE * beyond > qint64(m_size.width()) * m_size.height();
}

void TEDocument::setMask(const QImage& mask)
{
    qDebug() << "setDocumentMask";
    setChanged(true);
    m_mask = mask;
    for (LayerGroup* item : std::as_const(m_items)) item->setMask(mask);
    m_dirtyRect = rect();
    pictureChanged(rect());
}

// Items, and which are checked

QList<LayerAdapter> TEDocument::layers() const
{
    QList<LayerAdapter> all;
    for (int i = 0; i < layersCount(); ++i) all.append(layer(i));
    return all;
}

LayerGroup* TEDocument::selectedItem() const
{
    return m_fixedItem ? m_fixedItem : m_checkedItems.value(0);
}

LayerAdapter TEDocument::selectedLayer() const
{
    return layer(int(m_items.indexOf(selectedItem())));
}

QList<int> TEDocument::checked() const
{
    QList<int> places;
    for (int i = 0; i < layersCount(); ++i)
        if (isChecked(i)) places.append(i);
    return places;
}

void TEDocument::setChecked(const QList<int>& places)
{
    QList<LayerGroup*> items;
    for (int place : places)
        if (LayerGroup* item = m_items.value(place)) items.append(item);
    if (items.isEmpty()) return;
    if (!items.contains(selectedItem()) && !m_fixedItem && !UndoStep::isRunning()) {
        // What lands may bring or take layers: the places then mean others.
        UndoStack::instance()->landEdits();
        items.removeIf([this](LayerGroup* item) { return !m_items.contains(item); });
    }
    if (!items.isEmpty()) setCheckedItems(items);
}

void TEDocument::setCheckedItems(const QList<LayerGroup*>& items)
{
    // Checking others cannot redirect the stroke in progress.
    if (m_fixedItem && !items.contains(m_fixedItem)) return;
    const LayerGroup* before = selectedItem();
    const bool staysSelected = items.contains(before);
    if (before && !staysSelected) emit layerSelected(false);
    m_checkedItems.removeIf([&](LayerGroup* item) { return !items.contains(item); });
    for (LayerGroup* item : items)
        if (!m_checkedItems.contains(item)) m_checkedItems.append(item);
    if (!m_checkedItems.isEmpty() && !staysSelected) emit layerSelected(true);
    emit checkedChanged();
}

int TEDocument::layerPos(QObject* layer) const
{
    // Mostly it has just come, on top of perhaps thousands.
    const auto found = std::find_if(m_items.rbegin(), m_items.rend(),
                                    [&](LayerGroup* item) { return item->toLayer() == layer; });
    return int(m_items.rend() - found) - 1;
}

void TEDocument::lockLayer()
{
    if (m_checkedItems.isEmpty()) return;
    m_fixedItem = m_checkedItems.first();
    m_ground.keep();
}

void TEDocument::unlockLayer()
{
    m_fixedItem = nullptr;
    m_ground.drop();
}

QList<QImage> TEDocument::images() const
{
    QList<QImage> all;
    for (const LayerGroup* item : m_items) all.append(item->toImage());
    return all;
}

QList<MaterialMask> TEDocument::materialMasks() const
{
    QList<MaterialMask> masks;
    for (const LayerGroup* item : m_items)
        if (const auto* layer = qobject_cast<MaterialLayer*>(item->toLayer()))
            masks.append(layer->materialMask());
    return masks;
}

// Items come, go and move

void TEDocument::connectLayer(NormalLayer* layer)
{
    connect(layer, &NormalLayer::lockChange, this, &TEDocument::lockChanged);
    if (const auto* material = qobject_cast<MaterialLayer*>(layer))
        connect(material, &MaterialLayer::materialChanged, this,
                [this, layer] { emit layerMaterialChanged(layerPos(layer)); });
}

/// An item relays what its layers report, so each change arrives once.
void TEDocument::connectItem(LayerGroup* item)
{
    connect(item, qOverload<>(&LayerGroup::updated), this, [this, item] {
        setChanged(true);
        emit updateLayer(int(m_items.indexOf(item)));
    });
    connect(item, qOverload<QImage, QRect>(&LayerGroup::updated), this,
            [this](const QImage&, const QRect& rect) { pictureChanged(rect); });
    connect(item, &LayerGroup::visibilityChanged, this, &TEDocument::layerVisibilityChanged);
    connect(item, &LayerGroup::vectorUpdate, this,
            [this, item] { emit vectorUpdate(int(m_items.indexOf(item))); });
}

void TEDocument::insertLayer(int index, const QString& name, double opacity, bool visible,
                             const QImage& image, const QString& materialUuid)
{
    const QScopedValueRollback motion(m_itemsInMotion, true);
    setChanged(true);
    if (index < 0 || index > layersCount()) index = layersCount();
    MaterialLayer* material = nullptr;
    NormalLayer* layer = nullptr;
    if (!materialUuid.isEmpty()) {
        layer = material = image.isNull() ? new MaterialLayer(m_size, name, nullptr)
                                          : new MaterialLayer(image, name, nullptr);
    } else {
        layer = image.isNull() ? new NormalLayer(m_size, name, nullptr)
                               : new NormalLayer(image, name, nullptr);
    }
    if (layer->size() != m_size) {
        qDebug() << "Document"
                 << "Try adding list of Layers. Layer size & document size are differnt!"
                 << "Layer size = " << layer->size() << "Document size = " << m_size;
        delete layer;
        emit addedLayer();
        return;
    }

    layer->setParent(this);
    layer->setOpacity(opacity);
    layer->setVisible(visible);
    connectLayer(layer);
    // Before the places move.
    setCheckedItems({});
    auto* item = new LayerGroup(layer, this);
    m_items.insert(index, item);
    setCheckedItems({item});
    connectItem(item);
    if (material && m_materialHandler)
        material->setMaterial(m_materialHandler->material(materialUuid));
    if (!m_mask.isNull()) layer->setMask(m_mask);
    if (m_background != 0) layColourBeneath(layer);
    pictureChanged(item->realGroupRect());
    emit addedLayer();
}

void TEDocument::layColourBeneath(NormalLayer* layer)
{
    QImage image(m_size, QImage::Format_ARGB32_Premultiplied);
    image.fill(m_background == 2 ? Qt::black : Qt::white);
    if (layer->holdsPixels()) {
        QPainter painter(&image);
        painter.drawImage(layer->realLayerRect().topLeft(), layer->realLayerData());
    }
    m_background = 0;
    layer->update(image, rect());
}

void TEDocument::addNormalLayer()
{
    insertLayer(-1, "New Layer", 1.0, true, QImage(), QString());
}

void TEDocument::removeLayer(int index)
{
    setChanged(true);
    LayerGroup* const item = m_items.value(index);
    if (!item) return;
    const QScopedValueRollback motion(m_itemsInMotion, true);
    if (item == m_fixedItem) m_fixedItem = nullptr;
    QList<LayerGroup*> others = m_checkedItems;
    if (others.removeOne(item)) setCheckedItems(others);
    m_items.removeOne(item);
    item->disconnect(this);
    if (item == m_ownPictureItem) m_ownPictureItem = nullptr;
    emit removedLayer();
    if (m_checkedItems.isEmpty() && !m_items.isEmpty()) setCheckedItems({m_items.last()});

    for (const QRect& rect : item->updatedRects() + QList<QRect>{item->realGroupRect()}) {
        m_dirtyRect |= rect;
        pictureChanged(rect);
    }
    for (NormalLayer* layer : item->layers()) {
        const bool held = std::any_of(m_items.begin(), m_items.end(), [&](LayerGroup* other) {
            return other->layers().contains(layer);
        });
        if (held) continue;
        layer->disconnect(this);
        layer->deleteLater();
    }
    item->deleteLater();
}

void TEDocument::clear()
{
    setChanged(true);
    while (!m_items.isEmpty()) removeLayer(0);
}

void TEDocument::removeMaterial(const QString& uuid)
{
    for (int i = layersCount() - 1; i >= 0; --i) {
        const auto* layer = qobject_cast<MaterialLayer*>(m_items[i]->toLayer());
        if (layer && layer->materialUuid() == uuid) removeLayer(i);
    }
}

void TEDocument::cloneLayer(int index, int dest)
{
    if (index < 0 || index >= layersCount()) return;
    if (m_items[index]->isGroup()) {
        showInformation("Clone action for grouped layers is not applicable.");
        return;
    }
    UndoStack::instance()->cloneLayer(m_id, index, dest == -1 ? index + 1 : dest);
}

void TEDocument::swapLayers(int first, int second)
{
    if (!m_items.value(first) || !m_items.value(second)) return;
    setChanged(true);
    m_items.move(second, first);
    const QRect moved = m_items[first]->realGroupRect();
    m_dirtyRect |= moved;
    pictureChanged(moved);
    emit updateLayer(first);
}

void TEDocument::groupLayers(const QList<int>& indices)
{
    QList<LayerGroup*> items;
    for (int index : indices)
        if (LayerGroup* item = m_items.value(index)) items.append(item);
    if (items.size() < 2) return;
    LayerGroup* const target = items.takeLast();
    for (const LayerGroup* item : std::as_const(items))
        for (NormalLayer* layer : item->layers()) target->group(layer);
    for (auto item = items.rbegin(); item != items.rend(); ++item)
        removeLayer(int(m_items.indexOf(*item)));
}

QList<int> TEDocument::ungroupLayers(int index)
{
    setChanged(true);
    LayerGroup* const group = m_items.value(index);
    if (!group) return {};
    QList<int> places{index};
    const QRect area = group->realGroupRect();
    for (NormalLayer* layer : group->ungroup()) {
        auto* item = new LayerGroup(layer, this);
        m_items.insert(index, item);
        connectItem(item);
        places.append(++index);
        emit addedLayer();
    }
    m_dirtyRect |= area;
    pictureChanged(area);
    return places;
}

void TEDocument::mergeLayers(const QList<int>& indices)
{
    UndoStack* const undo = UndoStack::instance();
    undo->landEdits();
    QList<int> unlocked;
    QRect area;
    for (int index : indices) {
        if (!m_items.value(index) || m_items[index]->isLocked()) continue;
        unlocked.append(index);
        area |= m_items[index]->realGroupRect();
    }
    const auto raster = std::find_if(unlocked.begin(), unlocked.end(),
                                     [this](int index) { return m_items[index]->type() == 0; });
    if (raster == unlocked.end()) return;
    if (!LayerContent::isWithinReach(area, rect()))
        return showInformation(tr("These layers lie too far apart to become one. Move them closer "
                                  "to the picture first."));
    const int kept = *raster;

    Composition merged;
    for (int index : std::as_const(unlocked))
        if (m_items[index]->type() == 0) merged.add(m_items[index]);
    const bool anyVisible = !merged.isEmpty();
    merged.setMask(m_mask);
    const QImage pixels = merged.toImage(area);

    const UndoMacro macro("Merge");
    std::sort(unlocked.begin(), unlocked.end(), std::greater());
    int target = kept;
    for (int index : std::as_const(unlocked)) {
        if (index == kept) continue;
        undo->removeLayer(layer(index));
        if (index < kept) --target;
    }
    undo->drawLayerVector(layer(target), emptyOverlay(), QRectF(rect()));
    undo->rasterizeLayer(m_id, target);
    // The merged pixels already have the items' opacities.
    if (layer(target).opacity() != 1.0) undo->changeLayerOpacity(layer(target), 1.0);
    if (!layer(target).isVisible() && anyVisible) undo->onLayer(layer(target));
    if (area.isValid()) undo->drawLayer(layer(target), pixels, area);
}

void TEDocument::setCompositionModeToLayer(int mode)
{
    if (LayerGroup* item = selectedItem()) {
        item->setCompositionMode(QPainter::CompositionMode(mode));
        pictureChanged(item->rect());
    }
    emit layerCompositionModeChanged();
}

// What tools commit

QString TEDocument::refusal() const
{
    const LayerGroup* item = selectedItem();
    // A locked group that shows can't be moved either, whichever of its layers are hidden.
    if (item && item->isVisible() && item->isLocked())
        return tr("The layer is locked, to unlock use the unlock button.");
    if (!item || !item->showsTopLayer()) return tr("You are trying to draw on invisible layer.");
    if (item->isTextLayer())
        return tr("You are trying to draw on text layer. You can only edit text here.");
    return {};
}

void TEDocument::update(const QImage& image, const QRect& rect)
{
    if (m_checkedItems.isEmpty() || image.isNull() || !rect.isValid()) return;
    const QString reason = refusal();
    if (!reason.isEmpty()) return showInformation(reason);
    if (!selectedItem()->toLayer()->ownPixels()) return showInformation(HVUtils::outOfMemory());
    UndoStack::instance()->drawLayer(selectedLayer(), image, rect);
}

void TEDocument::updateVector(const QByteArray& bytes, const QRectF& rect)
{
    if (m_checkedItems.isEmpty() || bytes.isNull() || rect.isEmpty()) return;
    QString reason = refusal();
    if (selectedItem()->showsTopLayer() && !selectedItem()->isVisibleVector())
        reason = tr("The vector drawing is hidden on current layer. "
                    "Please show vector and try again.");
    if (!reason.isEmpty()) return showInformation(reason);
    UndoStack::instance()->drawLayerVector(selectedLayer(), bytes, rect);
}

QImage TEDocument::input()
{
    const LayerGroup* item = m_checkedItems.value(0);
    return item ? itemImage(item) : QImage();
}

QImage TEDocument::input(const QRect& rect) const
{
    const LayerGroup* item = m_checkedItems.value(0);
    return item ? item->toLayer()->dataForRect(rect) : QImage();
}

QByteArray TEDocument::vectorInput()
{
    const LayerGroup* item = m_checkedItems.value(0);
    return item && item->isVisibleVector() ? item->vectorLayer()->serealize() : emptyOverlay();
}

// The picture

QList<QRect> TEDocument::currentRects()
{
    if (m_suppressUpdates || m_itemsInMotion) return {};
    QRegion changed = m_dirtyRect;
    for (const LayerGroup* item : std::as_const(m_items))
        for (const QRect& rect : item->updatedRects()) changed += rect;
    changed &= rect();
    static constexpr int WORTH_TELLING_APART = 16;
    if (changed.rectCount() > WORTH_TELLING_APART) return {changed.boundingRect()};
    return {changed.begin(), changed.end()};
}

QList<QRect> TEDocument::vectorRects()
{
    const LayerGroup* item = m_checkedItems.value(0);
    // Without a layer it is the empty overlay that replaces another document's.
    return item ? item->updatedVectorRects() : QList<QRect>{rect()};
}

void TEDocument::cleanRects()
{
    for (LayerGroup* item : std::as_const(m_items)) item->cleanRects();
    m_dirtyRect = QRect();
}

void TEDocument::pictureChanged(const QRect& rect)
{
    m_picture.invalidate(rect);
    m_rasterPicture.invalidate(rect);
    m_ownPicture.invalidate(rect);
    m_ground.invalidate(rect);
    if (!m_suppressUpdates && hasMaterials()) updateMaterialMasks(rect);
}

void TEDocument::updateMerge(const QRect& rect)
{
    pictureChanged(rect);
}

bool TEDocument::hasMaterials() const
{
    return std::any_of(m_items.begin(), m_items.end(),
                       [](LayerGroup* item) { return item->type() != 0; });
}

void TEDocument::updateMaterialMasks(const QRect& rect)
{
    if (!rect.isValid()) return;
    QImage above = HVUtils::transparentImage(rect.size());
    for (auto item = m_items.rbegin(); item != m_items.rend(); ++item) {
        if (auto* layer = qobject_cast<MaterialLayer*>((*item)->toLayer()))
            layer->updateMaterialMask(above, rect);
        QPainter(&above).drawImage(0, 0, (*item)->dataForRect(rect));
    }
}

Composition TEDocument::composition(bool withMaterials) const
{
    Composition picture;
    if (withMaterials && !m_mask.isNull()) picture.add(m_mask, QPoint(0, 0));
    for (const LayerGroup* item : m_items)
        if (withMaterials || item->type() == 0) picture.add(item);
    picture.setMask(m_mask);
    return picture;
}

Composition TEDocument::compositionBelow(const LayerGroup* item) const
{
    Composition picture;
    if (!m_mask.isNull()) picture.add(m_mask, QPoint(0, 0));
    for (const LayerGroup* each : m_items) {
        if (each == item) break;
        picture.add(each);
    }
    return picture;
}

QImage TEDocument::merge(const QRect& rect, bool withMaterials)
{
    const bool same = withMaterials || (m_mask.isNull() && !hasMaterials());
    LazyPicture& picture = same ? m_picture : m_rasterPicture;
    return picture.read(rect, [&](QImage* target, const QRect& area, const QPoint& origin) {
        composition(withMaterials).draw(target, area, origin);
    });
}

QImage TEDocument::mergeWith(const LayerGroup* item, const QImage& pixels, const QRect& rect,
                             bool isWholeItem)
{
    const qsizetype place = m_items.indexOf(item);
    if (place < 0) return merge(rect, true);
    Composition picture = compositionBelow(item);
    // A single layer is as quick to draw as the ground.
    if (item == m_fixedItem && place > 1) {
        const QImage ground =
            m_ground.read(rect, [&](QImage* target, const QRect& area, const QPoint& origin) {
                picture.draw(target, area, origin);
            });
        picture = Composition();
        picture.add(ground, rect.topLeft());
    }
    const auto* material = qobject_cast<MaterialLayer*>(item->toLayer());
    const QImage shown = material ? material->covered(pixels, rect) : pixels;
    if (isWholeItem) {
        picture.add(shown, rect.topLeft(), item->opacity(), item->compositionMode());
    } else {
        picture.add(item, shown, rect.topLeft());
    }
    for (qsizetype i = place + 1; i < m_items.size(); ++i) picture.add(m_items[i]);
    picture.setMask(m_mask);
    return picture.toImage(rect);
}

QImage TEDocument::neighbours(const LayerGroup* item, Side side, const QSize& size) const
{
    Composition picture;
    switch (side) {
    case Side::Below:
        picture = compositionBelow(item);
        break;
    case Side::InGroup:
        if (item->isGroup()) picture.addLayersUnderTop(item);
        break;
    case Side::Above:
        for (qsizetype i = m_items.indexOf(item) + 1; i < m_items.size(); ++i)
            picture.add(m_items[i]);
        break;
    }
    if (picture.isEmpty()) return {};
    // Smoothly, as the canvas shows them.
    return picture.toImage(rect()).scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QImage TEDocument::itemImage(const LayerGroup* item)
{
    const NormalLayer* top = item->toLayer();
    if (top->realLayerRect() == rect()) return top->realLayerData();
    if (item != m_ownPictureItem) m_ownPicture.drop();
    m_ownPictureItem = item;
    return m_ownPicture.read(rect(), [&](QImage* target, const QRect& area, const QPoint& origin) {
        Composition alone;
        if (top->holdsPixels()) alone.add(top->realLayerData(), top->realLayerRect().topLeft());
        alone.draw(target, area, origin);
    });
}

void TEDocument::setupVisualisation(LayerManagerVisualization* stage)
{
    if (!m_suppressUpdates) stage->setSelected(this, m_checkedItems.value(0));
}

#include "documents/LayerAdapter.h"

#include "documents/LayerGroup.h"
#include "documents/MaterialLayer.h"
#include "documents/OpenDocuments.h"
#include "documents/TEDocument.h"
#include "documents/UndoSettings.h"

LayerGroup* LayerAdapter::item() const
{
    const TEDocument* document = UndoSettings::document(m_documentId);
    return document ? document->item(m_index) : nullptr;
}

bool LayerAdapter::isValid() const
{
    return item() != nullptr;
}

/// What `get` gives for the item, or `neutral` without one.
template <class Result, class Get>
static Result valueOf(const LayerGroup* item, Get get, Result neutral)
{
    return item ? Result((item->*get)()) : neutral;
}

static const MaterialLayer* materialLayer(const LayerGroup* item)
{
    return item ? qobject_cast<const MaterialLayer*>(item->toLayer()) : nullptr;
}

Text LayerAdapter::text() const
{
    return valueOf(item(), &LayerGroup::text, Text());
}
bool LayerAdapter::isTextLayer() const
{
    return valueOf(item(), &LayerGroup::isTextLayer, false);
}
bool LayerAdapter::hasRasterData() const
{
    return valueOf(item(), &LayerGroup::hasRasterData, false);
}
bool LayerAdapter::isVisible() const
{
    return valueOf(item(), &LayerGroup::isVisible, false);
}
bool LayerAdapter::isNull() const
{
    return valueOf(item(), &LayerGroup::isNull, true);
}
bool LayerAdapter::isChecked() const
{
    const TEDocument* document = UndoSettings::document(m_documentId);
    return document && document->isChecked(m_index);
}
bool LayerAdapter::isLocked() const
{
    return valueOf(item(), &LayerGroup::isLocked, false);
}
bool LayerAdapter::isGroup() const
{
    return valueOf(item(), &LayerGroup::isGroup, false);
}
bool LayerAdapter::hasVector() const
{
    return valueOf(item(), &LayerGroup::hasVector, false);
}
bool LayerAdapter::isVisibleVector() const
{
    return valueOf(item(), &LayerGroup::isVisibleVector, false);
}
QString LayerAdapter::name() const
{
    return valueOf(item(), &LayerGroup::name, QString());
}
double LayerAdapter::opacity() const
{
    return valueOf(item(), &LayerGroup::opacity, 0.0);
}
QPainter::CompositionMode LayerAdapter::compositionMode() const
{
    return valueOf(item(), &LayerGroup::compositionMode, QPainter::CompositionMode_SourceOver);
}
int LayerAdapter::type() const
{
    return valueOf(item(), &LayerGroup::type, 0);
}
int LayerAdapter::groupItemsCount() const
{
    return valueOf(item(), &LayerGroup::groupItemsCount, -1);
}
QSize LayerAdapter::size() const
{
    return valueOf(item(), &LayerGroup::size, QSize(-1, -1));
}
QRect LayerAdapter::rect() const
{
    return valueOf(item(), &LayerGroup::rect, QRect());
}
QRect LayerAdapter::realRect() const
{
    return valueOf(item(), &LayerGroup::realGroupRect, QRect());
}
QImage LayerAdapter::realData() const
{
    return valueOf(item(), &LayerGroup::realGroupImage, QImage());
}
QImage LayerAdapter::toImage() const
{
    return valueOf(item(), &LayerGroup::toImage, QImage());
}
QImage LayerAdapter::preview() const
{
    return valueOf(item(), &LayerGroup::preview, QImage());
}
QImage LayerAdapter::mask() const
{
    return valueOf(item(), &LayerGroup::mask, QImage());
}
QImage LayerAdapter::dataForRect(const QRect& rect) const
{
    const LayerGroup* group = item();
    return group ? group->dataForRect(rect) : QImage();
}
QList<QRect> LayerAdapter::updatedRects() const
{
    return valueOf(item(), &LayerGroup::updatedRects, QList<QRect>());
}
VectorLayer* LayerAdapter::vectorLayer() const
{
    return valueOf(item(), &LayerGroup::vectorLayer, static_cast<VectorLayer*>(nullptr));
}
MaterialMask LayerAdapter::materialMask() const
{
    const MaterialLayer* layer = materialLayer(item());
    return layer ? layer->materialMask() : MaterialMask(QImage(), QString());
}
QString LayerAdapter::materialUuid() const
{
    const MaterialLayer* layer = materialLayer(item());
    return layer ? layer->materialUuid() : QString();
}

void LayerAdapter::setText(const Text& text)
{
    if (LayerGroup* group = item()) group->setText(text);
}
void LayerAdapter::setVisible(bool visible)
{
    if (LayerGroup* group = item()) group->setVisible(visible);
}
void LayerAdapter::setOpacity(double opacity)
{
    if (LayerGroup* group = item()) group->setOpacity(opacity);
}
void LayerAdapter::setName(const QString& name)
{
    if (LayerGroup* group = item()) group->setName(name);
}
void LayerAdapter::setLocked(bool locked)
{
    if (LayerGroup* group = item()) group->setLocked(locked);
}
void LayerAdapter::setCompositionMode(QPainter::CompositionMode mode)
{
    if (LayerGroup* group = item()) group->setCompositionMode(mode);
}
void LayerAdapter::setVisibleVector(bool visible)
{
    if (LayerGroup* group = item()) {
        group->setVisibleVector(visible);
        UndoSettings::layerManager()->updateChain();
    }
}
void LayerAdapter::setMaterial(const Material& material)
{
    const LayerGroup* group = item();
    auto* layer = group ? qobject_cast<MaterialLayer*>(group->toLayer()) : nullptr;
    if (layer) layer->setMaterial(material);
}
void LayerAdapter::rasterize()
{
    if (LayerGroup* group = item()) group->rasterize();
}
void LayerAdapter::clear()
{
    if (LayerGroup* group = item()) group->clear();
}
void LayerAdapter::update(const QImage& image, const QRect& rect)
{
    if (LayerGroup* group = item()) group->update(image, rect);
}
void LayerAdapter::shrinkToRect(const QRect& rect)
{
    if (LayerGroup* group = item()) group->toLayer()->shrinkToRect(rect);
}

#include "documents/LayerGroup.h"

#include "documents/Composition.h"
#include "documents/UnlockedLayer.h"
#include "hv_utils/hvu_image.h"

LayerGroup::LayerGroup(NormalLayer* layer, QObject* parent)
    : QObject(parent)
    , m_name("Group")
{
    group(layer);
}

bool LayerGroup::isVisible() const
{
    return isGroup() ? m_visible : toLayer()->isVisible();
}

bool LayerGroup::showsTopLayer() const
{
    return isVisible() && toLayer()->isVisible();
}

void LayerGroup::group(NormalLayer* layer)
{
    m_layers.insert(std::max<qsizetype>(0, m_layers.size() - 1), layer);
    connect(layer, &NormalLayer::pathCleaned, this, &LayerGroup::pathCleaned);
    connect(layer, &NormalLayer::nameChanged, this, &LayerGroup::nameChanged);
    connect(layer, &NormalLayer::opacityChanged, this, &LayerGroup::opacityChanged);
    connect(layer, &NormalLayer::visibilityChanged, this, &LayerGroup::visibilityChanged);
    connect(layer, qOverload<QImage, QRect>(&NormalLayer::updated), this,
            qOverload<QImage, QRect>(&LayerGroup::updated));
    connect(layer, qOverload<>(&NormalLayer::updated), this, qOverload<>(&LayerGroup::updated));
    connect(layer, &NormalLayer::maskChanged, this, &LayerGroup::maskChanged);
    connect(layer, &NormalLayer::cleared, this, &LayerGroup::cleared);
    connect(layer, &NormalLayer::sizeChanged, this, &LayerGroup::sizeChanged);
    connect(layer, &NormalLayer::vectorUpdate, this, &LayerGroup::vectorUpdate);
    connect(layer, &NormalLayer::lockChange, this, &LayerGroup::lockChanged);
    notifyChange();
}

QList<NormalLayer*> LayerGroup::ungroup()
{
    const QRect before = realGroupRect();
    QList<NormalLayer*> others = m_layers;
    m_layers = {others.takeLast()};
    for (NormalLayer* layer : std::as_const(others)) layer->disconnect(this);
    m_groupRect = before;
    emit updated(QImage(), before);
    emit updated();
    return others;
}

void LayerGroup::notifyChange()
{
    m_groupRect = realGroupRect();
    emit updated(QImage(), m_groupRect);
    emit updated();
}

QString LayerGroup::name() const
{
    return isGroup() ? m_name : toLayer()->name();
}

void LayerGroup::setName(const QString& name)
{
    if (!isGroup()) {
        toLayer()->setName(name);
        return;
    }
    if (name == m_name) return;
    m_name = name;
    emit nameChanged(name);
    emit updated();
}

double LayerGroup::opacity() const
{
    return isGroup() ? m_opacity : toLayer()->opacity();
}

void LayerGroup::setOpacity(double opacity)
{
    if (!isGroup()) {
        toLayer()->setOpacity(opacity);
        return;
    }
    if (isLocked() || opacity == m_opacity || !(opacity >= 0.0 && opacity <= 1.0)) return;
    m_opacity = opacity;
    notifyChange();
    emit opacityChanged(NormalLayer::toPercent(opacity));
}

void LayerGroup::setVisible(bool visible)
{
    if (!isGroup()) {
        // A locked item can still be hidden.
        const UnlockedLayer unlocked(toLayer());
        toLayer()->setVisible(visible);
        return;
    }
    if (visible == m_visible) return;
    m_visible = visible;
    notifyChange();
    emit visibilityChanged(visible);
}

void LayerGroup::cleanRects()
{
    for (NormalLayer* layer : std::as_const(m_layers)) layer->cleanRects();
    m_groupRect = QRect();
}

QList<QRect> LayerGroup::updatedRects() const
{
    QList<QRect> rects;
    for (const NormalLayer* layer : m_layers) rects += layer->updatedRects();
    if (m_groupRect.isValid()) rects.append(m_groupRect);
    return rects;
}

QRect LayerGroup::realGroupRect() const
{
    QRect all;
    for (const NormalLayer* layer : m_layers) all |= layer->realLayerRect();
    return all;
}

QImage LayerGroup::realGroupImage() const
{
    const bool drawn = std::any_of(m_layers.begin(), m_layers.end(),
                                   [](NormalLayer* layer) { return layer->holdsPixels(); });
    if (!drawn) return {};
    if (!isGroup() && toLayer()->isVisible()) return toLayer()->realLayerData();
    Composition layers;
    layers.addLayers(this);
    return layers.toImage(realGroupRect());
}

QImage LayerGroup::dataForRect(const QRect& rect) const
{
    if (!isGroup()) return toLayer()->dataForRect(rect);
    Composition layers;
    layers.addLayers(this);
    return layers.toImage(rect);
}

QImage LayerGroup::toImage() const
{
    return toLayer()->toImage();
}

QImage LayerGroup::preview() const
{
    if (!isGroup()) return toLayer()->preview();
    const QImage top = toLayer()->preview();
    QImage all = HVUtils::transparentImage(top.size());
    all.setDevicePixelRatio(top.devicePixelRatio());
    QPainter painter(&all);
    for (const NormalLayer* layer : m_layers) painter.drawImage(0, 0, layer->preview());
    return all;
}

// The top layer speaks for the group.

int LayerGroup::type() const
{
    return toLayer()->type();
}
Text LayerGroup::text() const
{
    return toLayer()->text();
}
void LayerGroup::setText(const Text& text)
{
    toLayer()->setText(text);
}
bool LayerGroup::isTextLayer() const
{
    return toLayer()->isTextLayer();
}
bool LayerGroup::hasRasterData() const
{
    return toLayer()->hasRasterData();
}
void LayerGroup::rasterize()
{
    toLayer()->rasterize();
}
bool LayerGroup::isLocked() const
{
    return toLayer()->isLocked();
}
void LayerGroup::setLocked(bool locked)
{
    if (locked == isLocked()) return;
    toLayer()->setLocked(locked);
    emit updated();
}
QPainter::CompositionMode LayerGroup::compositionMode() const
{
    return toLayer()->compositionMode();
}
void LayerGroup::setCompositionMode(QPainter::CompositionMode mode)
{
    toLayer()->setCompositionMode(mode);
}
bool LayerGroup::hasVector() const
{
    return toLayer()->hasVector();
}
VectorLayer* LayerGroup::vectorLayer() const
{
    return toLayer()->vectorLayer();
}
bool LayerGroup::isVisibleVector() const
{
    return toLayer()->isVisibleVector();
}
void LayerGroup::setVisibleVector(bool visible)
{
    if (visible == isVisibleVector()) return;
    toLayer()->setVisibleVector(visible);
    emit updated();
}
QList<QRect> LayerGroup::updatedVectorRects() const
{
    return toLayer()->updatedVectorRects();
}
QImage LayerGroup::mask() const
{
    return toLayer()->mask();
}
void LayerGroup::setMask(const QImage& mask)
{
    toLayer()->setMask(mask);
}
bool LayerGroup::isNull() const
{
    return toLayer()->isNull();
}
QRect LayerGroup::rect() const
{
    return toLayer()->rect();
}
QSize LayerGroup::size() const
{
    return toLayer()->size();
}
void LayerGroup::resize(const QSize& size)
{
    toLayer()->resize(size);
}
void LayerGroup::update(const QImage& image, const QRect& rect)
{
    toLayer()->update(image, rect);
}
void LayerGroup::clear()
{
    toLayer()->clear();
}

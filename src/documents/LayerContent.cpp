#include "documents/LayerContent.h"

#include "documents/LayerGroup.h"
#include "documents/UnlockedLayer.h"

LayerContent::LayerContent(const QImage& pixels, const QRect& rect)
    : m_pixels(pixels)
    , m_rect(rect)
{
}

LayerContent LayerContent::of(NormalLayer* layer)
{
    if (!layer->isTextLayer()) return {layer->realLayerData(), layer->realLayerRect()};

    // The pixels under a text show only while the text is away.
    const UnlockedLayer unlocked(layer);
    const Text text = layer->text();
    layer->setText(Text());
    LayerContent content(layer->realLayerData(), layer->realLayerRect());
    layer->setText(text);
    content.m_text = text;
    content.m_textLayer = true;
    return content;
}

LayerContent LayerContent::merged(const LayerGroup& item)
{
    NormalLayer* top = item.toLayer();
    if (!item.isGroup()) return {top->realLayerData(), top->realLayerRect()};

    const QRect rect = item.realGroupRect();
    if (!rect.isValid()) return {};
    QImage image(rect.size(), QImage::Format_ARGB32_Premultiplied);
    image.fill(0);
    QPainter painter(&image);
    for (NormalLayer* layer : item.layers()) {
        if ((!layer->isVisible() && layer != top) || layer->realLayerData().isNull()) continue;
        painter.setOpacity(layer->opacity());
        painter.drawImage(layer->realLayerRect().topLeft() - rect.topLeft(),
                          layer->realLayerData());
    }
    return {image, rect};
}

LayerContent LayerContent::cut(const QRect& rect) const
{
    LayerContent result = *this;
    const QRect inside = m_rect & rect;
    result.m_pixels =
        inside.isValid() ? m_pixels.copy(inside.translated(-m_rect.topLeft())) : QImage();
    result.m_rect = inside.isValid() ? inside.translated(-rect.topLeft()) : QRect();
    result.m_text.setPosition(m_text.rect().topLeft() - rect.topLeft());
    return result;
}

void LayerContent::writeTo(NormalLayer* layer) const
{
    const UnlockedLayer unlocked(layer);
    if (layer->isTextLayer()) {
        layer->setText(Text());
        layer->rasterize();
    }
    layer->shrinkToRect(QRect());
    if (!m_pixels.isNull()) layer->update(m_pixels, m_rect);
    if (m_textLayer) layer->setText(m_text);
}

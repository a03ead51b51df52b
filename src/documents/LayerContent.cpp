#include "documents/LayerContent.h"

#include "documents/LayerGroup.h"
#include "documents/UnlockedLayer.h"
#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_rounding.h"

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

LayerContent LayerContent::inside(const QRect& rect) const
{
    LayerContent result = *this;
    result.m_rect = m_rect & rect;
    if (result.m_rect == m_rect) return result;
    const bool any = result.m_rect.isValid();
    result.m_pixels = any ? m_pixels.copy(result.m_rect.translated(-m_rect.topLeft())) : QImage();
    return result;
}

LayerContent LayerContent::moved(const QPoint& way) const
{
    LayerContent result = *this;
    result.m_rect.translate(way);
    result.m_text.setPosition(m_text.rect().topLeft() + way);
    return result;
}

LayerContent LayerContent::transformed(const QTransform& transform,
                                       Qt::TransformationMode mode) const
{
    const QRectF place = transform.mapRect(QRectF(m_rect));
    constexpr QRectF reachable(-HVUtils::MAXIMUM_IMAGE_SIDE, -HVUtils::MAXIMUM_IMAGE_SIDE,
                               3 * HVUtils::MAXIMUM_IMAGE_SIDE, 3 * HVUtils::MAXIMUM_IMAGE_SIDE);
    if (m_pixels.isNull() || !reachable.contains(place) ||
        !HVUtils::isUsableImageSize(place.toAlignedRect().size()))
        return {};
    const QImage image =
        m_pixels.transformed(QTransform::fromTranslate(m_rect.x(), m_rect.y()) * transform, mode);
    // Turned and bent pictures begin at the whole pixel before their outline.
    const QPoint corner = transform.type() <= QTransform::TxScale
                              ? HVUtils::toRect4(place).topLeft()
                              : place.toAlignedRect().topLeft();
    return {image, QRect(corner, image.size())};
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
    if (!m_textLayer) return;
    layer->becomeTextLayer();
    layer->setText(m_text);
}

#include "documents/LayerContent.h"

#include "documents/Composition.h"
#include "documents/LayerGroup.h"
#include "documents/UnlockedLayer.h"
#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_rounding.h"

/// Sides stay upright: such pictures are scaled and turned exactly.
static bool isSquare(const QTransform& transform)
{
    return transform.type() <= QTransform::TxScale ||
           (transform.isAffine() && transform.m11() == 0 && transform.m22() == 0);
}

/// The part `area` of a transformed picture, drawn in bands of rows on all cores.
static QImage drawn(const QImage& picture, const QTransform& transform, const QRect& area,
                    Qt::TransformationMode mode)
{
    QImage result(area.size(), QImage::Format_ARGB32_Premultiplied);
    if (result.isNull()) return result;
    constexpr int BAND_HEIGHT = 64;
    HVUtils::drawInBands(&result, result.rect(), BAND_HEIGHT, [&](QImage* band, int top) {
        band->fill(Qt::transparent);
        QPainter painter(band);
        const bool smooth = mode == Qt::SmoothTransformation;
        painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform, smooth);
        painter.setTransform(transform * QTransform::fromTranslate(-area.x(), -area.y() - top));
        painter.drawImage(0, 0, picture);
    });
    return result;
}

LayerContent::LayerContent(const QImage& pixels, const QRect& rect, const std::optional<Text>& text)
    : m_pixels(pixels)
    , m_rect(rect)
    , m_text(text)
{
}

LayerContent LayerContent::of(const NormalLayer* layer)
{
    const auto [pixels, rect] = layer->pixelsWithoutText();
    return {pixels, rect, layer->isTextLayer() ? std::optional(layer->text()) : std::nullopt};
}

LayerContent LayerContent::merged(const LayerGroup& item)
{
    NormalLayer* top = item.toLayer();
    if (!item.isGroup()) return {top->realLayerData(), top->realLayerRect()};

    const QRect rect = item.realGroupRect();
    if (!rect.isValid()) return {};
    Composition sheets;
    for (const NormalLayer* layer : item.layers())
        if ((layer->isVisible() || layer == top) && layer->holdsPixels())
            sheets.add(layer->realLayerData(), layer->realLayerRect().topLeft(), layer->opacity());
    return {sheets.toImage(rect), rect};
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
    if (m_text) result.m_text->setPosition(m_text->rect().topLeft() + way);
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
    const QTransform way = QTransform::fromTranslate(m_rect.x(), m_rect.y()) * transform;
    if (isSquare(transform)) {
        const QImage image = m_pixels.transformed(way, mode);
        return {image, QRect(HVUtils::toRect4(place).topLeft(), image.size())};
    }
    const QRect whole = place.toAlignedRect();
    return {drawn(m_pixels, way, whole, mode), whole};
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
    if (!m_text) return;
    layer->becomeTextLayer();
    layer->setText(*m_text);
}

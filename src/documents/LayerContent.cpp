#include "documents/LayerContent.h"

#include "documents/Composition.h"
#include "documents/LayerGroup.h"
#include "documents/UnlockedLayer.h"
#include "hv_utils/AutoCrop.h"
#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_rounding.h"
#include "hv_utils/hvu_transform.h"

/// Whether a perspective has all of a rectangle before its horizon.
static bool isInFront(const QRectF& rect, const QTransform& transform)
{
    const QPolygonF corners(rect);
    return std::all_of(corners.begin(), corners.end(), [&](const QPointF& corner) {
        return transform.m13() * corner.x() + transform.m23() * corner.y() + transform.m33() > 0;
    });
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
    if (!item.isGroup()) return {item.toLayer()->realLayerData(), item.toLayer()->realLayerRect()};

    QRect rect = item.realGroupRect();
    if (!isWithinReach(rect, item.rect())) rect &= item.rect();
    if (!rect.isValid()) return {};
    Composition sheets;
    for (const NormalLayer* layer : item.layers())
        if (layer->isVisible() && layer->holdsPixels())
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

bool LayerContent::isWithinReach(const QRect& place, const QRect& document)
{
    return HVUtils::isUsableImageSize((place | document).size());
}

LayerContent LayerContent::transformed(const QTransform& transform) const
{
    const QTransform way = HVUtils::withoutNoise(transform);
    constexpr QRectF reachable(-HVUtils::MAXIMUM_IMAGE_SIDE, -HVUtils::MAXIMUM_IMAGE_SIDE,
                               3 * HVUtils::MAXIMUM_IMAGE_SIDE, 3 * HVUtils::MAXIMUM_IMAGE_SIDE);
    if (way.type() <= QTransform::TxTranslate) {
        const LayerContent there = moved(HVUtils::toPoint4({way.dx(), way.dy()}));
        const QRect place = there.m_text ? there.m_rect | there.m_text->rect() : there.m_rect;
        return reachable.contains(place) ? there : LayerContent();
    }
    if (m_pixels.isNull() || !isInFront(m_rect, way)) return {};
    const QRectF place = way.mapRect(QRectF(m_rect));
    if (!reachable.contains(place) || !HVUtils::isUsableImageSize(place.toAlignedRect().size()))
        return {};
    if (HVUtils::keepsRightAngles(way)) {
        const QRect whole = HVUtils::onWholePixels(place);
        return {HVUtils::resized(HVUtils::turned(m_pixels, way), whole.size()), whole};
    }
    constexpr int SMOOTH_EDGE = 1;
    const QRect whole =
        place.toAlignedRect().adjusted(-SMOOTH_EDGE, -SMOOTH_EDGE, SMOOTH_EDGE, SMOOTH_EDGE);
    const auto toPlace = QTransform::fromTranslate(m_rect.x(), m_rect.y());
    return {HVUtils::warped(m_pixels, toPlace * way, whole), whole};
}

LayerContent LayerContent::transformed(const QTransform& transform, const QRect& document) const
{
    const auto fits = [&](const LayerContent& content) {
        return !content.isEmpty() && isWithinReach(content.rect(), document);
    };
    LayerContent result = transformed(transform);
    if (fits(result)) return result;
    if (transform.type() <= QTransform::TxTranslate || !transform.isInvertible()) return {};
    // The clear ground around may be too large, or lie beyond the horizon.
    const QRect box = AutoCrop::boxOfPixels(m_pixels, 0);
    const QRect filled = box.isNull() ? m_rect : box.translated(m_rect.topLeft());
    result = inside(filled).transformed(transform);
    if (fits(result)) return result;
    constexpr int SMOOTH_EDGE = 2;
    const QRect seen = transform.inverted()
                           .mapRect(QRectF(document))
                           .toAlignedRect()
                           .adjusted(-SMOOTH_EDGE, -SMOOTH_EDGE, SMOOTH_EDGE, SMOOTH_EDGE);
    result = inside(filled & seen).transformed(transform);
    return fits(result) ? result : LayerContent();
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

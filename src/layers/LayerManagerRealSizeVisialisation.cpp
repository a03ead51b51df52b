#include "layers/LayerManagerRealSizeVisialisation.h"

#include "documents/LayerGroup.h"
#include "documents/LayerManagerVisualization.h"
#include "documents/MaterialLayer.h"
#include "documents/TEDocument.h"
#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_rounding.h"

LayerManagerRealSizeVisialisation::LayerManagerRealSizeVisialisation(
    LayerManagerVisualization* source)
    : m_source(source)
{
}

void LayerManagerRealSizeVisialisation::scaleChanged(int percent)
{
    m_scale = percent / 100.0;
    clean();
}

void LayerManagerRealSizeVisialisation::sizeChanged(const QSize& size)
{
    m_documentSize = size;
    clean();
}

void LayerManagerRealSizeVisialisation::clean()
{
    m_prepared = false;
    m_scaledBelow = m_scaledInGroup = m_scaledCurrent = m_scaledAbove = QImage();
}

QSize LayerManagerRealSizeVisialisation::scaledSize() const
{
    return {HVUtils::roundHalfUp(m_documentSize.width() * m_scale),
            HVUtils::roundHalfUp(m_documentSize.height() * m_scale)};
}

void LayerManagerRealSizeVisialisation::prepareLayers()
{
    if (m_prepared) return;
    const TEDocument* document = m_source->document();
    const LayerGroup* item = m_source->selectedItem();
    m_scaledBelow = document->neighbours(item, TEDocument::Side::Below, scaledSize());
    m_scaledInGroup = document->neighbours(item, TEDocument::Side::InGroup, scaledSize());
    m_scaledAbove = document->neighbours(item, TEDocument::Side::Above, scaledSize());
    m_prepared = true;
}

QImage LayerManagerRealSizeVisialisation::input()
{
    if (m_scale >= 1.0) return m_source->input();
    if (m_scaledCurrent.isNull())
        m_scaledCurrent =
            m_source->input().scaled(scaledSize(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    return m_scaledCurrent;
}

QRect LayerManagerRealSizeVisialisation::inputRect() const
{
    return m_scale >= 1.0 ? m_source->inputRect() : QRect(QPoint(0, 0), scaledSize());
}

/// The stroke's layer among the others of its group.
QImage LayerManagerRealSizeVisialisation::inGroup(const QImage& layer, const QRect& rect) const
{
    QImage result = HVUtils::transparentImage(rect.size());
    if (result.isNull()) return result;
    QPainter painter(&result);
    if (!m_scaledInGroup.isNull()) painter.drawImage(-rect.topLeft(), m_scaledInGroup);
    painter.setOpacity(m_source->selectedItem()->toLayer()->opacity());
    painter.drawImage(0, 0, layer);
    return result;
}

void LayerManagerRealSizeVisialisation::chain(const QImage& image, const QRect& rect)
{
    if (image.isNull() || rect.isNull()) {
        clean();
        return;
    }
    if (!m_source->acceptsStrokes() || !rect.isValid()) return;
    const LayerGroup* item = m_source->selectedItem();
    if (m_scale >= 1.0 || !item) {
        PaintTarget::chain(
            m_source->document()->mergeWith(item, image, rect, m_source->isWholeItem()), rect);
        return;
    }

    const auto part = [&](const QImage& whole) {
        return whole.scaled(scaledSize(), Qt::IgnoreAspectRatio).copy(rect);
    };
    QImage stroke = image;
    if (const auto* material = qobject_cast<MaterialLayer*>(item->toLayer())) {
        stroke = part(material->materialCanvas());
        QPainter painter(&stroke);
        painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
        painter.drawImage(0, 0, image);
    }
    const QImage mask = m_source->document()->mask();
    prepareLayers();
    if (item->isGroup() && !m_source->isWholeItem()) stroke = inGroup(stroke, rect);
    if (m_scaledBelow.isNull() && m_scaledAbove.isNull() && mask.isNull() &&
        item->opacity() == 1.0) {
        PaintTarget::chain(stroke, rect);
        return;
    }
    QImage result = HVUtils::transparentImage(rect.size());
    if (result.isNull()) return;
    QPainter painter(&result);
    if (!m_scaledBelow.isNull()) painter.drawImage(-rect.topLeft(), m_scaledBelow);
    painter.setCompositionMode(item->compositionMode());
    painter.setOpacity(item->opacity());
    painter.drawImage(0, 0, stroke);
    painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
    painter.setOpacity(1.0);
    if (!m_scaledAbove.isNull()) painter.drawImage(-rect.topLeft(), m_scaledAbove);
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    if (!mask.isNull()) painter.drawImage(0, 0, part(mask));
    painter.end();
    PaintTarget::chain(result, rect);
}

#include "canvas/CanvasVisualisationLayer.h"

#include "hv_utils/hvu_rects.h"
#include "hv_utils/hvu_rounding.h"
#include "vector/VectorLayer.h"

#include <QDebug>
#include <QPainter>

CanvasVisualisationLayer::CanvasVisualisationLayer(QObject* parent)
    : QObject(parent)
    , m_overlay(new VectorLayer(this))
{
    m_overlay->setSceneRect(0, 0, 1, 1);
    connect(m_overlay, &QGraphicsScene::changed, this, &CanvasVisualisationLayer::onSceneChanged);
}

QGraphicsScene* CanvasVisualisationLayer::scene() const
{
    return m_overlay;
}

QImage& CanvasVisualisationLayer::image()
{
    if (m_image.isNull() && !m_size.isEmpty()) {
        m_image = QImage(m_size, QImage::Format_ARGB32_Premultiplied);
        m_image.fill(Qt::transparent);
    }
    return m_image;
}

void CanvasVisualisationLayer::render(QPainter* painter, const QRect& rect, double scale)
{
    painter->save();
    painter->setClipRect(rect);
    // As a whole, or each part would round its pixels in a way of its own.
    if ((rect / scale).intersects(m_paintedRect))
        painter->drawImage(m_image.rect() * scale, m_image, m_image.rect());
    painter->setPen(QPen(Qt::black, 0));
    painter->setBrush(Qt::NoBrush);
    if (!m_overlay->items().isEmpty()) drawZoomed(painter, m_overlay, rect, scale);
    painter->restore();
}

void CanvasVisualisationLayer::clear()
{
    if (m_paintedRect.isEmpty()) return;
    QPainter painter(&m_image);
    painter.setCompositionMode(QPainter::CompositionMode_Clear);
    painter.fillRect(m_paintedRect, Qt::transparent);
    m_paintedRect = QRect();
}

void CanvasVisualisationLayer::resize(const QSize& size)
{
    qDebug() << "resize top visualization to " << size;
    m_size = size;
    m_image = QImage();
    m_paintedRect = QRect();
}

void CanvasVisualisationLayer::onSceneChanged(QList<QRectF> region)
{
    for (const QRectF& rect : region) emit updated(rect.toAlignedRect());
}

QImage CanvasVisualisationLayer::input()
{
    return image();
}

QRect CanvasVisualisationLayer::inputRect() const
{
    return m_size.isEmpty() ? QRect() : QRect(QPoint(0, 0), m_size);
}

void CanvasVisualisationLayer::chain(const QImage& source, const QRect& rect)
{
    if (!source.isNull() && !image().isNull()) {
        QPainter painter(&m_image);
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        painter.drawImage(rect, source);
        m_paintedRect |= rect & m_image.rect();
    }
    emit updated(rect);
}

QImage CanvasVisualisationLayer::output(const QRect&)
{
    return {};
}

QList<QRect> CanvasVisualisationLayer::affectedArea()
{
    return {};
}

QByteArray CanvasVisualisationLayer::vectorInput()
{
    return m_overlayData.isEmpty() ? m_overlay->serealize(0) : m_overlayData;
}

void CanvasVisualisationLayer::vectorChain(const QByteArray& data, const QRect& rect)
{
    // The next layer gets what came in here: nobody else changes the overlay.
    if (!data.isEmpty()) m_overlayData = data;
    m_overlay->deserealize(data);
    emit updated(rect);
}

QList<QRect> CanvasVisualisationLayer::vectorAffectedArea()
{
    return {HVUtils::toRect4(m_overlay->sceneRect())};
}

QByteArray CanvasVisualisationLayer::vectorOutput()
{
    return vectorInput();
}

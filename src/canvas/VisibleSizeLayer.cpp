#include "canvas/VisibleSizeLayer.h"

#include <QPainter>

VisibleSizeLayer::VisibleSizeLayer(const QImage* source, QObject* parent)
    : QObject(parent)
    , m_source(source)
{
}

void VisibleSizeLayer::setCurrentVisibleSize(const QSize& size)
{
    m_visibleSize = size;
    m_image = QImage();
}

QImage VisibleSizeLayer::input()
{
    return m_image;
}

QRect VisibleSizeLayer::inputRect() const
{
    return {QPoint(0, 0), m_visibleSize};
}

void VisibleSizeLayer::chain(const QImage& image, const QRect& rect)
{
    if (image.isNull() || rect == m_image.rect()) {
        m_image = image;
    } else {
        if (m_image.isNull()) {
            m_image = m_source && !m_source->isNull()
                          ? m_source->scaled(m_visibleSize)
                          : QImage(m_visibleSize, QImage::Format_ARGB32_Premultiplied);
            if (!m_source || m_source->isNull()) m_image.fill(Qt::transparent);
        }
        QPainter painter(&m_image);
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        painter.drawImage(rect, image);
    }
    emit realSizeDataUpdated(rect);
}

QImage VisibleSizeLayer::output(const QRect&)
{
    return {};
}

QList<QRect> VisibleSizeLayer::affectedArea()
{
    return {};
}

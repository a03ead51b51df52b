#include "canvas/VisibleSizeLayer.h"

#include "hv_utils/hvu_image.h"

#include <QPainter>

VisibleSizeLayer::VisibleSizeLayer(QObject* parent)
    : QObject(parent)
{
}

void VisibleSizeLayer::setCurrentVisibleSize(const QSize& size)
{
    m_visibleSize = size;
    m_image = QImage();
    m_covered = QRegion();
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
        m_covered = image.rect();
    } else {
        if (m_image.isNull()) m_image = HVUtils::transparentImage(m_visibleSize);
        if (m_image.isNull()) return;
        m_covered += rect & m_image.rect();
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

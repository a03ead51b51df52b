#include "adjustments/FilterPreview.h"

#include "style/HVStyleValues.h"

FilterPreview::FilterPreview(const QImage& source, const QImage& stencil, const QRect& shown,
                             double pixelRatio)
    : m_source(source)
    , m_stencil(stencil)
    , m_shown(shown)
    , m_pixelRatio(pixelRatio)
{
}

QImage FilterPreview::reduced(const QImage& layer, const QRect& part, const QSize& size)
{
    if (layer.isNull() || part.size() == size) return layer.copy(part);
    return layer.copy(part).scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QImage FilterPreview::result(const QImage& filtered) const
{
    QImage layer = reduced(filtered, filtered.rect(), m_source.size())
                       .convertToFormat(QImage::Format_ARGB32_Premultiplied);
    if (!m_stencil.isNull()) {
        QImage kept = m_source;
        QPainter outside(&kept);
        outside.setCompositionMode(QPainter::CompositionMode_DestinationOut);
        outside.drawImage(0, 0, m_stencil);
        outside.end();
        QPainter inside(&layer);
        inside.setCompositionMode(QPainter::CompositionMode_DestinationIn);
        inside.drawImage(0, 0, m_stencil);
        inside.setCompositionMode(QPainter::CompositionMode_Plus);
        inside.drawImage(0, 0, kept);
    }

    QImage picture(m_shown.size(), QImage::Format_ARGB32_Premultiplied);
    QPainter painter(&picture);
    painter.fillRect(picture.rect(), QBrush(HVStyleValues::image("background")));
    painter.drawImage(QPoint(0, 0), layer, m_shown);
    painter.end();
    picture.setDevicePixelRatio(m_pixelRatio);
    return picture;
}

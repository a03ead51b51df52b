#include "filters/FiltersPackPreviewTarget.h"

#include <QPainter>

void FiltersPackPreviewTarget::chain(const QImage& image, const QRect& rect)
{
    if (m_image.isNull()) return;
    QPainter painter(&m_image);
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    painter.drawImage(rect, image);
}

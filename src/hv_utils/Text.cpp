#include "hv_utils/Text.h"

#include "hv_utils/hvu_image.h"

#include <QFontMetrics>
#include <QPainter>

QRect Text::rect() const
{
    const QString measured = m_text.isEmpty() ? QStringLiteral("_") : m_text;
    const QRect box = QFontMetrics(m_font).boundingRect(QRect(), int(m_alignment), measured);
    return {m_position, box.size()};
}

QImage Text::toImage() const
{
    if (m_text.isEmpty()) return {};
    const QSize size = rect().size();
    QImage image = HVUtils::transparentImage(size);
    if (image.isNull()) return image;
    QPainter painter(&image);
    painter.setFont(m_font);
    painter.setPen(QPen(m_color, 0));
    painter.drawText(QRect(QPoint(0, 0), size), int(m_alignment), m_text);
    return image;
}

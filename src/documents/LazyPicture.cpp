#include "documents/LazyPicture.h"

#include "hv_utils/hvu_image.h"

// Above this many rectangles their bounding one is cheaper to keep and to draw.
static constexpr int MAXIMUM_STALE_RECTANGLES = 32;

void LazyPicture::setSize(const QSize& size)
{
    m_size = size;
    m_image = QImage();
    m_stale = QRect(QPoint(0, 0), size);
}

void LazyPicture::keep()
{
    drop();
    m_image = QImage(m_size, QImage::Format_ARGB32_Premultiplied);
}

void LazyPicture::invalidate(const QRect& rect)
{
    m_stale += rect & QRect(QPoint(0, 0), m_size);
    if (m_stale.rectCount() > MAXIMUM_STALE_RECTANGLES) m_stale = m_stale.boundingRect();
}

QImage LazyPicture::read(const QRect& rect, const Draw& draw)
{
    const QRect whole(QPoint(0, 0), m_size);
    if (!rect.isValid() || whole.isEmpty()) return {};
    if (m_image.isNull() && rect != whole) {
        QImage part(rect.size(), QImage::Format_ARGB32_Premultiplied);
        if (part.isNull()) return part;
        if (!whole.contains(rect)) part.fill(Qt::transparent);
        const QRect area = (rect & whole).translated(-rect.topLeft());
        if (!area.isEmpty()) draw(&part, area, rect.topLeft());
        return part;
    }

    // Whoever still holds the picture keeps it; copying pixels that are all redrawn would be vain.
    const bool allStale = m_stale.rectCount() == 1 && m_stale.boundingRect() == whole;
    if (m_image.isNull() || (allStale && !m_image.isDetached()))
        m_image = QImage(m_size, QImage::Format_ARGB32_Premultiplied);
    if (m_image.isNull()) return {};
    for (const QRect& area : m_stale& rect) draw(&m_image, area, QPoint(0, 0));
    m_stale -= rect;
    return rect == whole ? m_image : HVUtils::partOf(m_image, rect);
}

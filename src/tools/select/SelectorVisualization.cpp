#include "tools/select/SelectorVisualization.h"

#include "canvas/PaintChain.h"
#include "hv_utils/hvu_rects.h"

#include <QPainter>

void SelectorVisualization::showContent(const QImage& content, const QPoint& place)
{
    if (m_content.isNull() && content.isNull()) return;
    m_content = content;
    m_place = place;
    refresh();
}

void SelectorVisualization::refresh()
{
    if (m_content.isNull() && m_shownRect.isEmpty()) return;
    const QRect area = contentRect() & inputRect();
    const QRect left = std::exchange(m_shownRect, area) & inputRect();
    const QImage layer = input();
    if (layer.isNull()) return;
    for (const QRect& rect : diff(left, area)) PaintTarget::chain(layer.copy(rect), rect);
    if (!area.isEmpty()) {
        QImage picture = layer.copy(area);
        QPainter painter(&picture);
        painter.drawImage(m_place - area.topLeft(), m_content);
        painter.end();
        PaintTarget::chain(picture, area);
    }
    if (paintChain()) paintChain()->updateChain();
}

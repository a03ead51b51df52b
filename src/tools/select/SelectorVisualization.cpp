/*
 * Paints floating pixels over the layer's picture and passes on only the rectangles that change.
 * The setters store their values and call refresh(), which compares m_shown with the new place to
 * find what has to be restored.
 */
#include "tools/select/SelectorVisualization.h"

#include "tools/PaintChain.h"

#include <QPainter>

void SelectorVisualization::showContent(const QImage& content, const QPoint& place)
{
    if (m_content.isNull() && content.isNull()) return;
    m_content = content;
    m_place = place;
    refresh();
}

void SelectorVisualization::setVisibleRect(const QRect& rect)
{
    m_visibleRect = rect;
    refresh();
}

void SelectorVisualization::refresh()
{
    if (m_content.isNull() && m_shown.isEmpty()) return;
    const QRect visible = m_visibleRect.isEmpty() ? inputRect() : m_visibleRect & inputRect();
    const QRect area = contentRect() & visible;
    const QRegion left = (m_shown & visible) - area;
    // Places out of view stay noted: they still show old pixels and are restored once they become
    // visible.
    m_shown = (m_shown & inputRect()) - visible + area;
    const QImage layer = input();
    if (layer.isNull()) return;
    for (const QRect& rect : left) PaintTarget::chain(layer.copy(rect), rect);
    if (!area.isEmpty()) {
        QImage picture = layer.copy(area);
        QPainter painter(&picture);
        painter.drawImage(m_place - area.topLeft(), m_content);
        painter.end();
        PaintTarget::chain(picture, area);
    }
    if (paintChain()) paintChain()->updateChain();
}

#pragma once

#include "tools/select/SelectionStage.h"

#include <QRegion>

/// The selection tool's station of the preview chain. It also shows floating pixels: those that
/// were pasted and can still be moved over the layer.
class SelectorVisualization : public SelectionStage
{
public:
    /// Null when nothing floats.
    const QImage& content() const { return m_content; }
    QRect contentRect() const { return {m_place, m_content.size()}; }
    /// Shows the pixels, or shows them in another place.
    void showContent(const QImage& content, const QPoint& place);
    void removeContent() { showContent(QImage(), QPoint()); }
    /// Shows them again after the canvas has been drawn anew.
    void refresh();
    /// Only this part of the document has to be right.
    void setVisibleRect(const QRect& rect);

private:
    QImage m_content;
    QPoint m_place;
    QRect m_visibleRect;
    /// Where the canvas shows them, or showed them and could not be seen since.
    QRegion m_shown;
};

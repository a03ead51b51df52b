#pragma once

#include "tools/select/SelectionStage.h"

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

private:
    QImage m_content;
    QPoint m_place;
    QRect m_shownRect;
};

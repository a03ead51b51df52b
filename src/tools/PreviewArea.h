#pragma once

#include <QImage>
#include <QRegion>

class PaintChain;

/// Where a tool shows something over the layer before it reaches the document. What it has shown
/// can be wiped without repainting the whole picture.
class PreviewArea
{
public:
    /// Shows an image in a preview chain; the caller updates the chain.
    void show(PaintChain* canvas, const QImage& image, const QRect& rect);
    /// Shows the layer again, save where the document has just been drawn anew.
    void wipe(PaintChain* canvas, const QRect& renewed = QRect());

private:
    QRegion m_tiles;
};

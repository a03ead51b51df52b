#pragma once

#include <QByteArray>
#include <QRect>

class VectorPaintChain;

/// What a tool shows above the document without drawing it there: the frame of a choice, a figure
/// in the making. Each overlay takes the place of the one before.
class OverlayPreview
{
public:
    void setCanvas(VectorPaintChain* canvas) { m_canvas = canvas; }
    /// `overlay` is a VectorLayer's bytes, `area` what it covers.
    void show(const QByteArray& overlay, const QRect& area);
    void clear();

private:
    void replace(const QByteArray& overlay, const QRect& area);

    VectorPaintChain* m_canvas = nullptr;
    /// Null while nothing is shown.
    QByteArray m_overlay;
    QRect m_area;
};

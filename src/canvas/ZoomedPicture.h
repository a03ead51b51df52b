#pragma once

#include <QBitArray>
#include <QBrush>
#include <QImage>

class QPainter;

/// Draws the document at the canvas's zoom, on the ground that shows through where it is clear.
///
/// Below 100 % it draws from a reduced copy, kept in cells of 100 x 100 document pixels. A cell is
/// exactly as many pixels wide as the zoom has percent, so cells join without seams, and a brush
/// dab renews only the few that it touches.
class ZoomedPicture
{
public:
    explicit ZoomedPicture(const QImage* document);

    const QBrush& ground() const { return m_ground; }
    /// `size` is that of the canvas widget. To be called for a new document too.
    void setZoom(int percent, const QSize& size);
    void markChanged(const QRect& documentRect);
    /// `rect` is a part of the canvas widget, `ratio` the widget's device pixel ratio.
    void draw(QPainter* painter, const QRect& rect, double ratio);
    /// The place in the document that is seen at a point of the widget. Pixels begin at whole
    /// numbers there.
    QPointF placeAt(const QPointF& point, double ratio) const;

private:
    /// Where a column or row of the document begins, in pixels of the screen. From full size up
    /// both what is drawn and what a click hits follow from it.
    int begin(int pixel, double ratio) const;
    /// The column or row that a pixel of the screen shows.
    int pixelAt(int screenPixel, double ratio) const;
    void drawEnlarged(QPainter* painter, const QRect& rect, double ratio) const;
    void drawReduced(QPainter* painter, const QRect& rect, double ratio);
    int cellColumns() const;
    void renewCells(const QRect& cells);
    void renewCell(const QPoint& cell, uchar* reducedBits) const;

    const QImage* m_document;
    QBrush m_ground;
    int m_percent = 100;
    QSize m_size;
    /// The document on its ground at the size of the widget; empty until it is needed.
    QImage m_reduced;
    QBitArray m_freshCells;
};

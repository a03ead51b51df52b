#pragma once

#include <QBitArray>
#include <QBrush>
#include <QImage>

class QPainter;

/// Draws the document at the canvas's zoom, on the ground that shows through where it is clear.
/// Places on the canvas are counted in whole pixels of the screen here, from the canvas's first; a
/// unit of the widget is `ratio` of them. From full size up each shows the document's pixel that
/// lies under its middle, and a click there hits that one.
///
/// Below 100 % it draws from a reduced copy, kept in cells of 100 x 100 document pixels. A cell is
/// exactly as many units of the widget wide as the zoom has percent, so cells join without seams,
/// and a brush dab renews only the few that it touches.
class ZoomedPicture
{
public:
    explicit ZoomedPicture(const QImage* document);

    const QBrush& ground() const { return m_ground; }
    /// `size` is that of the canvas widget. To be called for a new document too.
    void setZoom(int percent, const QSize& size);
    void markChanged(const QRect& documentRect);
    void draw(QPainter* painter, const QRect& rect, double ratio);
    /// The place in the document that is seen at a point. Pixels begin at whole numbers there.
    QPointF placeAt(const QPointF& point, double ratio) const;

private:
    /// Whole pixels, of which the last may only be begun.
    QSize sizeOnScreen(double ratio) const;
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

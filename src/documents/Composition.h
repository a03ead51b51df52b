#pragma once

#include <QImage>
#include <QList>
#include <QPainter>

class LayerGroup;

/// Pictures to be laid on one another, bottom first: what a document looks like at one moment. It
/// shares the layers' pixels instead of copying them, and draws in bands of rows on several
/// threads, so nothing may change a layer while draw() runs.
class Composition
{
public:
    /// The item's visible layers, with its opacity and mode; nothing for a hidden item.
    void add(const LayerGroup* item);
    /// The same with other pixels in the place of its top layer, which strokes go to.
    void add(const LayerGroup* item, const QImage& pixels, const QPoint& place);
    /// The item's visible layers, whatever its own visibility, opacity and mode.
    void addLayers(const LayerGroup* item);
    /// What a group shows under its top layer, with the layers' own opacities.
    void addLayersUnderTop(const LayerGroup* group);
    void add(const QImage& image, const QPoint& place, double opacity = 1.0,
             QPainter::CompositionMode mode = QPainter::CompositionMode_SourceOver);
    /// Nothing outside the mask's coverage remains.
    void setMask(const QImage& mask) { m_mask = mask; }

    bool isEmpty() const { return m_entries.isEmpty() && m_mask.isNull(); }

    /// Replaces the pixels of `area`, given in the target's coordinates. The target shows the
    /// document from `origin` on, with `scale` of its pixels to one of the document's.
    void draw(QImage* target, const QRect& area, const QPoint& origin, double scaleX = 1.0,
              double scaleY = 1.0) const;

    /// The pixels of a document rectangle.
    QImage toImage(const QRect& rect) const;

private:
    /// One layer's pixels.
    struct Sheet
    {
        QImage image;
        QPoint place;
        double opacity;
    };
    /// Sheets that act as one.
    struct Entry
    {
        QList<Sheet> sheets;
        double opacity;
        QPainter::CompositionMode mode;

        bool isPlain() const;
    };

    void add(const Entry& entry);
    static QList<Sheet> sheets(const LayerGroup* item);
    void drawBand(QImage* band, const QTransform& toBand) const;

    QList<Entry> m_entries;
    QImage m_mask;
};

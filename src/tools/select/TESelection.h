#pragma once

#include "hv_utils/PixelArea.h"

#include <QPainterPath>
#include <QTransform>

class QDataStream;

/// An area of the document: all that lies inside any of its closed outlines. A value, copied
/// freely; an empty one selects nothing.
class TESelection
{
public:
    /// How a new outline changes the selection.
    enum Mode { Replace = 1, Union = 2, Subtraction = 4, Intersection = 8 };

    TESelection() = default;
    /// Fewer than three elements enclose nothing.
    TESelection(const QPainterPath& path, double margin);
    TESelection(const PixelArea& pixels, double margin);

    /// The outline of the whole area. That of pixels is traced anew each time, and can have
    /// millions of corners.
    QPainterPath fullPath() const;
    /// What is selected when it is pixels with very many corners, else empty.
    const PixelArea& pixels() const { return m_pixels; }
    /// Whether anything is selected.
    bool isValid() const;
    /// What has less room than four pixels counts as nothing.
    bool isTooSmall() const;
    /// Whether both select the same; the margins may differ.
    bool hasAreaOf(const TESelection& other) const;
    /// Whether no pixel is selected in part.
    bool isOnPixelEdges() const;
    /// Whether the centre of a pixel is selected.
    bool contains(const QPoint& pixel) const;
    double margin() const { return m_margin; }
    void setMargin(double margin) { m_margin = margin; }
    /// With the margin it has room for the drawn outline: one margin on the left and above, two on
    /// the right and below.
    QRectF boundingRect(bool withMargin) const;
    /// The whole pixels that the area touches.
    QRect alignedRect() const { return boundingRect(false).toAlignedRect(); }

    void clear();
    void replaceSelection(const QPainterPath& path);
    void uniteSelection(const QPainterPath& path) { update(path, Union); }
    void subtractSelection(const QPainterPath& path) { update(path, Subtraction); }
    void intersectSelection(const QPainterPath& path) { update(path, Intersection); }
    void update(const QPainterPath& path, Mode mode);
    void update(const TESelection& other, Mode mode);
    void translate(const QPointF& way);

    // All results have this selection's margin.
    TESelection transformed(const QTransform& transform) const;
    TESelection intersected(const QPainterPath& path) const;
    TESelection intersected(const QRect& rect) const;
    /// The rest of the bounding rectangle.
    TESelection inverted(bool withMargin) const;
    /// What `other` has and this has not.
    TESelection subtractFrom(const TESelection& other) const;
    TESelection subtractFrom(const QPainterPath& path) const;
    TESelection subtractFrom(const QRectF& rect) const;

    /// Writes the outline. A line, which encloses nothing, stands for pixels, and they follow it:
    /// an outline with millions of corners takes long to trace, write and read.
    void writeArea(QDataStream& stream) const;
    /// Takes the place of what was selected. The margin stays.
    void readArea(QDataStream& stream);

private:
    void replacePixels(const PixelArea& pixels);
    PixelArea toPixels() const;

    /// The area is either of the two: pixels as soon as their outline has very many corners, since
    /// that would take long to combine and much memory.
    QPainterPath m_outline;
    PixelArea m_pixels;
    double m_margin = 0;
};

/// Margin and area.
QDataStream& operator<<(QDataStream& stream, const TESelection& selection);
QDataStream& operator>>(QDataStream& stream, TESelection& selection);

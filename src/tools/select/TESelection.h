#pragma once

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

    /// The outline of the whole area.
    QPainterPath fullPath() const;
    /// Whether anything is selected.
    bool isValid() const;
    double margin() const { return m_margin; }
    /// With the margin it has room for the drawn outline: one margin on the left and above, two on
    /// the right and below.
    QRectF boundingRect(bool withMargin) const;
    /// The whole pixels that the area touches.
    QRect alignedRect() const { return boundingRect(false).toAlignedRect(); }

    void clear();
    void replaceSelection(const QPainterPath& path);
    void uniteSelection(const QPainterPath& path);
    void subtractSelection(const QPainterPath& path);
    void intersectSelection(const QPainterPath& path);
    void update(const QPainterPath& path, Mode mode);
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

private:
    friend QDataStream& operator<<(QDataStream& stream, const TESelection& selection);
    friend QDataStream& operator>>(QDataStream& stream, TESelection& selection);

    void keepPieces(const QPainterPath& path, Mode mode);

    mutable QPainterPath m_fullPath;
    mutable bool m_isStale = false;
    QList<QPainterPath> m_parts;
    double m_margin = 0;
};

/// Margin and outline; the parts come back as one.
QDataStream& operator<<(QDataStream& stream, const TESelection& selection);
QDataStream& operator>>(QDataStream& stream, TESelection& selection);

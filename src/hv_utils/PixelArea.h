#pragma once

#include <QImage>
#include <QPainterPath>

#include <functional>
#include <limits>

/// A set of whole pixels, a bit for each. A value, copied freely. A thousand pixels are combined
/// faster than a thousand corners of an outline.
class PixelArea
{
public:
    PixelArea() = default;
    explicit PixelArea(const QRect& rect);
    /// `mark(y, row)` sets those bytes of the row to 1 or 255 that belong to the area. It runs on
    /// all cores.
    PixelArea(const QRect& rect, const std::function<void(int y, uchar* row)>& mark);
    /// What `rect` holds of a shape: the pixels whose centres lie inside.
    PixelArea(const QPainterPath& shape, const QRect& rect);

    bool isEmpty() const { return m_bounds.isEmpty(); }
    /// As small as can be.
    const QRect& bounds() const { return m_bounds; }
    bool contains(const QPoint& pixel) const;

    PixelArea united(const PixelArea& other) const;
    PixelArea subtracted(const PixelArea& other) const;
    PixelArea intersected(const PixelArea& other) const;
    PixelArea intersected(const QRect& rect) const { return framed(rect).trimmed(); }
    PixelArea translated(const QPoint& way) const;
    /// The pixels that can be reached from one of them through their four neighbours.
    PixelArea connectedWith(const QPoint& pixel) const;

    /// An Alpha8 image of a part, 255 inside.
    QImage mask(const QRect& rect) const;
    /// Leads around each of its pieces and holes along the pixels' edges, from corner to corner and
    /// back to the first one. `visit` says whether to go on.
    void visitOutlines(const std::function<bool(const QPoint& corner, bool isFirst)>& visit) const;
    /// The same as one odd-even path; empty when it would have more than `most` corners.
    QPainterPath outlines(int most = std::numeric_limits<int>::max()) const;

    /// Whether every line of a path runs between two pixels.
    static bool isOnEdges(const QPainterPath& path);

private:
    friend QDataStream& operator<<(QDataStream& stream, const PixelArea& area);
    friend QDataStream& operator>>(QDataStream& stream, PixelArea& area);

    /// The same pixels as far as they lie in a frame, which takes the place of the bounds.
    PixelArea framed(const QRect& frame) const;
    PixelArea trimmed() const;
    template <class Combine>
    PixelArea combined(const PixelArea& other, const QRect& frame, const Combine& combine) const;
    uchar* row(int y);
    const uchar* row(int y) const;

    QRect m_bounds;
    /// Rows of whole bytes, the leftmost pixel of each byte in its lowest bit. A byte begins where
    /// x is a multiple of eight, so that the bytes of two areas hold the same pixels.
    QByteArray m_bits;
};

QDataStream& operator<<(QDataStream& stream, const PixelArea& area);
QDataStream& operator>>(QDataStream& stream, PixelArea& area);

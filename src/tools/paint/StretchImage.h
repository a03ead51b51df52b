#pragma once

#include <QImage>
#include <QRegion>

/// The pixels of a stroke in progress, in canvas coordinates. It covers the whole canvas from the
/// start and stretches when a stroke leaves it. Only what is painted takes up memory and time.
class StretchImage
{
public:
    StretchImage() = default;
    explicit StretchImage(const QSize& canvas)
        : m_rect(QPoint(0, 0), canvas)
    {
    }

    QSize canvasSize() const { return m_rect.size(); }
    /// Makes room for painting there; false when there is no memory for it.
    bool ensureRects(const QList<QRect>& needed);
    /// The bounds of all that was ever asked for, empty in the beginning.
    QRect paintedRect() const { return m_paintedRect; }
    /// The same more closely, in large tiles.
    QRegion paintedRegion() const { return m_paintedTiles & m_paintedRect; }
    /// Lays a dab over what is there. Only alpha counts: so that many light dabs cover all, however
    /// little each of them adds, a pixel's other three bytes hold further digits of it.
    void lay(const QImage& dab, const QPoint& place, double opacity);
    QImage& image() { return m_image; }
    const QImage& image() const { return m_image; }
    /// Where in the image a place of the canvas lies.
    QPoint toImage(const QPoint& place) const { return place - m_rect.topLeft(); }

private:
    bool stretchTo(const QRect& needed);

    QImage m_image;
    QRect m_rect;
    QRect m_paintedRect;
    QRegion m_paintedTiles;
};

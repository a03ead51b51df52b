#pragma once

#include <QImage>
#include <QPainterPath>

#include <vector>

/// Areas of whole pixels in two forms: as a mask, and as an outline along the pixels' edges. A
/// thousand pixels are combined faster than a thousand corners.
class PixelTracer
{
public:
    enum State : uchar { Unknown, Outside, Inside, Traced };

    /// All pixels are unknown, with outside ones around them: nobody needs to look for the edge.
    explicit PixelTracer(const QSize& size);

    uchar& at(int x, int y) { return m_states[size_t(y + 1) * m_stride + x + 1]; }
    /// One odd-even path of all outlines of the inside pixels, holes included. It can be asked for
    /// once.
    QPainterPath outlines(const QRect& bounds);

    /// Whether every line runs between two pixels.
    static bool isOnEdges(const QPainterPath& path);
    /// What `rect` holds of the path's area, as an Alpha8 image of 0 and 255. A pixel belongs to
    /// the area when its centre does.
    static QImage mask(const QPainterPath& path, const QRect& rect);

private:
    int cornerType(int x, int y);
    void trace(QPainterPath& path, int x, int y);

    int m_stride;
    std::vector<uchar> m_states;
};

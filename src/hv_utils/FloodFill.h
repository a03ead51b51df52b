#pragma once

#include <QImage>
#include <QRect>

#include <limits>
#include <vector>

/// Fills the pixels that are connected with a seed through their four neighbours and resemble it,
/// into a mask of its own. Colours are compared as the image stores them.
class FloodFill
{
public:
    /// What the mask holds where the fill has not been; no fill value may equal it.
    static constexpr QRgb ORIGINAL_VALUE = 0;

    FloodFill(const QImage& source, int tolerance);
    virtual ~FloodFill() = default;

    /// The seed itself is filled whatever its colour. A value of ORIGINAL_VALUE fills nothing.
    void buildMask(const QPoint& seed, QRgb value);
    /// Lets the pixels of a smooth edge beside the fill take as much of it as they are still
    /// ground: their alpha in the mask says how much. They don't count as filled. Outlines drawn in
    /// one colour take nothing.
    void softenEdge();
    QImage mask() const { return m_mask; }
    int countPoints() const { return m_count; }
    /// The box of all pixels filled so far, one column and one row short.
    QRect rectRegion() const;

    /// Whether red, green, blue and alpha each differ from the seed's by less than the tolerance.
    /// Only the pixel's colour may decide, not its place.
    virtual bool checkColor(const QPoint& point);

protected:
    QRgb sourcePixel(const QPoint& point) const { return sourceLine(point.y())[point.x()]; }

private:
    /// Marks in the mask while the edge is looked at: pixels of a slope, with a height beside the
    /// mark; those of them already looked at as lines; those of drawn outlines.
    static constexpr QRgb TAKEN = 0x100;
    static constexpr QRgb COMPARED = 0x200;
    static constexpr QRgb OUTLINE = 0x400;

    /// The largest one of all channels.
    int difference(QRgb color) const;
    /// The visit may add to the list that the point is from.
    template <class Visit>
    void visitNeighbours(QPoint point, bool withDiagonals, const Visit& visit) const;
    std::vector<QPoint> besideFill();
    void climb(std::vector<QPoint>* slopes);
    template <class Test>
    bool isInAnyDirection(const QPoint& point, const Test& test) const;
    bool isCorner(const QPoint& point) const;
    bool isStep(const QPoint& point) const;
    bool findOutlines(const std::vector<QPoint>& slopes);
    std::vector<QPoint> takeSlopes();
    QRgb& maskPixel(const QPoint& point)
    {
        return reinterpret_cast<QRgb*>(m_maskBits + point.y() * m_mask.bytesPerLine())[point.x()];
    }
    const QRgb* sourceLine(int y) const
    {
        return reinterpret_cast<const QRgb*>(m_sourceBits + y * m_source.bytesPerLine());
    }
    void fillRow(int left, int right, int y);

    QImage m_mask;
    uchar* m_maskBits = nullptr;
    QImage m_source;
    const uchar* m_sourceBits;
    int m_tolerance;
    QRgb m_seedColor = 0;
    QRgb m_value = 0;
    int m_count = 0;
    int m_minimumX = std::numeric_limits<int>::max();
    int m_maximumX = 0;
    int m_minimumY = std::numeric_limits<int>::max();
    int m_maximumY = 0;
};

#pragma once

#include "vector/GenericVectorItem.h"

#include <QSize>

/// The grid over the document: a line at every `distance`, none on the edges, and further ones that
/// divide the space between them. Where that gives no whole pixels, each lies on the nearest one.
/// The lines are worked out where they are drawn or attract.
class GridItem : public GenericVectorItem
{
public:
    /// Beyond it, whole numbers don't hold the places of lines any more.
    static constexpr int LARGEST_DISTANCE = 1'000'000'000;

    explicit GridItem(QGraphicsItem* parent = nullptr);

    QSize size() const { return m_size; }
    /// The places of the upright lines, or of the level ones.
    QList<int> lines(Qt::Orientation orientation) const;

    void resize(const QSize& size);
    /// Into how many parts the distance is divided.
    void setCountSubdivisions(int subdivisions);
    void setDistanceBetween(int distance);
    void setColor(const QColor& color);
    bool isOnEveryPixel() const { return m_distance == parts(); }

    /// The corners of the cell around a point; the document's edges count as lines. Empty without
    /// any line, like the next one.
    QList<QPointF> nearestNodes(const QPointF& point) const;
    /// The nearest point on each side of that cell.
    QList<QPointF> nearestPointsGridlines(const QPointF& point) const;
    /// Near one node the point moves there; near several, where the grid is finer than the
    /// distance, onto the nearest line. `isOnGrid` tells whether it has got a place there.
    QPointF snappedPointToGrid(const QPointF& point, double distance,
                               bool* isOnGrid = nullptr) const;
    /// The directions of the lines that a point lies on.
    Qt::Orientations linesAt(const QPointF& point) const;

    QRectF boundingRect() const override;
    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;
    QString classId() const override;
    void serialize(QDataStream& stream) override;
    void deserialize(QDataStream& stream) override;

private:
    /// How many lines a gridline's distance holds: one on each pixel at most.
    qint64 parts() const { return std::max(1, std::min(m_subdivisions, m_distance)); }
    /// The place of a line; number 0 is the document's edge.
    qint64 placeOf(qint64 line) const;
    /// The first line that lies at the place or behind it.
    qint64 lineFrom(int place) const;
    /// The two lines, or the line and the document's edge, between which the place lies.
    std::pair<int, int> neighbours(int place, int length) const;
    bool hasLines() const;
    QRect cellAround(const QPoint& point) const;

    QSize m_size;
    int m_subdivisions = 0;
    int m_distance = 0;
    QColor m_color;
};

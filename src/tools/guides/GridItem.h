#pragma once

#include "vector/GenericVectorItem.h"

#include <QSize>

/// The grid over the document: lines every `step` pixels, none on the edges. Only the step is kept;
/// the lines are worked out where they are drawn or attract.
class GridItem : public GenericVectorItem
{
public:
    explicit GridItem(QGraphicsItem* parent = nullptr);

    QSize size() const { return m_size; }
    int step() const { return m_step; }
    /// The places of the upright lines, or of the level ones.
    QList<int> lines(Qt::Orientation orientation) const;

    void resize(const QSize& size);
    /// The step is the distance divided by the subdivisions; without subdivisions it stays.
    void setCountSubdivisions(int subdivisions);
    void setDistanceBetween(int distance);
    void setColor(const QColor& color);

    /// The corners of the cell around a point; the document's edges count as lines. Empty without
    /// any line, like the next one.
    QList<QPointF> nearestNodes(const QPointF& point) const;
    /// The nearest point on each side of that cell.
    QList<QPointF> nearestPointsGridlines(const QPointF& point) const;
    /// Near one node the point moves there; near several, where the grid is finer than the
    /// distance, onto the nearest line.
    QPointF snappedPointToGrid(const QPointF& point, double distance) const;

    QRectF boundingRect() const override;
    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;
    QString classId() const override;
    void serialize(QDataStream& stream) override;
    void deserialize(QDataStream& stream) override;

private:
    void buildGrid();
    bool hasLines() const;
    QRect cellAround(const QPoint& point) const;

    QSize m_size;
    int m_subdivisions = 0;
    int m_distance = 0;
    int m_step = 0;
    QColor m_color;
};

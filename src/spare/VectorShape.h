#pragma once

#include "spare/VectorPoint.h"
#include "spare/VectorShapeEvent.h"

/// One bezier outline, open or closed, through a row of nodes that it owns. A press with Control
/// inserts a point; points that come close to each other may be joined. The shapes on layers are
/// te_vector::Shape instead.
class VectorShape : public QGraphicsItem
{
public:
    VectorShape(const QList<PointNode>& nodes, bool closed, QGraphicsItem* parent,
                QGraphicsScene* scene);

    QList<QPointF> points() const;
    int pointsCount() const { return int(m_points.size()); }
    void setPoints(const QList<PointNode>& nodes, bool closed);
    void clear();
    void removePoint(VectorPoint* point);
    /// Adds a point to the segment that passes the position, if one does, then looks for points to
    /// join.
    void insertPoint(const QPointF& position);
    /// Offers to join points that lie within 6 units of each other; refused ones move apart.
    void testPoints();
    /// Gives a point smooth handles along its neighbours.
    void makeCurve(VectorPoint* point);

    QPainterPath figure() const;
    bool mouseOnShape(const QPointF& position) const;
    /// The list index for a new point at the position, -1 when no segment passes it.
    int interseptsLine(const QPointF& position) const;

    bool isClosed() const { return m_closed; }
    void setClose(bool closed);
    bool isActivated() const { return m_activated; }
    void setActivated(bool activated);
    bool isVisiblePoints() const { return m_pointsVisible; }
    void setVisiblePoints(bool visible);
    void sendEventToScene(VectorShapeEvent::Type type);

    QRectF boundingRect() const override;
    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

protected:
    void hoverMoveEvent(QGraphicsSceneHoverEvent* event) override;
    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;

private:
    friend QDataStream& operator<<(QDataStream& stream, const VectorShape& shape);
    friend QDataStream& operator>>(QDataStream& stream, VectorShape& shape);

    void joinPoints(VectorPoint* kept, VectorPoint* dropped);

    QList<VectorPoint*> m_points;
    bool m_closed = false;
    bool m_pointsVisible = false;
    bool m_pressed = false;
    bool m_activated = false;
    bool m_dotted = false;
};

QDataStream& operator<<(QDataStream& stream, const VectorShape& shape);
QDataStream& operator>>(QDataStream& stream, VectorShape& shape);

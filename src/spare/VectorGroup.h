#pragma once

#include "spare/VectorShape.h"

/// Several outlines that move together; it owns them.
class VectorGroup : public QGraphicsItem
{
public:
    VectorGroup(const QList<VectorShape*>& shapes, QGraphicsItem* parent, QGraphicsScene* scene);
    VectorGroup(VectorShape* shape, QGraphicsItem* parent, QGraphicsScene* scene);

    QList<VectorShape*> shapes() const { return m_shapes; }
    void setShapes(const QList<VectorShape*>& shapes);
    void clearShapes();

    QRectF boundingRect() const override;
    void paint(QPainter*, const QStyleOptionGraphicsItem*, QWidget*) override {}

protected:
    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;

private:
    QList<VectorShape*> m_shapes;
};

QDataStream& operator<<(QDataStream& stream, const VectorGroup& group);
QDataStream& operator>>(QDataStream& stream, VectorGroup& group);

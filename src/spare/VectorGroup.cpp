#include "spare/VectorGroup.h"

#include <QGraphicsScene>
#include <QGraphicsSceneMouseEvent>

VectorGroup::VectorGroup(const QList<VectorShape*>& shapes, QGraphicsItem* parent,
                         QGraphicsScene* scene)
    : QGraphicsItem(parent)
{
    if (scene && this->scene() != scene) scene->addItem(this);
    setShapes(shapes);
    setFlags(ItemIsMovable | ItemIsFocusable);
    setBoundingRegionGranularity(1);
}

VectorGroup::VectorGroup(VectorShape* shape, QGraphicsItem* parent, QGraphicsScene* scene)
    : VectorGroup(QList<VectorShape*>{shape}, parent, scene)
{
}

void VectorGroup::setShapes(const QList<VectorShape*>& shapes)
{
    clearShapes();
    for (VectorShape* shape : shapes) shape->setParentItem(this);
    m_shapes = shapes;
}

void VectorGroup::clearShapes()
{
    prepareGeometryChange();
    qDeleteAll(std::exchange(m_shapes, {}));
}

QRectF VectorGroup::boundingRect() const
{
    return childrenBoundingRect().adjusted(-5, -5, 5, 5);
}

void VectorGroup::mousePressEvent(QGraphicsSceneMouseEvent* event)
{
    QGraphicsItem::mousePressEvent(event);
    event->ignore();
}

QDataStream& operator<<(QDataStream& stream, const VectorGroup& group)
{
    stream << group.pos() << qint32(group.shapes().size());
    for (const VectorShape* shape : group.shapes()) stream << *shape;
    return stream;
}

QDataStream& operator>>(QDataStream& stream, VectorGroup& group)
{
    QPointF position;
    qint32 count = 0;
    stream >> position >> count;
    QList<VectorShape*> shapes;
    for (qint32 i = 0; i < count && stream.status() == QDataStream::Ok; ++i) {
        auto* shape = new VectorShape({}, false, &group, group.scene());
        stream >> *shape;
        shapes.append(shape);
    }
    group.setShapes(shapes);
    group.setPos(position);
    return stream;
}

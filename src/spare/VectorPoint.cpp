#include "spare/VectorPoint.h"

#include "hv_utils/hvu_rounding.h"

#include <QGraphicsScene>
#include <QGraphicsSceneMouseEvent>
#include <QPainter>

QRect pointRect(const QPoint& centre, const QSize& size)
{
    QRect rect(QPoint(0, 0), size);
    rect.moveCenter(centre);
    return rect;
}

QRectF pointRectF(const QPointF& centre, const QSizeF& size)
{
    return {centre - QPointF(size.width() / 2, size.height() / 2), size};
}

void drawPoint(QPainter* painter, const QPointF& point, const QColor& outer, const QColor& middle,
               const QColor& inner)
{
    painter->save();
    const QPoint centre = HVUtils::toPoint4(painter->worldTransform().map(point));
    painter->resetTransform();
    const std::pair<QColor, QSize> squares[] = {
        {outer, FIGIRE_SIZE.toSize()}, {middle, QSize(3, 3)}, {inner, QSize(1, 1)}};
    for (const auto& [color, size] : squares) {
        painter->setPen(QPen(color, 0));
        painter->drawRect(pointRect(centre, size));
    }
    painter->restore();
}

VectorPoint::VectorPoint(const PointNode& node, QGraphicsItem* parent, QGraphicsScene* scene)
    : QGraphicsItem(parent)
    , m_node(node)
{
    setAcceptedMouseButtons(Qt::LeftButton | Qt::RightButton);
    setAcceptHoverEvents(true);
    setFlags(ItemIsFocusable | ItemIsSelectable);
    if (scene && this->scene() != scene) scene->addItem(this);
}

void VectorPoint::repaintScene()
{
    if (scene()) scene()->update();
}

void VectorPoint::setMainPoint(const QPointF& point)
{
    prepareGeometryChange();
    m_node.setMain(point - pos());
    repaintScene();
}

void VectorPoint::setInPoint(const QPointF& point)
{
    prepareGeometryChange();
    m_node.setInPoint(point - pos());
    repaintScene();
}

void VectorPoint::setOutPoint(const QPointF& point)
{
    prepareGeometryChange();
    m_node.setOutPoint(point - pos());
    repaintScene();
}

void VectorPoint::setActivate(bool activated)
{
    if (activated == m_activated) return;
    prepareGeometryChange();
    m_activated = activated;
    repaintScene();
}

void VectorPoint::sendEventToScene(VectorPointEvent::Type type)
{
    VectorPointEvent event(type, this);
    if (QObject* receiver = scene()) receiver->event(&event);
}

QRectF VectorPoint::boundingRect() const
{
    if (!m_activated) return pointRectF(m_node.main(), FIGIRE_SIZE);
    return pointRectF(m_node.inPoint(), FIGIRE_SIZE) | pointRectF(m_node.outPoint(), FIGIRE_SIZE);
}

void VectorPoint::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*)
{
    const QColor grey(128, 128, 128);
    painter->setRenderHint(QPainter::Antialiasing, false);
    if (!m_activated) {
        drawPoint(painter, m_node.main(), grey, Qt::black, Qt::white);
        return;
    }
    painter->setPen(QPen(QColor(0, 0, 0, 180), 0, Qt::DotLine));
    for (const QPointF& handle : {m_node.inPoint(), m_node.outPoint()}) {
        painter->drawLine(m_node.main(), handle);
        drawPoint(painter, handle, grey, Qt::black, Qt::white);
    }
    drawPoint(painter, m_node.main(), grey, Qt::white, Qt::black);
}

void VectorPoint::hoverEnterEvent(QGraphicsSceneHoverEvent*)
{
    sendEventToScene(VectorPointEvent::Entered);
}

void VectorPoint::hoverLeaveEvent(QGraphicsSceneHoverEvent*)
{
    sendEventToScene(VectorPointEvent::Left);
}

void VectorPoint::mousePressEvent(QGraphicsSceneMouseEvent* event)
{
    setFlag(ItemIsMovable);
    // A handle of length 0 lies on the main point, which wins.
    const auto hits = [&](const QPointF& handle) {
        return pointRectF(handle, FIGIRE_SIZE).contains(event->pos()) && handle != m_node.main();
    };
    if (hits(m_node.inPoint())) {
        m_dragState = DragIn;
    } else if (hits(m_node.outPoint())) {
        m_dragState = DragOut;
    } else if (pointRectF(m_node.main(), FIGIRE_SIZE).contains(event->pos())) {
        m_dragState = DragMain;
        sendEventToScene(VectorPointEvent::MainPressed);
    } else {
        sendEventToScene(VectorPointEvent::PressedBeside);
        event->ignore();
    }
    QGraphicsItem::mousePressEvent(event);
    repaintScene();
}

void VectorPoint::mouseMoveEvent(QGraphicsSceneMouseEvent* event)
{
    if (m_dragState != NoDrag) {
        prepareGeometryChange();
        if (m_dragState == DragIn) m_node.setInPoint(event->pos());
        if (m_dragState == DragOut) m_node.setOutPoint(event->pos());
        if (m_dragState == DragMain) m_node.setMain(event->pos());
        // The base moves all selected items; this one has moved its node instead.
        const QPointF position = pos();
        QGraphicsItem::mouseMoveEvent(event);
        setPos(position);
    }
    event->ignore();
    repaintScene();
}

void VectorPoint::mouseReleaseEvent(QGraphicsSceneMouseEvent* event)
{
    QGraphicsItem::mouseReleaseEvent(event);
    setFlag(ItemIsMovable, false);
    repaintScene();
    event->ignore();
}

QDataStream& operator<<(QDataStream& stream, VectorPoint& point)
{
    return stream << point.m_node << point.pos() << point.isVisible() << point.m_activated
                  << point.m_dragState;
}

QDataStream& operator>>(QDataStream& stream, VectorPoint& point)
{
    QPointF position;
    bool visible = false;
    stream >> point.m_node >> position >> visible >> point.m_activated >> point.m_dragState;
    point.setPos(position);
    point.setVisible(visible);
    return stream;
}

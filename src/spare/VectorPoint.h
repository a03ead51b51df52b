#pragma once

#include "spare/PointNode.h"
#include "spare/VectorPointEvent.h"

#include <QGraphicsItem>

/// The square that marks a node or handle on screen, and that presses are tested against.
inline constexpr QSizeF FIGIRE_SIZE(5, 5);

QRect pointRect(const QPoint& centre, const QSize& size);
QRectF pointRectF(const QPointF& centre, const QSizeF& size);
/// Three nested squares, of one size at every zoom.
void drawPoint(QPainter* painter, const QPointF& point, const QColor& outer, const QColor& middle,
               const QColor& inner);

/// Shows one node of a VectorShape and lets the user drag its point and its handles. The item never
/// moves itself: only its node changes.
class VectorPoint : public QGraphicsItem
{
public:
    VectorPoint(const PointNode& node, QGraphicsItem* parent, QGraphicsScene* scene);

    PointNode node() const { return m_node; }
    void setNode(const PointNode& node) { m_node = node; }

    /// These take and give positions of the parent.
    QPointF mainPoint() const { return pos() + m_node.main(); }
    QPointF inPoint() const { return pos() + m_node.inPoint(); }
    QPointF outPoint() const { return pos() + m_node.outPoint(); }
    void setMainPoint(const QPointF& point);
    void setInPoint(const QPointF& point);
    void setOutPoint(const QPointF& point);

    bool isActivate() const { return m_activated; }
    void setActivate(bool activated);
    void sendEventToScene(VectorPointEvent::Type type);

    QRectF boundingRect() const override;
    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

protected:
    void hoverEnterEvent(QGraphicsSceneHoverEvent* event) override;
    void hoverLeaveEvent(QGraphicsSceneHoverEvent* event) override;
    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;
    void mouseMoveEvent(QGraphicsSceneMouseEvent* event) override;
    void mouseReleaseEvent(QGraphicsSceneMouseEvent* event) override;

private:
    friend QDataStream& operator<<(QDataStream& stream, VectorPoint& point);
    friend QDataStream& operator>>(QDataStream& stream, VectorPoint& point);

    enum DragState : qint32 { NoDrag, DragIn, DragOut, DragMain };

    void repaintScene();

    PointNode m_node;
    bool m_activated = false;
    qint32 m_dragState = NoDrag;
};

QDataStream& operator<<(QDataStream& stream, VectorPoint& point);
QDataStream& operator>>(QDataStream& stream, VectorPoint& point);

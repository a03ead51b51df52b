#include "spare/VectorShape.h"

#include "hv_utils/PathShift.h"

#include <QCursor>
#include <QGraphicsScene>
#include <QGraphicsSceneMouseEvent>
#include <QMenu>
#include <QPainter>

#include <cmath>

namespace {

/// The vector of the given length in the same direction; a null vector stays null.
QPointF scaledTo(double length, const QPointF& vector)
{
    const double old = std::hypot(vector.x(), vector.y());
    return old > 0 ? vector * (length / old) : QPointF();
}

bool userWantsToJoin()
{
    QMenu menu;
    const QAction* join = menu.addAction("Join");
    menu.addAction("Cancel");
    return menu.exec(QCursor::pos()) == join;
}

} // namespace

VectorShape::VectorShape(const QList<PointNode>& nodes, bool closed, QGraphicsItem* parent,
                         QGraphicsScene* scene)
    : QGraphicsItem(parent)
{
    if (scene && this->scene() != scene) scene->addItem(this);
    setPoints(nodes, closed);
    setVisiblePoints(false);
    setFlags(ItemIsMovable | ItemIsSelectable);
    setAcceptHoverEvents(true);
}

QList<QPointF> VectorShape::points() const
{
    QList<QPointF> result;
    for (const VectorPoint* point : m_points) result.append(point->mainPoint());
    return result;
}

void VectorShape::setPoints(const QList<PointNode>& nodes, bool closed)
{
    m_closed = closed;
    clear();
    for (const PointNode& node : nodes) m_points.append(new VectorPoint(node, this, scene()));
}

void VectorShape::clear()
{
    prepareGeometryChange();
    qDeleteAll(std::exchange(m_points, {}));
}

void VectorShape::removePoint(VectorPoint* point)
{
    prepareGeometryChange();
    if (m_points.removeOne(point)) delete point;
}

void VectorShape::insertPoint(const QPointF& position)
{
    const int index = interseptsLine(position);
    if (index != -1) {
        prepareGeometryChange();
        auto* point = new VectorPoint(PointNode(position, 0, 0, 0), this, scene());
        point->setVisible(m_pointsVisible);
        m_points.insert(index, point);
    }
    testPoints();
    update();
}

void VectorShape::testPoints()
{
    constexpr double near = 6;
    constexpr double apart = 10;
    QList<std::pair<VectorPoint*, VectorPoint*>> pairs;
    const auto paired = [&pairs](const VectorPoint* point) {
        return std::any_of(pairs.begin(), pairs.end(), [point](const auto& pair) {
            return pair.first == point || pair.second == point;
        });
    };
    const QList<VectorPoint*> points = m_points;
    for (qsizetype i = 0; i < points.size(); ++i) {
        for (qsizetype j = i + 1; j < points.size(); ++j) {
            const QPointF way = points[i]->mainPoint() - points[j]->mainPoint();
            if (std::abs(way.x()) > near || std::abs(way.y()) > near) continue;
            if (userWantsToJoin() && !paired(points[i]) && !paired(points[j])) {
                pairs.emplace_back(points[i], points[j]);
                continue;
            }
            const QPointF middle = (points[i]->mainPoint() + points[j]->mainPoint()) / 2;
            const QPointF half = scaledTo(apart, way) / 2;
            points[j]->setMainPoint(middle - half);
            points[i]->setMainPoint(middle + half);
        }
    }
    for (auto pair = pairs.crbegin(); pair != pairs.crend(); ++pair)
        joinPoints(pair->first, pair->second);
}

void VectorShape::joinPoints(VectorPoint* kept, VectorPoint* dropped)
{
    if (m_points.size() < 3) {
        sendEventToScene(VectorShapeEvent::JoinRefused);
        return;
    }
    if (kept == m_points.first() && dropped == m_points.last()) setClose(true);
    removePoint(dropped);
    kept->setActivate(true);
}

void VectorShape::makeCurve(VectorPoint* point)
{
    constexpr double handle = 10;
    const qsizetype index = m_points.indexOf(point);
    if (index < 0 || m_points.size() < 2) return;
    PointNode node = point->node();
    const auto towards = [&](qsizetype neighbour) {
        return scaledTo(handle, m_points[neighbour]->node().main() - node.main());
    };
    prepareGeometryChange();
    if (index == 0) {
        node.setOutPoint(node.main() + towards(1));
    } else if (index == m_points.size() - 1) {
        node.setInPoint(node.main() + towards(index - 1));
    } else {
        const QPointF half = scaledTo(handle, towards(index + 1) - towards(index - 1));
        node.setInPoint(node.main() - half);
        node.setOutPoint(node.main() + half);
    }
    point->setNode(node);
}

QPainterPath VectorShape::figure() const
{
    QPainterPath path;
    if (m_points.isEmpty()) return path;
    path.moveTo(m_points.first()->mainPoint());
    const auto curve = [&path](const VectorPoint* from, const VectorPoint* to) {
        path.cubicTo(from->outPoint(), to->inPoint(), to->mainPoint());
    };
    for (qsizetype i = 1; i < m_points.size(); ++i) curve(m_points[i - 1], m_points[i]);
    if (m_closed && m_points.size() > 1) curve(m_points.last(), m_points.first());
    return path;
}

bool VectorShape::mouseOnShape(const QPointF& position) const
{
    const QPainterPath path = figure();
    return path.controlPointRect().contains(position) &&
           path.intersects(pointRectF(position, QSizeF(10, 10)));
}

int VectorShape::interseptsLine(const QPointF& position) const
{
    const QRectF square = pointRectF(position, FIGIRE_SIZE);
    for (int i = 1; i < pointsCount(); ++i) {
        QPainterPath segment(m_points[i - 1]->mainPoint());
        segment.lineTo(m_points[i]->mainPoint());
        if (segment.intersects(square)) return i;
    }
    return -1;
}

void VectorShape::setClose(bool closed)
{
    prepareGeometryChange();
    m_closed = closed;
    update();
}

void VectorShape::setActivated(bool activated)
{
    if (std::exchange(m_activated, activated) == activated) return;
    sendEventToScene(activated ? VectorShapeEvent::Activated : VectorShapeEvent::Deactivated);
}

void VectorShape::setVisiblePoints(bool visible)
{
    m_pointsVisible = visible;
    for (VectorPoint* point : std::as_const(m_points)) point->setVisible(visible);
    if (!visible) sendEventToScene(VectorShapeEvent::Elsewhere);
}

void VectorShape::sendEventToScene(VectorShapeEvent::Type type)
{
    VectorShapeEvent event(type, this);
    if (QObject* receiver = scene()) receiver->event(&event);
}

QRectF VectorShape::boundingRect() const
{
    return figure().boundingRect().adjusted(0, 0, 1, 1);
}

void VectorShape::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*)
{
    painter->setRenderHint(QPainter::Antialiasing);
    const auto pen = [this](const QColor& color) {
        QPen result(color, 0);
        if (m_dotted) result.setDashPattern({1, 3});
        return result;
    };
    const QPainterPath path = figure();
    painter->setPen(pen(Qt::black));
    painter->drawPath(path);
    painter->setPen(pen(Qt::white));
    painter->drawPath(PathShift::shift(path, 1 / painter->worldTransform().m11()));
}

void VectorShape::hoverMoveEvent(QGraphicsSceneHoverEvent* event)
{
    if (!m_pointsVisible) return;
    const bool over = interseptsLine(event->pos()) != -1;
    sendEventToScene(over ? VectorShapeEvent::OverSegment : VectorShapeEvent::Elsewhere);
}

void VectorShape::mousePressEvent(QGraphicsSceneMouseEvent* event)
{
    event->accept();
    if (event->modifiers() == Qt::ControlModifier) insertPoint(event->pos());
    m_pressed = mouseOnShape(event->pos());
    setActivated(m_pressed);
    if (m_pressed) {
        QGraphicsItem::mousePressEvent(event);
    } else {
        event->ignore();
    }
}

QDataStream& operator<<(QDataStream& stream, const VectorShape& shape)
{
    stream << qint32(shape.m_points.size());
    for (VectorPoint* point : shape.m_points) stream << *point;
    return stream << shape.m_closed << shape.m_dotted << shape.m_pointsVisible << shape.pos()
                  << shape.m_activated << shape.m_pressed;
}

QDataStream& operator>>(QDataStream& stream, VectorShape& shape)
{
    shape.clear();
    qint32 count = 0;
    stream >> count;
    for (qint32 i = 0; i < count && stream.status() == QDataStream::Ok; ++i) {
        auto* point = new VectorPoint(PointNode(), &shape, shape.scene());
        point->hide();
        stream >> *point;
        shape.m_points.append(point);
    }
    QPointF position;
    stream >> shape.m_closed >> shape.m_dotted >> shape.m_pointsVisible >> position >>
        shape.m_activated >> shape.m_pressed;
    shape.setPos(position);
    return stream;
}

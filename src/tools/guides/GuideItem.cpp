#include "tools/guides/GuideItem.h"

#include "hv_utils/hvu_rounding.h"
#include "vector/GenericVectorItemFactory.h"

#include <QGraphicsScene>
#include <QPainter>

static const GenericVectorItemFactory::Entry entry("GuideItem", []() -> GenericVectorItem* {
    return new GuideItem(QPoint(), 0, Qt::Horizontal);
});

GuideItem::GuideItem(const QPoint& point, int length, Qt::Orientation orientation,
                     QGraphicsItem* parent)
    : GenericVectorItem(parent)
    , m_line(orientation == Qt::Horizontal ? QLineF(0, 0, length, 0) : QLineF(0, 0, 0, length))
    , m_orientation(orientation == Qt::Horizontal ? Qt::Horizontal : Qt::Vertical)
{
    setPos(isHorizontal() ? QPointF(0, point.y()) : QPointF(point.x(), 0));
    setFlags(ItemIsMovable | ItemSendsGeometryChanges);
}

void GuideItem::setColor(const QColor& color)
{
    m_color = color;
    update();
}

void GuideItem::setViewScale(double scale)
{
    prepareGeometryChange();
    m_viewScale = scale;
}

bool GuideItem::isValid() const
{
    if (!scene()) return true;
    // A hand that drags a guide also moves it along itself, which nobody sees.
    const QRectF rect = scene()->sceneRect();
    return isHorizontal() ? place() >= rect.top() && place() <= rect.bottom()
                          : place() >= rect.left() && place() <= rect.right();
}

QLineF GuideItem::line() const
{
    return {mapToScene(m_line.p1()), mapToScene(m_line.p2())};
}

double GuideItem::distancePointToPoint(const QPointF& a, const QPointF& b)
{
    return QLineF(a, b).length();
}

double GuideItem::distanseToGuideline(const GuideItem* guide, const QPointF& point)
{
    return std::abs(guide->place() - (guide->isHorizontal() ? point.y() : point.x()));
}

QRectF GuideItem::boundingRect() const
{
    // A document pixel at least: less than two in all are not repainted.
    const double area = std::max(LINE_AREA / m_viewScale, 1.0);
    const QRectF line = QRectF(m_line.p1(), m_line.p2()).normalized();
    return isHorizontal() ? line.adjusted(-MAX_SPREAD, -area, MAX_SPREAD, area)
                          : line.adjusted(-area, -MAX_SPREAD, area, MAX_SPREAD);
}

void GuideItem::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*)
{
    // Far enough to leave any view of the document.
    constexpr int reach = 5000;
    const QPoint ends = isHorizontal() ? QPoint(reach, 0) : QPoint(0, reach);
    const QPoint begin(int(m_line.x1()), int(m_line.y1()));
    const QPoint end(int(m_line.x2()), int(m_line.y2()));
    painter->save();
    painter->setPen(QPen(m_color, 0));
    painter->setClipping(false);
    painter->drawLine(begin - ends, end + ends);
    painter->restore();
}

QVariant GuideItem::itemChange(GraphicsItemChange change, const QVariant& value)
{
    // Between pixels it would attract to another place than where it is drawn.
    if (change == ItemPositionChange) return QPointF(HVUtils::toPoint4(value.toPointF()));
    return GenericVectorItem::itemChange(change, value);
}

QString GuideItem::classId() const
{
    return QStringLiteral("GuideItem");
}

void GuideItem::serialize(QDataStream& stream)
{
    stream << line() << qint32(m_orientation) << m_color;
}

void GuideItem::deserialize(QDataStream& stream)
{
    QLineF line;
    qint32 orientation = 0;
    stream >> line >> orientation >> m_color;
    prepareGeometryChange();
    setPos(line.p1());
    m_line = line.translated(-line.p1());
    m_orientation = orientation == Qt::Horizontal ? Qt::Horizontal : Qt::Vertical;
    update();
}

/*
 * Draws a rectangle that can be stored; the static entry registers its maker under the id that
 * classId() returns, so a reader can make an empty item and fill it with deserialize().
 */
#include "vector/GenericRectItem.h"

#include "vector/GenericVectorItemFactory.h"

#include <QPainter>

static const GenericVectorItemFactory::Entry entry("RectItem", []() -> GenericVectorItem* {
    return new GenericRectItem;
});

GenericRectItem::GenericRectItem(const QRectF& rect, QGraphicsItem* parent)
    : GenericVectorItem(parent)
    , m_rect(rect)
{
    setPos(0, 0);
    setFlag(ItemIsMovable, false);
    setFlag(ItemSendsGeometryChanges, true);
}

void GenericRectItem::setRect(const QRect& rect)
{
    // Has to come before the change, while boundingRect() still gives the old box.
    prepareGeometryChange();
    m_rect = rect;
}

QRectF GenericRectItem::boundingRect() const
{
    // A rectangle of 100 by 50 at (0, 0) gives 130 by 80 from (-10, -10).
    return m_rect.adjusted(-10, -10, 20, 20);
}

void GenericRectItem::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*)
{
    painter->drawRect(m_rect);
}

QString GenericRectItem::classId() const
{
    return QStringLiteral("RectItem");
}

void GenericRectItem::serialize(QDataStream& stream)
{
    stream << m_rect;
}

void GenericRectItem::deserialize(QDataStream& stream)
{
    prepareGeometryChange();
    stream >> m_rect;
}

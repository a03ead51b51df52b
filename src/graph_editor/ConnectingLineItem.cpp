#include "graph_editor/ConnectingLineItem.h"

ConnectingLineItem::ConnectingLineItem(QGraphicsItem* parent)
    : ConnectingLineItem(ConnectingLine({0, 0}, {0, 0}, false, false), parent)
{
}

ConnectingLineItem::ConnectingLineItem(const ConnectingLine& line, QGraphicsItem* parent)
    : QGraphicsItem(parent)
    , m_line(line)
{
}

void ConnectingLineItem::setConnectingLine(const ConnectingLine& line)
{
    prepareGeometryChange();
    m_line = line;
}

QRectF ConnectingLineItem::boundingRect() const
{
    return m_line.path().boundingRect();
}

void ConnectingLineItem::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*)
{
    m_line.draw(*painter);
}

#pragma once

#include "style/ConnectingLine.h"

#include <QGraphicsItem>

/// Shows one connector in a graphics scene.
class ConnectingLineItem : public QGraphicsItem
{
public:
    explicit ConnectingLineItem(QGraphicsItem* parent = nullptr);
    explicit ConnectingLineItem(const ConnectingLine& line, QGraphicsItem* parent = nullptr);

    /// For changes in place; the caller updates the item afterwards.
    ConnectingLine* connectingLine() { return &m_line; }
    void setConnectingLine(const ConnectingLine& line);

    /// The line without the width of its pen.
    QRectF boundingRect() const override;
    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

private:
    ConnectingLine m_line;
};

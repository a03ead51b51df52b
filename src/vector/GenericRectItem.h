#pragma once

#include "vector/GenericVectorItem.h"

/// A plain rectangle in an overlay, drawn with the pen and brush of whoever paints the scene.
class GenericRectItem : public GenericVectorItem
{
public:
    explicit GenericRectItem(const QRectF& rect = QRectF(), QGraphicsItem* parent = nullptr);

    void setRect(const QRect& rect);

    QRectF boundingRect() const override;
    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;
    QString classId() const override;
    void serialize(QDataStream& stream) override;
    void deserialize(QDataStream& stream) override;

private:
    QRectF m_rect;
};

#pragma once

#include "vector/GenericVectorItem.h"

#include <QPixmap>

/// The crop rectangle above the document: what would go is shaded, what stays has handles and lines
/// at its thirds.
class CropItem : public GenericVectorItem
{
public:
    explicit CropItem(QGraphicsItem* parent = nullptr);

    /// The document.
    void setOuterRect(const QRect& rect);
    /// An invalid rectangle stands for none.
    void setInnerRect(const QRect& rect);
    QRectF outerRect() const { return m_outer; }
    QRectF innerRect() const { return m_inner; }

    QRectF boundingRect() const override { return m_outer; }
    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;
    QString classId() const override;
    void serialize(QDataStream& stream) override;
    void deserialize(QDataStream& stream) override;

private:
    QRectF m_outer;
    QRectF m_inner;
    QPixmap m_centre;
};

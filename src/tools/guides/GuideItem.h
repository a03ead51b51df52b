#pragma once

#include "vector/GenericVectorItem.h"

#include <QLineF>

/// One guide: a line right across the view that the mouse can drag, by whole pixels. It lies where
/// its position says; of its two coordinates only the one across the line counts.
class GuideItem : public GenericVectorItem
{
public:
    static constexpr QColor COLOR{1, 210, 247};
    /// How far from its line a guide can be grabbed, in pixels of the screen.
    static constexpr int LINE_AREA = 5;
    /// How far beyond its ends.
    static constexpr int MAX_SPREAD = 2000;

    GuideItem(const QPoint& point, int length, Qt::Orientation orientation,
              QGraphicsItem* parent = nullptr);

    Qt::Orientation orientation() const { return m_orientation; }
    bool isHorizontal() const { return m_orientation == Qt::Horizontal; }
    bool isVertical() const { return !isHorizontal(); }
    QColor color() const { return m_color; }
    void setColor(const QColor& color);
    /// 1.0 is 100 %.
    void setViewScale(double scale);
    /// False once the guide lies outside its scene's rectangle.
    bool isValid() const;
    /// In scene coordinates.
    QLineF line() const;
    QLineF localLine() const { return m_line; }

    static double distancePointToPoint(const QPointF& a, const QPointF& b);
    static double distanseToGuideline(const GuideItem* guide, const QPointF& point);

    QRectF boundingRect() const override;
    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;
    QString classId() const override;
    void serialize(QDataStream& stream) override;
    void deserialize(QDataStream& stream) override;

protected:
    QVariant itemChange(GraphicsItemChange change, const QVariant& value) override;

private:
    /// The coordinate that the guide marks.
    double place() const { return isHorizontal() ? scenePos().y() : scenePos().x(); }

    QLineF m_line;
    Qt::Orientation m_orientation;
    QColor m_color = COLOR;
    double m_viewScale = 1.0;
};

#pragma once

#include "vector/GenericVectorItem.h"
#include "vector/TransformCursorBuilder.h"

#include <QFont>
#include <QPainterPath>
#include <QPen>
#include <QPixmap>
#include <QPointer>

/// What frames, handles, drag lines and labels in an overlay are made of. Pens, pictures and texts
/// keep their size on screen at every zoom; only their places follow it.
class TransformItem : public GenericVectorItem
{
public:
    enum ItemType { None, Pixmap, Line, Polygon, Path, Text };
    /// How large a picture is shown; OwnSize leaves it as it is.
    enum PixmapType { Small, Medium, Large, OwnSize };
    static const QSize SmallPixmapSize;
    static const QSize MediumPixmapSize;
    static const QSize LargePixmapSize;

    explicit TransformItem(QGraphicsItem* parent = nullptr);
    explicit TransformItem(TransformCursorBuilder::CursorId id, QGraphicsItem* parent = nullptr);
    explicit TransformItem(const QLineF& line, QGraphicsItem* parent = nullptr);
    explicit TransformItem(const QPolygonF& polygon, QGraphicsItem* parent = nullptr);
    explicit TransformItem(const QPainterPath& path, QGraphicsItem* parent = nullptr);
    explicit TransformItem(const QString& text, QGraphicsItem* parent = nullptr);
    TransformItem(const QPixmap& pixmap, PixmapType type, QGraphicsItem* parent = nullptr);

    ItemType itemType() const { return m_itemType; }
    QLineF line() const { return m_line; }
    QPolygonF polygon() const { return m_polygon; }
    QPainterPath path() const { return m_path; }
    QString text() const { return m_text; }
    QPixmap pixmap() const { return m_pixmap; }
    QFont font() const { return m_font; }
    QPen secondPen() const { return m_secondPen; }

    /// Each of these clears the item and makes it one of the given kind.
    void setPixmap(const QPixmap& pixmap, PixmapType type);
    void setLine(const QLineF& line);
    void setPolygon(const QPolygonF& polygon);
    void setPath(const QPainterPath& path);
    void setText(const QString& text);
    void setFont(const QFont& font);
    /// Stored with the item, not drawn.
    void setSecondPen(const QPen& pen) { m_secondPen = pen; }
    void setItemType(ItemType type);
    /// Empties the item; its type stays.
    void clear();

    /// What the pointer shows over the item, for the tool that owns it.
    TransformCursorBuilder::CursorId cursorId() const { return m_cursorId; }
    void setCursorId(TransformCursorBuilder::CursorId id) { m_cursorId = id; }
    TransformCursorBuilder* cursorBuilder() const { return m_cursorBuilder; }
    void setCursorBuilder(TransformCursorBuilder* builder) { m_cursorBuilder = builder; }

    QRectF boundingRect() const override;
    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;
    QString classId() const override;
    void serialize(QDataStream& stream) override;
    void deserialize(QDataStream& stream) override;
    virtual void renderPath(QPainter* painter, const QPainterPath& path);

protected:
    void hoverEnterEvent(QGraphicsSceneHoverEvent* event) override;
    void hoverLeaveEvent(QGraphicsSceneHoverEvent* event) override;

private:
    void paintFrame(QPainter* painter, const QPainterPath& frame);

    ItemType m_itemType = None;
    QFont m_font;
    QPen m_secondPen;
    QPixmap m_pixmap;
    QLineF m_line;
    QPolygonF m_polygon;
    QPainterPath m_path;
    QString m_text;
    QPointer<TransformCursorBuilder> m_cursorBuilder;
    TransformCursorBuilder::CursorId m_cursorId = TransformCursorBuilder::Default;
};

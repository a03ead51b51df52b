#pragma once

#include <QGraphicsScene>
#include <QPainterPath>
#include <QPointer>

class GenericVectorItem;
class QGraphicsSceneMouseEvent;
class QMouseEvent;
class QPainter;
class VectorCursor;

namespace te_vector {
class Shape;
}

/// The vector overlay of one layer: a scene with one bezier shape at most and an ordered list of
/// items. Layers keep one each; tools build short-lived ones and hand them on as bytes.
class VectorLayer : public QGraphicsScene
{
    Q_OBJECT

public:
    explicit VectorLayer(QObject* parent = nullptr);
    ~VectorLayer() override;

    /// The whole overlay as compressed bytes: what files, undo steps and the vector chain carry.
    /// Without compression (0) they suit what is shown for a moment only: packing takes longer than
    /// all the rest.
    QByteArray serealize(int compression = -1) const;
    /// Replaces shape and items; bytes that hold no overlay change nothing.
    void deserealize(const QByteArray& bytes);

    void createShape();
    void addNewPath(const QPainterPath& path);
    bool hasShape() const;
    QPainterPath currentShapePath() const;
    QRect shapeBoundingRect() const;
    QRectF affectedArea() const;
    te_vector::Shape* shape() const;

    void addGenericItem(GenericVectorItem* item);
    /// The item belongs to the caller again.
    void takeGenericItem(GenericVectorItem* item);
    void removeGenericItem(GenericVectorItem* item);
    QList<GenericVectorItem*> genericItems() const { return m_genericItems; }
    /// Deletes the present items.
    void setGenericItems(const QList<GenericVectorItem*>& items);

    /// These work on what is selected in the shape.
    void removeSelectedCurve();
    void joinPoints();
    void removeSelectedPoints();
    /// Makes the curve straight, or gives it handles on its chord.
    void hidePoints();
    void showPoints();

    void setShowBasePoints(bool on);
    void setShowPointControls(bool on);
    void setVisualisationMode(bool on);

    /// An empty rectangle stands for the whole scene.
    void update(const QRectF& rect = QRectF());
    void update(qreal x, qreal y, qreal width, qreal height);

    /// Takes the canvas's mouse events too: their position is the place in the scene.
    bool event(QEvent* event) override;

    /// While true, the mouse edits the shape instead of the items.
    bool m_shapeEditing = false;

public slots:
    void setSelectMode(bool select);

signals:
    void rectsUpdated(QList<QRectF> rects);
    void updated();
    void shapeUpdated();

protected:
    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;
    void mouseMoveEvent(QGraphicsSceneMouseEvent* event) override;
    void mouseReleaseEvent(QGraphicsSceneMouseEvent* event) override;

private:
    friend QDataStream& operator<<(QDataStream& stream, const VectorLayer& layer);
    friend QDataStream& operator>>(QDataStream& stream, VectorLayer& layer);

    void edit(void (te_vector::Shape::*change)());

    QPointer<te_vector::Shape> m_shape;
    QList<GenericVectorItem*> m_genericItems;
    VectorCursor* m_cursor;
};

QDataStream& operator<<(QDataStream& stream, const VectorLayer& layer);
QDataStream& operator>>(QDataStream& stream, VectorLayer& layer);

/// The bytes of an overlay that holds nothing.
QByteArray emptyOverlay();
/// Both overlays as one, the items of `above` behind the others. Only `below` may have a shape.
/// Nothing is decoded, so that it costs little in every pointer move; the result is not compressed.
QByteArray joinedOverlays(const QByteArray& below, const QByteArray& above);

/// Draws a scene as large as the canvas shows the document: the part that lies under `part`, given
/// in pixels of the zoomed canvas. Whichever part that is, each place falls on the same pixel.
void drawZoomed(QPainter* painter, QGraphicsScene* scene, const QRect& part, double scale);

/// The scene's form of a canvas mouse event, or null for another type. The caller deletes it.
QGraphicsSceneMouseEvent* toGraphicsSceneMouseEvent(QMouseEvent* event);

/*
 * Keeps a scene's shape and items, turns them into bytes and back, and passes canvas mouse events
 * to them. The stored form is a flag for a missing shape, the shape's bytes if there is one, the
 * number of items, and then each item behind its class name. Writing, reading and joining all
 * depend on that order. Changes to the shape end in update(), which repaints and tells listeners
 * which area changed. Canvas events are converted in event() and come back through the mouse
 * handlers, where m_shapeEditing chooses between shape and items.
 */
#include "vector/VectorLayer.h"

#include "hv_utils/hvu_rects.h"
#include "hv_utils/hvu_rounding.h"
#include "hv_utils/hvu_stream.h"
#include "vector/GenericVectorItem.h"
#include "vector/GenericVectorItemFactory.h"
#include "vector/Shape.h"
#include "vector/VectorCursor.h"

#include <QGraphicsSceneMouseEvent>
#include <QPainter>

#include <memory>

namespace {

/// More than any overlay takes; damaged bytes may claim as much as they like.
constexpr qint64 LARGEST_OVERLAY = 1024LL * 1024 * 1024;

// None marks the types that need no conversion; both callers test for it.
QEvent::Type sceneEventType(QEvent::Type type)
{
    switch (type) {
    case QEvent::MouseButtonPress:
        return QEvent::GraphicsSceneMousePress;
    case QEvent::MouseButtonRelease:
        return QEvent::GraphicsSceneMouseRelease;
    case QEvent::MouseButtonDblClick:
        return QEvent::GraphicsSceneMouseDoubleClick;
    case QEvent::MouseMove:
        return QEvent::GraphicsSceneMouseMove;
    default:
        return QEvent::None;
    }
}

/// The stored form of an overlay in three pieces.
struct OverlayPieces
{
    explicit OverlayPieces(const QByteArray& overlay)
    {
        // Bytes that cannot be unpacked become empty content. Reading the count then fails, and
        // the pieces keep the defaults of an empty overlay.
        const QByteArray content =
            HVUtils::uncompressed(overlay, LARGEST_OVERLAY).value_or(QByteArray());
        HVUtils::InStream stream(content);
        bool noShape = true;
        QByteArray shapeBytes;
        stream >> noShape;
        if (!noShape) stream >> shapeBytes;
        // Marks where the shape's part ends and the count begins. Without a shape that is 1: the
        // count takes the next four bytes, and the items start at 5.
        const qint64 end = stream.device()->pos();
        stream >> count;
        if (stream.status() != QDataStream::Ok) return;
        shape = content.left(end);
        items = content.mid(stream.device()->pos());
    }

    // One byte that reads as true, the flag for a missing shape.
    QByteArray shape = QByteArray(1, true);
    qint32 count = 0;
    QByteArray items;
};

} // namespace

void drawZoomed(QPainter* painter, QGraphicsScene* scene, const QRect& part, double scale)
{
    // Guides and gridlines often lie exactly between two pixels, where the last digit would decide.
    // No zoom in whole percent has a place that is so little before the next pixel.
    constexpr double NUDGE = 1.0 / 256;
    painter->save();
    // Set before the painter is moved and scaled, so the part is still in canvas pixels.
    painter->setClipRect(part, Qt::IntersectClip);
    // Must come before scale(): in this order the shift is 1/256 of a pixel at every zoom, while
    // after it the shift would grow with the scale.
    painter->translate(NUDGE, NUDGE);
    painter->scale(scale, scale);
    // The scene would work out a way of its own for each part: here it has nothing left to scale.
    const QRectF source = (part.adjusted(-1, -1, 1, 1) / scale).toAlignedRect();
    // Source and target are the same rectangle, so render() adds no scaling. It reaches a pixel
    // beyond the part and out to whole scene units, and the clip cuts off the surplus.
    scene->render(painter, source, source);
    painter->restore();
}

QGraphicsSceneMouseEvent* toGraphicsSceneMouseEvent(QMouseEvent* event)
{
    const QEvent::Type type = event ? sceneEventType(event->type()) : QEvent::None;
    if (type == QEvent::None) return nullptr;
    const QPointF position = event->position();
    // The scene gets the rounded position within the canvas as its screen position, not a place on
    // the desktop.
    const QPoint screenPosition = HVUtils::toPoint4(position);

    auto* converted = new QGraphicsSceneMouseEvent(type);
    converted->setButton(event->button());
    converted->setButtons(event->buttons());
    converted->setModifiers(event->modifiers());
    converted->setButtonDownPos(event->button(), position);
    converted->setButtonDownScenePos(event->button(), position);
    converted->setButtonDownScreenPos(event->button(), screenPosition);
    converted->setScenePos(position);
    converted->setScreenPos(screenPosition);
    // The last position equals the present one, so the converted event by itself shows no
    // movement.
    converted->setLastScenePos(position);
    converted->setLastScreenPos(screenPosition);
    return converted;
}

VectorLayer::VectorLayer(QObject* parent)
    : QGraphicsScene(parent)
    , m_cursor(new VectorCursor(this))
{
    // Overlays hold few items, and most of them live for one mouse move.
    setItemIndexMethod(NoIndex);
}

VectorLayer::~VectorLayer() = default;

QDataStream& operator<<(QDataStream& stream, const VectorLayer& layer)
{
    const te_vector::Shape* shape = layer.m_shape;
    // A shape that exists but holds nothing is stored like a missing one, which keeps empty
    // overlays at their shortest.
    const bool noShape = !shape || shape->isNull() || shape->isEmpty();
    stream << noShape;
    if (!noShape) stream << shape->serialize();
    stream << qint32(layer.m_genericItems.size());
    // The name goes first, because the reader needs it to build the object that then reads the
    // rest. The list's order is the stored order.
    for (GenericVectorItem* item : layer.m_genericItems) stream << item->classId() << item;
    return stream;
}

QDataStream& operator>>(QDataStream& stream, VectorLayer& layer)
{
    bool noShape = true;
    stream >> noShape;
    layer.m_shapeEditing = false;
    if (noShape) {
        // The scene lets go of an item that is deleted, and the QPointer becomes null by itself.
        delete layer.m_shape;
    } else {
        QByteArray bytes;
        stream >> bytes;
        // Does nothing if there is a shape already: that one is then filled anew and keeps its
        // connection.
        layer.createShape();
        layer.m_shape->deserialize(bytes);
    }

    // An item's bytes cannot be skipped: whatever follows one that is unknown or damaged is lost.
    qint32 count = 0;
    stream >> count;
    QList<GenericVectorItem*> items;
    // The count may be damaged. A negative one runs no round, and one that is too large ends when
    // the stream fails.
    for (qint32 i = 0; i < count && stream.status() == QDataStream::Ok; ++i) {
        QString classId;
        stream >> classId;
        // Held here until it is read completely, so that an item cut off halfway is deleted and
        // not added.
        std::unique_ptr<GenericVectorItem> item(GenericVectorItemFactory::createObject(classId));
        if (!item) break;
        stream >> item.get();
        if (stream.status() == QDataStream::Ok) items.append(item.release());
    }
    // Also called with an empty list, as the former items have to go in any case.
    layer.setGenericItems(items);
    return stream;
}

QByteArray VectorLayer::serealize(int compression) const
{
    QByteArray bytes;
    HVUtils::OutStream stream(&bytes);
    stream << *this;
    // Every stroke asks for the layer's overlay, and most layers have none.
    static constexpr qsizetype EMPTY_SIZE = sizeof(bool) + sizeof(qint32);
    // An overlay with nothing in it takes five bytes, one for the flag and four for the count. Any
    // shape or item makes it longer.
    if (bytes.size() > EMPTY_SIZE) return qCompress(bytes, compression);
    // Packed once and shared by later calls, so the compression asked for makes no difference to
    // an empty overlay.
    static const QByteArray empty = qCompress(bytes);
    return empty;
}

QByteArray emptyOverlay()
{
    static const QByteArray bytes = VectorLayer().serealize();
    return bytes;
}

QByteArray joinedOverlays(const QByteArray& below, const QByteArray& above)
{
    const OverlayPieces first(below), second(above);
    QByteArray bytes;
    HVUtils::OutStream stream(&bytes);
    // Only the first overlay's shape is carried over; a shape in the second is dropped.
    stream.writeRawData(first.shape.constData(), int(first.shape.size()));
    // The counts are added and the items' bytes put one after the other: two items below and three
    // above read back as five, those from below first.
    stream << first.count + second.count;
    // Level 0 packs nothing but still gives the form that qUncompress() expects, so the result is
    // read like any other overlay.
    return qCompress(bytes + first.items + second.items, 0);
}

void VectorLayer::deserealize(const QByteArray& bytes)
{
    const QByteArray content = HVUtils::uncompressed(bytes, LARGEST_OVERLAY).value_or(QByteArray());
    // Tested before anything is read, since the stream operator would take empty content for an
    // overlay without shape and items and delete the present ones.
    if (content.isEmpty()) return;
    HVUtils::InStream stream(content);
    stream >> *this;
    update(sceneRect());
}

void VectorLayer::createShape()
{
    // Keeps a second call from adding another shape or connecting the signal twice.
    if (m_shape) return;
    m_shape = new te_vector::Shape;
    // From here on the scene owns the shape and deletes it at its own end.
    addItem(m_shape);
    connect(m_shape, &te_vector::Shape::changed, this, &VectorLayer::shapeUpdated);
}

void VectorLayer::addNewPath(const QPainterPath& path)
{
    createShape();
    m_shape->addPath(path);
}

bool VectorLayer::hasShape() const
{
    return m_shape;
}

te_vector::Shape* VectorLayer::shape() const
{
    return m_shape;
}

QPainterPath VectorLayer::currentShapePath() const
{
    return m_shape ? m_shape->toPath() : QPainterPath();
}

QRect VectorLayer::shapeBoundingRect() const
{
    return m_shape ? HVUtils::toRect4(m_shape->boundingRect()) : QRect();
}

QRectF VectorLayer::affectedArea() const
{
    return m_shape ? m_shape->affectedArea() : QRectF();
}

void VectorLayer::addGenericItem(GenericVectorItem* item)
{
    // Ownership goes to the scene. The list only keeps the order for storing and tells these items
    // from the shape.
    addItem(item);
    m_genericItems.append(item);
}

void VectorLayer::takeGenericItem(GenericVectorItem* item)
{
    // An item that has left this scene meanwhile is only struck off the list.
    if (item && item->scene() == this) removeItem(item);
    m_genericItems.removeOne(item);
}

void VectorLayer::removeGenericItem(GenericVectorItem* item)
{
    // The item is detached, not deleted.
    takeGenericItem(item);
}

void VectorLayer::setGenericItems(const QList<GenericVectorItem*>& items)
{
    // The list is emptied before the items are deleted, so it never holds dead pointers. The new
    // list must not contain any of the present items, as they would be gone before they are added.
    qDeleteAll(std::exchange(m_genericItems, {}));
    for (GenericVectorItem* item : items) addGenericItem(item);
}

void VectorLayer::setSelectMode(bool select)
{
    if (!m_shape) return;
    m_shape->setModeType(select ? te_vector::SelectModeType : te_vector::EditModeType);
    update();
}

// The common way for changes to the selection: without a shape nothing happens, otherwise the
// given method runs and the whole scene is repainted.
void VectorLayer::edit(void (te_vector::Shape::*change)())
{
    if (!m_shape) return;
    (m_shape->*change)();
    update();
}

void VectorLayer::removeSelectedCurve()
{
    edit(&te_vector::Shape::removeSelectedCurve);
}

void VectorLayer::joinPoints()
{
    edit(&te_vector::Shape::joinPoints);
}

void VectorLayer::removeSelectedPoints()
{
    edit(&te_vector::Shape::removeSelectedPoints);
}

void VectorLayer::hidePoints()
{
    edit(&te_vector::Shape::hideCtrlPoints);
}

void VectorLayer::showPoints()
{
    edit(&te_vector::Shape::showCtrlPoints);
}

void VectorLayer::setShowBasePoints(bool on)
{
    if (m_shape) m_shape->setShowBasePoints(on);
}

void VectorLayer::setShowPointControls(bool on)
{
    if (m_shape) m_shape->setShowControlPoints(on);
}

void VectorLayer::setVisualisationMode(bool on)
{
    if (m_shape) m_shape->setVisualisationMode(on);
}

// Hides the scene's own update(), so that calls on this class also send both signals.
void VectorLayer::update(const QRectF& rect)
{
    QGraphicsScene::update(rect);
    const bool everything = rect == QRectF();
    // Listeners get the scene's real rectangle in place of the default one and need not know its
    // special meaning.
    emit rectsUpdated({everything ? sceneRect() : rect});
    emit updated();
}

void VectorLayer::update(qreal x, qreal y, qreal width, qreal height)
{
    update(QRectF(x, y, width, height));
}

bool VectorLayer::event(QEvent* event)
{
    if (sceneEventType(event->type()) == QEvent::None) return QGraphicsScene::event(event);
    // The types let through above are those of QMouseEvent, which the cast relies on. The
    // converted event lives only for this call, so handlers must not keep it.
    const std::unique_ptr<QGraphicsSceneMouseEvent> converted(
        toGraphicsSceneMouseEvent(static_cast<QMouseEvent*>(event)));
    return QGraphicsScene::event(converted.get());
}

void VectorLayer::mousePressEvent(QGraphicsSceneMouseEvent* event)
{
    // Both are needed: the flag may be set while there is no shape, and then the items get the
    // event.
    if (!m_shape || !m_shapeEditing) return QGraphicsScene::mousePressEvent(event);
    m_shape->mousePress(event);
    update();
}

void VectorLayer::mouseMoveEvent(QGraphicsSceneMouseEvent* event)
{
    if (!m_shape || !m_shapeEditing) return QGraphicsScene::mouseMoveEvent(event);
    m_shape->mouseMove(event);
    update();
}

void VectorLayer::mouseReleaseEvent(QGraphicsSceneMouseEvent* event)
{
    if (!m_shape || !m_shapeEditing) return QGraphicsScene::mouseReleaseEvent(event);
    m_shape->mouseRelease(event);
    update();
}

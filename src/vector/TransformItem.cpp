/*
 * Holds one piece of an overlay, such as a picture, line, frame, path or text, and draws it at a
 * fixed size on screen. The setters for contents empty the item through clear() before they fill
 * one field and set the type, and that type decides what boundingRect(), paint() and serialize()
 * look at. Painting maps the places to the device itself and then draws without a transform.
 * serialize() and deserialize() must agree on order and on which kinds carry pens.
 */
#include "vector/TransformItem.h"

#include "hv_utils/PathShift.h"
#include "hv_utils/hvu_stream.h"
#include "vector/GenericVectorItemFactory.h"

#include <QCache>
#include <QGraphicsSceneHoverEvent>
#include <QPainter>

// Registered while the program starts, under the same name that classId() returns: a stored
// overlay names its items by it, and the factory builds them from it.
static const GenericVectorItemFactory::Entry entry("TransformItem", []() -> GenericVectorItem* {
    return new TransformItem;
});

const QSize TransformItem::SmallPixmapSize(16, 16);
const QSize TransformItem::MediumPixmapSize(24, 24);
const QSize TransformItem::LargePixmapSize(32, 32);

/// A frame is handed on as bytes at every move of the pointer, with the same few pictures each
/// time.
static void writePicture(QDataStream& stream, const QPixmap& picture)
{
    // With Qt's default limit of 100 and a cost of 1 for each entry, the 100 pictures used last
    // are kept. The cache key changes with the picture's contents, so an altered picture is
    // written anew.
    static QCache<qint64, QByteArray> written;
    QByteArray* bytes = written.object(picture.cacheKey());
    if (!bytes) {
        bytes = new QByteArray;
        HVUtils::OutStream stored(bytes);
        stored << picture;
        // The cache owns the bytes from here on. Their cost is far below the limit, so the
        // insertion does not delete them before they are used below.
        written.insert(picture.cacheKey(), bytes);
    }
    // Written without a length in front, so that deserialize() can read a plain picture from the
    // stream.
    stream.writeRawData(bytes->constData(), int(bytes->size()));
}

TransformItem::TransformItem(QGraphicsItem* parent)
    : GenericVectorItem(parent)
{
}

TransformItem::TransformItem(TransformCursorBuilder::CursorId id, QGraphicsItem* parent)
    : GenericVectorItem(parent)
    , m_cursorId(id)
{
}

TransformItem::TransformItem(const QLineF& line, QGraphicsItem* parent)
    : GenericVectorItem(parent)
{
    setLine(line);
}

TransformItem::TransformItem(const QPolygonF& polygon, QGraphicsItem* parent)
    : GenericVectorItem(parent)
{
    setPolygon(polygon);
}

TransformItem::TransformItem(const QPainterPath& path, QGraphicsItem* parent)
    : GenericVectorItem(parent)
{
    setPath(path);
}

TransformItem::TransformItem(const QString& text, QGraphicsItem* parent)
    : GenericVectorItem(parent)
{
    setText(text);
}

TransformItem::TransformItem(const QPixmap& pixmap, PixmapType type, QGraphicsItem* parent)
    : GenericVectorItem(parent)
{
    setPixmap(pixmap, type);
}

void TransformItem::setPixmap(const QPixmap& pixmap, PixmapType type)
{
    // Comes first in every one of these setters: it announces the change of bounds while the old
    // contents are still there, and it switches off the hover events that only pictures want.
    clear();
    const QSize size = type == Small    ? SmallPixmapSize
                       : type == Medium ? MediumPixmapSize
                       : type == Large  ? LargePixmapSize
                                        : QSize();
    // The sides keep their ratio: a picture of 64 by 32 shown as Small becomes 16 by 8. OwnSize
    // gives an invalid size and so leaves the picture alone, as does a null picture.
    m_pixmap =
        size.isValid() && !pixmap.isNull() ? pixmap.scaled(size, Qt::KeepAspectRatio) : pixmap;
    m_itemType = Pixmap;
    setAcceptHoverEvents(true);
}

void TransformItem::setLine(const QLineF& line)
{
    clear();
    m_line = line;
    m_itemType = Line;
}

void TransformItem::setPolygon(const QPolygonF& polygon)
{
    clear();
    m_polygon = polygon;
    m_itemType = Polygon;
}

void TransformItem::setPath(const QPainterPath& path)
{
    clear();
    m_path = path;
    m_itemType = Path;
}

void TransformItem::setText(const QString& text)
{
    clear();
    m_text = text;
    m_itemType = Text;
}

void TransformItem::setFont(const QFont& font)
{
    // The bounds of a text are measured with this font, so the scene must hear of the change
    // first.
    prepareGeometryChange();
    m_font = font;
}

// Changes only the kind. The contents stay as they are, so the field that belongs to the new kind
// should be filled already.
void TransformItem::setItemType(ItemType type)
{
    prepareGeometryChange();
    m_itemType = type;
}

void TransformItem::clear()
{
    prepareGeometryChange();
    m_pixmap = QPixmap();
    m_line = QLineF();
    m_polygon.clear();
    m_path = QPainterPath();
    m_text.clear();
    setAcceptHoverEvents(false);
}

QRectF TransformItem::boundingRect() const
{
    switch (m_itemType) {
    case Pixmap:
        // Centred on the item's origin: a picture of 16 by 16 reaches from -8 to 8 both ways.
        return {-m_pixmap.width() / 2.0, -m_pixmap.height() / 2.0, double(m_pixmap.width()),
                double(m_pixmap.height())};
    case Line: {
        // Room for the pen, also round level and upright lines.
        constexpr double margin = 10;
        // A line may run leftwards or upwards, which gives negative sizes until normalized() swaps
        // the sides. From (10, 0) to (0, 0) the result starts at (-10, -10) and is 30 wide and 20
        // high.
        return QRectF(m_line.p1(), m_line.p2())
            .normalized()
            .adjusted(-margin, -margin, margin, margin);
    }
    case Polygon:
        return m_polygon.boundingRect();
    case Path:
        return m_path.boundingRect();
    case Text:
        return QFontMetricsF(m_font).boundingRect(m_text);
    case None:
        break;
    }
    return {};
}

// The path comes already mapped to the device, so an override must not apply the item's transform
// again.
void TransformItem::renderPath(QPainter* painter, const QPainterPath& path)
{
    painter->setPen(pen());
    painter->drawPath(path);
}

/// Grey between two lighter lines: the frame shows on any ground.
void TransformItem::paintFrame(QPainter* painter, const QPainterPath& frame)
{
    painter->setPen(pen());
    painter->drawPath(PathShift::shift(frame, 1));
    painter->setPen(QColor(221, 221, 221, 64));
    painter->drawPath(frame);
    painter->setPen(QColor(221, 221, 221));
    painter->drawPath(PathShift::shift(frame, -1));
}

void TransformItem::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*)
{
    // Has to be read before resetTransform() wipes it, as it is the only link between the item's
    // places and the screen.
    const QTransform toScreen = painter->worldTransform();
    painter->save();
    painter->setRenderHint(QPainter::Antialiasing, false);
    // From here on one unit is one device pixel, so pens, pictures and fonts do not grow with the
    // zoom.
    painter->resetTransform();
    painter->setClipping(false);
    switch (m_itemType) {
    case Pixmap:
        // The halves are whole numbers, so an odd size adds no half pixel: a picture 15 wide
        // starts 7 pixels left of its centre.
        painter->drawPixmap(toScreen.map(boundingRect().center()) -
                                QPointF(m_pixmap.width() / 2, m_pixmap.height() / 2),
                            m_pixmap);
        break;
    case Line:
        painter->setPen(pen());
        painter->drawLine(toScreen.map(m_line));
        break;
    case Polygon: {
        QPainterPath frame;
        frame.addPolygon(m_polygon);
        paintFrame(painter, toScreen.map(frame));
        break;
    }
    case Path:
        renderPath(painter, toScreen.map(m_path));
        break;
    case Text:
        painter->setFont(m_font);
        painter->setPen(pen());
        // The item's origin is where the text's baseline starts.
        painter->drawText(toScreen.map(QPointF()), m_text);
        break;
    case None:
        break;
    }
    painter->restore();
}

void TransformItem::hoverEnterEvent(QGraphicsSceneHoverEvent* event)
{
    event->ignore();
}

void TransformItem::hoverLeaveEvent(QGraphicsSceneHoverEvent* event)
{
    event->ignore();
}

QString TransformItem::classId() const
{
    return QStringLiteral("TransformItem");
}

void TransformItem::serialize(QDataStream& stream)
{
    // The place in the scene is stored, but read back with setPos(): the two agree for an item
    // without a parent.
    stream << qint32(m_itemType) << scenePos();
    switch (m_itemType) {
    case None:
        // Nothing and pictures end here, without pens or brush. The check for kinds above Pixmap
        // in deserialize() mirrors this.
        return;
    case Pixmap:
        writePicture(stream, m_pixmap);
        return;
    case Line:
        stream << m_line;
        break;
    case Polygon:
        stream << m_polygon;
        break;
    case Path:
        stream << m_path;
        break;
    case Text:
        stream << m_text << m_font;
        break;
    }
    stream << pen() << m_secondPen << brush();
}

void TransformItem::deserialize(QDataStream& stream)
{
    clear();
    qint32 type = None;
    QPointF position;
    stream >> type >> position;
    setPos(position);
    // A number outside the enum becomes None, so nothing after the position is read for it.
    m_itemType = type >= None && type <= Text ? ItemType(type) : None;

    // Starting from defaults means that what a kind does not store is reset, not kept from the
    // item's earlier contents.
    QFont font;
    QPen pen, secondPen;
    QBrush brush;
    switch (m_itemType) {
    case None:
        break;
    case Pixmap:
        stream >> m_pixmap;
        // clear() has switched this off above.
        setAcceptHoverEvents(true);
        break;
    case Line:
        stream >> m_line;
        break;
    case Polygon:
        HVUtils::readList(stream, &m_polygon);
        break;
    case Path:
        m_path = HVUtils::readPath(stream);
        break;
    case Text:
        stream >> m_text >> font;
        break;
    }
    // Relies on the order of ItemType: each kind listed after Pixmap stores two pens and a brush.
    if (m_itemType > Pixmap) stream >> pen >> secondPen >> brush;
    setPen(pen);
    setBrush(brush);
    m_secondPen = secondPen;
    m_font = font;
}

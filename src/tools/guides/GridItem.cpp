#include "tools/guides/GridItem.h"

#include "hv_utils/hvu_rounding.h"
#include "tools/guides/GuideItem.h"
#include "vector/GenericVectorItemFactory.h"

#include <QPainter>
#include <QStyleOptionGraphicsItem>

static const GenericVectorItemFactory::Entry entry("GridItem", []() -> GenericVectorItem* {
    return new GridItem;
});

GridItem::GridItem(QGraphicsItem* parent)
    : GenericVectorItem(parent)
{
    // Guides lie above it, for the eye and for the mouse.
    setZValue(-1);
    // paint() wants to know which part is due.
    setFlag(ItemUsesExtendedStyleOption);
}

// Geometry

void GridItem::resize(const QSize& size)
{
    if (size == m_size) return;
    prepareGeometryChange();
    m_size = size;
    update();
}

void GridItem::setCountSubdivisions(int subdivisions)
{
    if (subdivisions == m_subdivisions) return;
    m_subdivisions = subdivisions;
    update();
}

void GridItem::setDistanceBetween(int distance)
{
    if (distance == m_distance) return;
    m_distance = distance;
    update();
}

void GridItem::setColor(const QColor& color)
{
    m_color = color;
    update();
}

// Both round halves up, as positions in a document do. Whole numbers keep them exact.

qint64 GridItem::placeOf(qint64 line) const
{
    return (2 * line * m_distance + parts()) / (2 * parts());
}

qint64 GridItem::lineFrom(int place) const
{
    const qint64 width = 2 * qint64(m_distance);
    return std::max<qint64>(1, ((2 * qint64(place) - 1) * parts() + width - 1) / width);
}

QList<int> GridItem::lines(Qt::Orientation orientation) const
{
    QList<int> places;
    if (!hasLines()) return places;
    const int length = orientation == Qt::Vertical ? m_size.width() : m_size.height();
    for (qint64 line = 1; placeOf(line) < length; ++line) places.append(int(placeOf(line)));
    return places;
}

// Snapping

bool GridItem::hasLines() const
{
    // A strip has them in one direction only.
    return m_distance > 0 && placeOf(1) < std::max(m_size.width(), m_size.height());
}

std::pair<int, int> GridItem::neighbours(int place, int length) const
{
    const qint64 next = lineFrom(std::min(place, length));
    return {int(placeOf(next - 1)), int(std::min<qint64>(placeOf(next), length))};
}

QRect GridItem::cellAround(const QPoint& point) const
{
    const auto [left, right] = neighbours(point.x(), m_size.width());
    const auto [top, bottom] = neighbours(point.y(), m_size.height());
    return {left, top, right - left, bottom - top};
}

QList<QPointF> GridItem::nearestNodes(const QPointF& point) const
{
    if (!hasLines()) return {};
    const QRectF cell = cellAround(HVUtils::toPoint4(point));
    return {cell.topLeft(), cell.topRight(), cell.bottomLeft(), cell.bottomRight()};
}

QList<QPointF> GridItem::nearestPointsGridlines(const QPointF& point) const
{
    if (!hasLines()) return {};
    const QPoint whole(int(point.x()), int(point.y()));
    const QRectF cell = cellAround(whole);
    return {QPointF(whole.x(), cell.top()), QPointF(cell.left(), whole.y()),
            QPointF(cell.right(), whole.y()), QPointF(whole.x(), cell.bottom())};
}

QPointF GridItem::snappedPointToGrid(const QPointF& point, double distance, bool* isOnGrid) const
{
    QPointF result = point;
    int near = 0;
    for (const QPointF& node : nearestNodes(point)) {
        if (GuideItem::distancePointToPoint(node, point) > distance) continue;
        result = node;
        ++near;
    }
    if (isOnGrid) *isOnGrid = near > 0;
    if (near < 2) return result;

    int best = INT_MAX;
    for (const QPointF& foot : nearestPointsGridlines(point)) {
        const int length = int(GuideItem::distancePointToPoint(foot, point));
        if (length >= best) continue;
        best = length;
        result = foot;
    }
    return result;
}

Qt::Orientations GridItem::linesAt(const QPointF& point) const
{
    Qt::Orientations lines;
    for (const QPointF& node : nearestNodes(point)) {
        if (node.x() == point.x()) lines |= Qt::Vertical;
        if (node.y() == point.y()) lines |= Qt::Horizontal;
    }
    return lines;
}

// Painting

QRectF GridItem::boundingRect() const
{
    return {0, 0, double(m_size.width()), double(m_size.height())};
}

void GridItem::paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget*)
{
    if (!hasLines()) return;
    const QTransform toScreen = painter->worldTransform();
    const double ratio = painter->device()->devicePixelRatio();
    const QRectF rect = boundingRect();
    const double part = double(m_distance) / double(parts());
    if (toScreen.mapRect(QRectF(0, 0, part, part)).width() * ratio <= 1) {
        // Lines on every pixel.
        painter->fillRect(rect, m_color);
        return;
    }
    const QRectF exposed = option->exposedRect & rect;
    QList<QLineF> lines;
    // Far out many lines fall on one pixel: one of them is enough.
    const auto addLines = [&](double begin, double end, double length, auto lineAt) {
        double lastPixel = -1e9;
        // The pixel of a line may reach into what is exposed behind it.
        for (qint64 number = std::max<qint64>(1, lineFrom(int(begin)) - 1);
             placeOf(number) <= end && placeOf(number) < length; ++number) {
            const QLineF line = toScreen.map(lineAt(placeOf(number)));
            const double pixel = std::floor((line.dx() ? line.y1() : line.x1()) * ratio);
            if (pixel == lastPixel) continue;
            lastPixel = pixel;
            lines.append(line);
        }
    };
    addLines(exposed.top(), exposed.bottom(), rect.height(),
             [&](double y) { return QLineF(0, y, rect.width(), y); });
    addLines(exposed.left(), exposed.right(), rect.width(),
             [&](double x) { return QLineF(x, 0, x, rect.height()); });

    painter->save();
    painter->resetTransform();
    painter->setPen(QPen(m_color, 0));
    painter->drawLines(lines);
    painter->restore();
}

// Stream

QString GridItem::classId() const
{
    return QStringLiteral("GridItem");
}

void GridItem::serialize(QDataStream& stream)
{
    const qint32 part = m_subdivisions > 0 ? m_distance / m_subdivisions : 0;
    stream << qint32(m_subdivisions) << qint32(m_distance) << part << m_size << m_color;
}

void GridItem::deserialize(QDataStream& stream)
{
    qint32 subdivisions = 0, distance = 0, part = 0;
    QSize size;
    QColor color;
    stream >> subdivisions >> distance >> part >> size >> color;
    if (stream.status() != QDataStream::Ok) return;
    prepareGeometryChange();
    m_subdivisions = subdivisions;
    m_distance = std::min(distance, LARGEST_DISTANCE);
    m_size = size;
    m_color = color;
    setPos(0, 0);
    update();
}

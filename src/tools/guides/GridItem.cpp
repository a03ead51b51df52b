#include "tools/guides/GridItem.h"

#include "hv_utils/hvu_rounding.h"
#include "tools/guides/GuideItem.h"
#include "vector/GenericVectorItemFactory.h"

#include <QPainter>
#include <QStyleOptionGraphicsItem>

static const GenericVectorItemFactory::Entry entry("GridItem", []() -> GenericVectorItem* {
    return new GridItem;
});

namespace {

/// The two lines, or the line and the document's edge, between which `pos` lies.
std::pair<int, int> neighbours(int pos, int step, int length)
{
    const int next = std::max(1, (std::min(pos, length) + step - 1) / step) * step;
    return {next - step, std::min(next, length)};
}

} // namespace

GridItem::GridItem(QGraphicsItem* parent)
    : GenericVectorItem(parent)
{
    // Guides lie above it, for the eye and for the mouse.
    setZValue(-1);
    // paint() wants to know which part is due.
    setFlag(ItemUsesExtendedStyleOption);
}

// Geometry

void GridItem::buildGrid()
{
    prepareGeometryChange();
    if (m_subdivisions != 0) m_step = m_distance / m_subdivisions;
    update();
}

void GridItem::resize(const QSize& size)
{
    if (size == m_size) return;
    prepareGeometryChange();
    m_size = size;
    buildGrid();
}

void GridItem::setCountSubdivisions(int subdivisions)
{
    if (subdivisions == m_subdivisions) return;
    m_subdivisions = subdivisions;
    buildGrid();
}

void GridItem::setDistanceBetween(int distance)
{
    if (distance == m_distance) return;
    m_distance = distance;
    buildGrid();
}

void GridItem::setColor(const QColor& color)
{
    m_color = color;
    update();
}

QList<int> GridItem::lines(Qt::Orientation orientation) const
{
    QList<int> places;
    if (m_subdivisions == 0 || m_step <= 0) return places;
    const int length = orientation == Qt::Vertical ? m_size.width() : m_size.height();
    for (int place = m_step; place < length; place += m_step) places.append(place);
    return places;
}

// Snapping

bool GridItem::hasLines() const
{
    // A strip has them in one direction only.
    return m_subdivisions != 0 && m_step > 0 &&
           (m_step < m_size.width() || m_step < m_size.height());
}

QRect GridItem::cellAround(const QPoint& point) const
{
    const auto [left, right] = neighbours(point.x(), m_step, m_size.width());
    const auto [top, bottom] = neighbours(point.y(), m_step, m_size.height());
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

QPointF GridItem::snappedPointToGrid(const QPointF& point, double distance) const
{
    QPointF result = point;
    int near = 0;
    for (const QPointF& node : nearestNodes(point)) {
        if (GuideItem::distancePointToPoint(node, point) > distance) continue;
        result = node;
        ++near;
    }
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

// Painting

QRectF GridItem::boundingRect() const
{
    return {0, 0, double(m_size.width()), double(m_size.height())};
}

void GridItem::paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget*)
{
    if (m_subdivisions == 0 || m_step <= 0) return;
    const QTransform toScreen = painter->worldTransform();
    const double ratio = painter->device()->devicePixelRatio();
    const QRectF rect = boundingRect();
    if (toScreen.mapRect(QRectF(0, 0, m_step, m_step)).width() * ratio <= 1) {
        // Lines on every pixel.
        painter->fillRect(rect, m_color);
        return;
    }
    const QRectF exposed = option->exposedRect & rect;
    QList<QLineF> lines;
    // Far out many lines fall on one pixel: one of them is enough.
    const auto addLines = [&](double begin, double end, double length, auto lineAt) {
        double lastPixel = -1e9;
        for (int at = std::max(1, int(begin) / m_step) * m_step; at <= end && at < length;
             at += m_step) {
            const QLineF line = toScreen.map(lineAt(at));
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
    stream << qint32(m_subdivisions) << qint32(m_distance) << qint32(m_step) << m_size << m_color;
}

void GridItem::deserialize(QDataStream& stream)
{
    qint32 subdivisions = 0, distance = 0, step = 0;
    QSize size;
    QColor color;
    stream >> subdivisions >> distance >> step >> size >> color;
    if (stream.status() != QDataStream::Ok) return;
    prepareGeometryChange();
    m_subdivisions = subdivisions;
    m_distance = distance;
    m_step = step;
    m_size = size;
    m_color = color;
    setPos(0, 0);
    buildGrid();
}

#include "tools/guides/Grid.h"

#include "hv_utils/hvu_rounding.h"
#include "hv_utils/hvu_stream.h"
#include "tools/PaintMouseEvent.h"
#include "tools/guides/GuideItem.h"
#include "tools/guides/VectorPaintTargetPrivate.h"

Grid::Grid(VectorPaintTargetPrivate* target)
{
    m_item.setCountSubdivisions(DEFAULT_SUBDIVISIONS);
    m_item.setDistanceBetween(DEFAULT_DISTANCE);
    setSceneTarget(target);
}

void Grid::setSceneTarget(VectorPaintTargetPrivate* target)
{
    if (!target) return;
    m_target = target;
    connect(target, &VectorPaintTargetPrivate::changed, this, &Grid::serialize);
}

void Grid::setVisible(bool visible)
{
    m_visible = visible;
    if (!m_target || visible == bool(m_item.scene())) return;
    if (visible) {
        m_target->addGenericItem(&m_item);
    } else {
        m_target->removeGenericItem(&m_item);
    }
}

PaintMouseEvent Grid::filteredEvent(const PaintMouseEvent& event)
{
    PaintMouseEvent result = event;
    if (m_item.isOnEveryPixel()) {
        // Frames go to the nearest corner, which may be the next pixel's. Strokes hit their own.
        const QPointF corner = HVUtils::toPoint4(event.overlayPos());
        if (GuideItem::distancePointToPoint(corner, event.overlayPos()) <= snapDistance())
            result.setOverlayPos(corner);
        return result;
    }
    bool isOnGrid = false;
    const QPointF place = m_item.snappedPointToGrid(event.overlayPos(), snapDistance(), &isOnGrid);
    if (isOnGrid)
        result.moveOnto(m_item.linesAt(place), place, m_item.boundingRect().bottomRight());
    return result;
}

QByteArray Grid::serialize()
{
    QByteArray bytes;
    HVUtils::OutStream stream(&bytes);
    m_item.serialize(stream);
    stream << m_offsetSnapping << m_visible << isOn();
    emit serialized(bytes);
    return bytes;
}

void Grid::deserialize(QByteArray bytes)
{
    HVUtils::InStream stream(bytes);
    double offsetSnapping = 0;
    bool visible = false, snapping = false;
    m_item.deserialize(stream);
    stream >> offsetSnapping >> visible >> snapping;
    if (stream.status() != QDataStream::Ok) return;
    m_offsetSnapping = offsetSnapping;
    m_visible = visible;
    setState(snapping);
}

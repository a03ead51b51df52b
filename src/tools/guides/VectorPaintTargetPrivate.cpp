#include "tools/guides/VectorPaintTargetPrivate.h"

#include "hv_utils/hvu_rounding.h"
#include "tools/PaintChain.h"
#include "vector/GenericVectorItem.h"

VectorPaintTargetPrivate::VectorPaintTargetPrivate()
    : m_passing(emptyOverlay())
{
    m_scene.setSceneRect(0, 0, 0, 0);
    connect(&m_scene, &QGraphicsScene::changed, this, &VectorPaintTargetPrivate::updateChain);
}

void VectorPaintTargetPrivate::addGenericItem(GenericVectorItem* item)
{
    m_scene.addGenericItem(item);
}

void VectorPaintTargetPrivate::removeGenericItem(GenericVectorItem* item)
{
    m_scene.removeGenericItem(item);
    updateChain({sceneRect()});
}

QGraphicsItem* VectorPaintTargetPrivate::itemAt(const QPointF& pos,
                                                const QTransform& transform) const
{
    return m_scene.itemAt(pos, transform);
}

bool VectorPaintTargetPrivate::event(QEvent* event)
{
    return event->isPointerEvent() ? m_scene.event(event) : QObject::event(event);
}

void VectorPaintTargetPrivate::setSceneRect(QRectF rect)
{
    m_scene.setSceneRect(rect);
    updateChain({rect});
}

void VectorPaintTargetPrivate::updateChain(QList<QRectF> region)
{
    m_affected.clear();
    for (const QRectF& rect : region) m_affected.append(HVUtils::toRect4(rect));
    if (paintChain()) paintChain()->updateChain();
    emit changed();
}

QByteArray VectorPaintTargetPrivate::vectorInput()
{
    // Without guides and grid nobody pays for them.
    if (items().isEmpty()) return m_passing;
    return joinedOverlays(m_passing, m_scene.serealize(0));
}

void VectorPaintTargetPrivate::vectorChain(const QByteArray& data, const QRect& rect)
{
    m_passing = data;
    m_affected.append(rect);
}

QByteArray VectorPaintTargetPrivate::vectorOutput()
{
    m_affected.clear();
    return vectorInput();
}

#include "tools/PaintMouseEvent.h"

#include "hv_utils/hvu_rounding.h"

PaintMouseEvent::PaintMouseEvent(const QMouseEvent& event)
    : QMouseEvent(event)
    , m_pos(HVUtils::toPoint4(event.position()))
    , m_realPos(event.position())
{
}

void PaintMouseEvent::setPosF(const QPointF& pos)
{
    const bool accepted = isAccepted();
    const quint64 time = timestamp();
    const QMouseEvent moved(type(), pos, scenePosition(), globalPosition(), button(), buttons(),
                            modifiers(), pointingDevice());
    QMouseEvent::operator=(moved);
    setAccepted(accepted);
    setTimestamp(time);
    m_pos = HVUtils::toPoint4(pos);
}

void PaintMouseEvent::moveOnto(Qt::Orientations lines, const QPointF& place, const QPointF& end)
{
    QPointF pos = posF();
    if (lines & Qt::Vertical) {
        m_toOverlay.setX(place.x() == end.x());
        pos.setX(place.x() - m_toOverlay.x());
    }
    if (lines & Qt::Horizontal) {
        m_toOverlay.setY(place.y() == end.y());
        pos.setY(place.y() - m_toOverlay.y());
    }
    setPosF(pos);
}

QPoint PaintMouseEvent::corner() const
{
    // What attracts may lie a rounding error beyond.
    constexpr double HAIR = 1e-6;
    const QPointF place = overlayPos() + QPointF(HAIR, HAIR);
    return {int(std::floor(place.x())), int(std::floor(place.y()))};
}

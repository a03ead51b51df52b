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

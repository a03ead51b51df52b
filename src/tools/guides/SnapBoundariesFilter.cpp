#include "tools/guides/SnapBoundariesFilter.h"

#include "tools/PaintMouseEvent.h"

namespace {

double snapped(double value, double first, double last, double distance)
{
    if (value - first < distance) value = first;
    return std::abs(value - last) < distance ? last : value;
}

} // namespace

PaintMouseEvent SnapBoundariesFilter::filteredEvent(const PaintMouseEvent& event)
{
    const auto onEdges = [this](const QPointF& pos, const QPoint& last) {
        return QPointF(snapped(pos.x(), m_document.left(), last.x(), snapDistance()),
                       snapped(pos.y(), m_document.top(), last.y(), snapDistance()));
    };
    const QPoint lastPixel = m_document.bottomRight();
    const QPointF pos = onEdges(event.posF(), lastPixel);
    PaintMouseEvent result = event;
    result.setPosF(pos);
    result.setOverlayPos(onEdges(event.overlayPos(), lastPixel + QPoint(1, 1)));
    result.setRealPos(pos * viewScale());
    return result;
}

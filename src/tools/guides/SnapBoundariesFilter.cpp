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
    const double distance = snapDistance();
    const QPointF pos(snapped(event.posF().x(), m_document.left(), m_document.right(), distance),
                      snapped(event.posF().y(), m_document.top(), m_document.bottom(), distance));
    PaintMouseEvent result = event;
    result.setPosF(pos);
    result.setRealPos(pos * viewScale());
    return result;
}

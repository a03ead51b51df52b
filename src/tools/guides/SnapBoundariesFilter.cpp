#include "tools/guides/SnapBoundariesFilter.h"

#include "tools/PaintMouseEvent.h"

PaintMouseEvent SnapBoundariesFilter::filteredEvent(const PaintMouseEvent& event)
{
    QPointF pos = event.posF();
    QPointF place = event.overlayPos();
    const auto snap = [this](double* pixel, double* corner, int begin, int end) {
        if (*corner - begin < snapDistance()) *pixel = *corner = begin;
        if (std::abs(*corner - end) >= snapDistance()) return;
        *corner = end;
        *pixel = end - 1;
    };
    snap(&pos.rx(), &place.rx(), m_document.left(), m_document.right() + 1);
    snap(&pos.ry(), &place.ry(), m_document.top(), m_document.bottom() + 1);
    PaintMouseEvent result = event;
    result.setPosF(pos);
    result.setOverlayPos(place);
    result.setRealPos(pos * viewScale());
    return result;
}

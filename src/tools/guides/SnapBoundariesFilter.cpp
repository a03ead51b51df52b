#include "tools/guides/SnapBoundariesFilter.h"

#include "tools/PaintMouseEvent.h"

PaintMouseEvent SnapBoundariesFilter::filteredEvent(const PaintMouseEvent& event)
{
    const QRectF picture = m_document;
    QPointF place = event.overlayPos();
    Qt::Orientations lines;
    const auto snap = [&](Qt::Orientation line, double* at, double begin, double end) {
        const bool isLast = std::abs(*at - end) < snapDistance();
        if (!isLast && *at - begin >= snapDistance()) return;
        *at = isLast ? end : begin;
        lines |= line;
    };
    snap(Qt::Vertical, &place.rx(), picture.left(), picture.right());
    snap(Qt::Horizontal, &place.ry(), picture.top(), picture.bottom());
    PaintMouseEvent result = event;
    result.moveOnto(lines, place, picture.bottomRight());
    result.setRealPos(result.posF() * viewScale());
    return result;
}

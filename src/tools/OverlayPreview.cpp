#include "tools/OverlayPreview.h"

#include "tools/VectorPaintChain.h"
#include "vector/VectorLayer.h"

void OverlayPreview::show(const QByteArray& overlay, const QRect& area)
{
    if (!m_canvas || overlay == m_overlay) return;
    m_overlay = overlay;
    replace(overlay, area);
}

void OverlayPreview::clear()
{
    if (!m_canvas || m_overlay.isNull()) return;
    m_overlay = QByteArray();
    replace(emptyOverlay(), QRect());
}

void OverlayPreview::replace(const QByteArray& overlay, const QRect& area)
{
    m_canvas->commitVector(overlay, area | std::exchange(m_area, area));
    m_canvas->updateChain();
}

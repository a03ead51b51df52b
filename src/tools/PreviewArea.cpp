#include "tools/PreviewArea.h"

#include "tools/PaintChain.h"

#include <utility>

namespace {

/// In large tiles, so that thousands of moves leave a simple region.
QRect tiled(const QRect& rect)
{
    constexpr int SIDE = 256;
    const auto floor = [](int place) { return place & ~(SIDE - 1); };
    return {QPoint(floor(rect.left()), floor(rect.top())),
            QPoint(floor(rect.right()) + SIDE - 1, floor(rect.bottom()) + SIDE - 1)};
}

} // namespace

void PreviewArea::show(PaintChain* canvas, const QImage& image, const QRect& rect)
{
    const QRect visible = rect & canvas->documentRect();
    if (!visible.isEmpty()) m_tiles += tiled(visible);
    canvas->commit(image, rect);
}

void PreviewArea::wipe(PaintChain* canvas, const QRect& renewed)
{
    const QRegion tiles = std::exchange(m_tiles, {});
    if (!canvas || tiles.isEmpty()) return;
    const QRegion area = (tiles & canvas->documentRect()) - renewed;
    if (area.isEmpty()) return;
    const QImage layer = canvas->topTarget();
    for (const QRect& rect : area) canvas->commit(layer.copy(rect), rect);
    canvas->updateChain();
}

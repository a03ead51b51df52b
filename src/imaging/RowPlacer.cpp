#include "imaging/RowPlacer.h"

#include "imaging/PictureFile.h"

#include <cstring>

namespace imaging {

namespace {

constexpr int PIXEL = 4;

void placeTurned(const QByteArray& rows, int top, int width, const Placement& place, quint8* target)
{
    // Blocks keep a picture that lies on its side within the cache.
    constexpr int BLOCK = 128;
    const int count = int(rows.size() / PIXEL / width);
    for (int left = 0; left < width; left += BLOCK) {
        const int columns = qMin(BLOCK, width - left);
        for (int y = 0; y < count; ++y) {
            const char* source = rows.constData() + (qsizetype(y) * width + left) * PIXEL;
            quint8* pixel =
                target + PIXEL * (place.first + left * place.xStep + (top + y) * place.yStep);
            for (int x = 0; x < columns; ++x, source += PIXEL, pixel += PIXEL * place.xStep)
                std::memcpy(pixel, source, PIXEL);
        }
    }
}

} // namespace

Placement placement(int orientation, int width, int height)
{
    const qsizetype right = width - 1;
    const qsizetype bottom = height - 1;
    const qsizetype line = isTurned(orientation) ? height : width;
    switch (orientation) {
    case 2:
        return {right, -1, line};
    case 3:
        return {right + bottom * line, -1, -line};
    case 4:
        return {bottom * line, 1, -line};
    case 5:
        return {0, line, 1};
    case 6:
        return {bottom, line, -1};
    case 7:
        return {bottom + right * line, -line, -1};
    case 8:
        return {right * line, -line, 1};
    default:
        return {0, 1, line};
    }
}

RowPlacer::RowPlacer(GFL_BITMAP* picture, const QSize& stored, int orientation)
    : m_target(picture->data)
    , m_width(stored.width())
    , m_placement(placement(orientation, stored.width(), stored.height()))
{
}

void RowPlacer::place(const QByteArray& rows, int top)
{
    m_work.start([=, this] {
        if (m_placement.xStep == 1 && m_placement.first == 0) {
            std::memcpy(m_target + PIXEL * top * m_placement.yStep, rows.constData(),
                        size_t(rows.size()));
        } else {
            placeTurned(rows, top, m_width, m_placement, m_target);
        }
    });
}

} // namespace imaging

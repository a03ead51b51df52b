#include "tools/paint/StretchImage.h"

#include <QDebug>
#include <QPainter>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>

namespace {

/// So far a stroke may go on outside before the image has to stretch again.
constexpr int MARGIN = 1000;

constexpr int TILE_SIDE = 128;

QRect tilesAround(const QRect& rect)
{
    const auto begin = [](int value) {
        return int(std::floor(double(value) / TILE_SIDE)) * TILE_SIDE;
    };
    return QRect(QPoint(begin(rect.left()), begin(rect.top())),
                 QPoint(begin(rect.right()) + TILE_SIDE - 1, begin(rect.bottom()) + TILE_SIDE - 1));
}

/// Transparent pixels. The system gives out zeroed memory page by page when it is first used, so
/// nothing is filled here.
QImage untouchedImage(const QSize& size)
{
    constexpr int BYTES = 4;
    const qsizetype step = qsizetype(size.width()) * BYTES;
    void* memory = std::calloc(size_t(size.height()), size_t(step));
    if (!memory) return {};
    return QImage(static_cast<uchar*>(memory), size.width(), size.height(), step,
                  QImage::Format_ARGB32_Premultiplied, std::free, memory);
}

/// Gives each pixel a part of what it still lacks: `share`, of 2^32, for each step of the dab's
/// alpha. Four go at once, since the compiler has instructions for so many.
void cover(QRgb* row, const QRgb* dab, int width, quint32 share)
{
    constexpr int AT_ONCE = 4;
    const auto covered = [&](int x) {
        return row[x] + QRgb(quint64(~row[x]) * (qAlpha(dab[x]) * share) >> 32);
    };
    int x = 0;
    for (; x + AT_ONCE <= width; x += AT_ONCE) {
        QRgb pixels[AT_ONCE];
        for (int i = 0; i < AT_ONCE; ++i) pixels[i] = covered(x + i);
        std::copy_n(pixels, AT_ONCE, row + x);
    }
    for (; x < width; ++x) row[x] = covered(x);
}

} // namespace

bool StretchImage::ensureRects(const QList<QRect>& needed)
{
    QRect bounds;
    for (const QRect& rect : needed) bounds |= rect;
    if ((m_image.isNull() || !m_rect.contains(bounds)) && !stretchTo(bounds)) return false;
    m_paintedRect |= bounds;
    for (const QRect& rect : needed) m_paintedTiles += tilesAround(rect);
    return true;
}

void StretchImage::lay(const QImage& dab, const QPoint& place, double opacity)
{
    const QPoint corner = toImage(place);
    if (opacity == 1) {
        QPainter(&m_image).drawImage(corner, dab);
        return;
    }
    const auto share = quint32(opacity / 255 * std::numeric_limits<quint32>::max());
    const QRect area = QRect(corner, dab.size()) & m_image.rect();
    const QPoint inDab = area.topLeft() - corner;
    for (int y = 0; y < area.height(); ++y) {
        auto* row = reinterpret_cast<QRgb*>(m_image.scanLine(area.top() + y));
        const auto* dabRow = reinterpret_cast<const QRgb*>(dab.constScanLine(inDab.y() + y));
        cover(row + area.left(), dabRow + inDab.x(), area.width(), share);
    }
}

bool StretchImage::stretchTo(const QRect& needed)
{
    const QRect grown = m_rect.contains(needed)
                            ? m_rect
                            : m_rect | needed.adjusted(-MARGIN, -MARGIN, MARGIN, MARGIN);
    QImage image = untouchedImage(grown.size());
    if (image.isNull()) {
        qWarning() << "No memory for a stroke of" << grown.size();
        return false;
    }
    QPainter painter(&image);
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    for (const QRect& part : paintedRegion())
        painter.drawImage(part.topLeft() - grown.topLeft(), m_image,
                          part.translated(-m_rect.topLeft()));
    painter.end();
    m_image = image;
    m_rect = grown;
    return true;
}

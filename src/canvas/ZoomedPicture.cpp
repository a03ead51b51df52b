#include "canvas/ZoomedPicture.h"

#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_parallel.h"
#include "hv_utils/hvu_rects.h"
#include "hv_utils/hvu_rounding.h"
#include "style/HVStyleValues.h"

#include <QPainter>

using namespace HVUtils;

namespace {

/// In document pixels: a cell is then as many screen pixels wide as the zoom has percent.
constexpr int CELL_SIZE = 100;

QBrush groundBrush()
{
    const QImage tile = HVStyleValues::image("background");
    return tile.isNull() ? QBrush(Qt::white) : QBrush(tile);
}

} // namespace

ZoomedPicture::ZoomedPicture(const QImage* document)
    : m_document(document)
    , m_ground(groundBrush())
{
}

void ZoomedPicture::setZoom(int percent, const QSize& size)
{
    m_percent = percent;
    m_size = size;
    m_reduced = QImage();
}

void ZoomedPicture::draw(QPainter* painter, const QRect& rect, double ratio)
{
    if (m_percent >= 100) {
        drawEnlarged(painter, rect, ratio);
    } else {
        drawReduced(painter, rect, ratio);
    }
}

int ZoomedPicture::begin(int pixel, double ratio) const
{
    return roundHalfUp(double(pixel) * m_percent * ratio / 100);
}

int ZoomedPicture::pixelAt(int screenPixel, double ratio) const
{
    const int pixel = int(std::floor(screenPixel * 100 / (m_percent * ratio)));
    // It may begin half a pixel of the screen before its corner.
    return begin(pixel + 1, ratio) > screenPixel ? pixel : pixel + 1;
}

QPointF ZoomedPicture::placeAt(const QPointF& point, double ratio) const
{
    if (m_percent < 100) return point * 100 / m_percent;
    const auto place = [&](double at) {
        const int pixel = pixelAt(int(std::floor(at * ratio)), ratio);
        const int first = begin(pixel, ratio);
        return pixel + (at * ratio - first) / (begin(pixel + 1, ratio) - first);
    };
    return {place(point.x()), place(point.y())};
}

void ZoomedPicture::drawEnlarged(QPainter* painter, const QRect& rect, double ratio) const
{
    painter->fillRect(rect, m_ground);
    const bool isWhole = ratio == std::floor(ratio);
    if (m_percent == 100) {
        // Letters would have strokes of uneven width where the screen itself enlarges by a part.
        painter->setRenderHint(QPainter::SmoothPixmapTransform, !isWhole);
        painter->drawImage(0, 0, *m_document);
        return;
    }
    // Where it does so by quarters, every fourth place is a whole pixel of the screen.
    const int step = isWhole ? 1 : 4;
    const QPoint corner(rect.left() / step * step, rect.top() / step * step);
    const QPoint first = toPoint4(QPointF(corner) * ratio);
    const auto length = [&](int from, int end, int documentSize) {
        return std::min(int(std::ceil(end * ratio)), begin(documentSize, ratio)) - from;
    };
    QImage part(length(first.x(), rect.right() + 1, m_document->width()),
                length(first.y(), rect.bottom() + 1, m_document->height()), m_document->format());
    QList<int> columns(part.width());
    for (int x = 0; x < part.width(); ++x) columns[x] = pixelAt(first.x() + x, ratio);
    const auto enlarge = [&](QImage* band, int top) {
        for (int y = 0; y < band->height(); ++y) {
            const int row = pixelAt(first.y() + top + y, ratio);
            const auto* pixels = reinterpret_cast<const QRgb*>(m_document->constScanLine(row));
            auto* line = reinterpret_cast<QRgb*>(band->scanLine(y));
            for (int x = 0; x < band->width(); ++x) line[x] = pixels[columns[x]];
        }
    };
    drawInBands(&part, part.rect(), largeBand(part.width()), enlarge);
    part.setDevicePixelRatio(ratio);
    painter->drawImage(corner, part);
}

void ZoomedPicture::drawReduced(QPainter* painter, const QRect& rect, double ratio)
{
    const QSize size(int(std::ceil(m_size.width() * ratio)),
                     int(std::ceil(m_size.height() * ratio)));
    if (m_reduced.size() != size) {
        m_reduced = QImage(size, QImage::Format_RGB32);
        m_reduced.setDevicePixelRatio(ratio);
        m_freshCells = QBitArray(cellColumns() * ((m_document->height() - 1) / CELL_SIZE + 1));
    }
    const QRect reach = rect.adjusted(-1, -1, 1, 1) & QRect(QPoint(0, 0), m_size);
    renewCells(QRect(QPoint(reach.left() / m_percent, reach.top() / m_percent),
                     QPoint(reach.right() / m_percent, reach.bottom() / m_percent)));
    painter->drawImage(0, 0, m_reduced);
}

int ZoomedPicture::cellColumns() const
{
    return (m_document->width() - 1) / CELL_SIZE + 1;
}

void ZoomedPicture::markChanged(const QRect& documentRect)
{
    const QRect changed = documentRect & m_document->rect();
    if (m_reduced.isNull() || changed.isEmpty()) return;
    const int columns = cellColumns();
    const int first = changed.left() / CELL_SIZE;
    const int last = changed.right() / CELL_SIZE;
    for (int y = changed.top() / CELL_SIZE; y <= changed.bottom() / CELL_SIZE; ++y)
        m_freshCells.fill(false, y * columns + first, y * columns + last + 1);
}

void ZoomedPicture::renewCells(const QRect& cells)
{
    const int columns = cellColumns();
    QList<QPoint> stale;
    for (int y = cells.top(); y <= cells.bottom(); ++y) {
        for (int x = cells.left(); x <= cells.right(); ++x) {
            if (!m_freshCells.testBit(y * columns + x)) stale.append({x, y});
            m_freshCells.setBit(y * columns + x);
        }
    }
    uchar* bits = m_reduced.bits();
    const auto renew = [&](int index) { renewCell(stale.at(index), bits); };
    constexpr int worthThreads = 16;
    if (stale.size() < worthThreads) {
        for (int i = 0; i < stale.size(); ++i) renew(i);
    } else {
        inParallel(int(stale.size()), renew);
    }
}

void ZoomedPicture::renewCell(const QPoint& cell, uchar* reducedBits) const
{
    const double ratio = m_reduced.devicePixelRatio();
    const auto corner = [&](const QPoint& at) { return toPoint4(QPointF(at * m_percent) * ratio); };
    const QRect source = QRect(cell * CELL_SIZE, QSize(CELL_SIZE, CELL_SIZE)) & m_document->rect();
    const QRect target =
        QRect(corner(cell), corner(cell + QPoint(1, 1)) - QPoint(1, 1)) & m_reduced.rect();
    QImage reduced(reducedBits + target.top() * m_reduced.bytesPerLine() + target.left() * 4,
                   target.width(), target.height(), m_reduced.bytesPerLine(), m_reduced.format());
    QPainter painter(&reduced);
    painter.translate(-target.topLeft());
    painter.scale(ratio, ratio);
    painter.fillRect(QRectF(QPointF(target.topLeft()) / ratio, QSizeF(target.size()) / ratio),
                     m_ground);
    painter.resetTransform();
    painter.drawImage(0, 0,
                      partOf(*m_document, source)
                          .scaled(target.size(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
}

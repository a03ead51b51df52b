#include "canvas/ZoomedPicture.h"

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

void ZoomedPicture::drawEnlarged(QPainter* painter, const QRect& rect, double ratio) const
{
    // Cell by cell, since a cell ends on a whole screen pixel at every zoom (four of them do where
    // the screen itself enlarges by quarters): a part that is painted alone then shows each
    // document pixel exactly where the rest of the picture has it.
    const int count = ratio == std::floor(ratio) ? 1 : 4;
    const int step = m_percent * count;
    const QSize side(CELL_SIZE * count, CELL_SIZE * count);
    painter->fillRect(rect, m_ground);
    // At full size letters would have strokes of uneven width there.
    painter->setRenderHint(QPainter::SmoothPixmapTransform, count > 1 && m_percent == 100);
    for (int y = rect.top() / step; y <= rect.bottom() / step; ++y) {
        for (int x = rect.left() / step; x <= rect.right() / step; ++x) {
            const QRect source = QRect(QPoint(x, y) * side.width(), side) & m_document->rect();
            painter->drawImage(source * (m_percent / 100.0), *m_document, source);
        }
    }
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
    const QImage pixels(m_document->constScanLine(source.top()) + source.left() * 4, source.width(),
                        source.height(), m_document->bytesPerLine(), m_document->format());
    QImage reduced(reducedBits + target.top() * m_reduced.bytesPerLine() + target.left() * 4,
                   target.width(), target.height(), m_reduced.bytesPerLine(), m_reduced.format());
    QPainter painter(&reduced);
    painter.translate(-target.topLeft());
    painter.scale(ratio, ratio);
    painter.fillRect(QRectF(QPointF(target.topLeft()) / ratio, QSizeF(target.size()) / ratio),
                     m_ground);
    painter.resetTransform();
    painter.drawImage(
        0, 0, pixels.scaled(target.size(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
}

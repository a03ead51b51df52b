#include "canvas/ZoomedPicture.h"

#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_parallel.h"
#include "hv_utils/hvu_rects.h"
#include "hv_utils/hvu_rounding.h"
#include "style/HVStyleValues.h"

#include <QPainter>

using namespace HVUtils;

namespace {

/// In document pixels: a cell is then as many units of the widget wide as the zoom has percent.
constexpr int CELL_SIZE = 100;

QBrush groundBrush()
{
    const QImage tile = HVStyleValues::image("background");
    return tile.isNull() ? QBrush(Qt::white) : QBrush(tile);
}

QBrush enlarged(QBrush brush, double ratio)
{
    brush.setTransform(QTransform::fromScale(ratio, ratio));
    return brush;
}

/// The column or row of the document that a pixel of the screen shows: what lies under its middle,
/// and of two the first. `scale` pixels of the screen are as wide as one of the document.
int pixelAt(int screenPixel, double scale)
{
    constexpr double MIDDLE = 0.499999;
    return int(std::floor((screenPixel + MIDDLE) / scale));
}

/// The same of a picture of some length, after which the widget may end by a pixel.
int pixelAt(int screenPixel, double scale, int length)
{
    return std::clamp(pixelAt(screenPixel, scale), 0, length - 1);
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

QSize ZoomedPicture::sizeOnScreen(double ratio) const
{
    return {int(std::ceil(m_size.width() * ratio)), int(std::ceil(m_size.height() * ratio))};
}

QPointF ZoomedPicture::placeAt(const QPointF& point, double ratio) const
{
    const double scale = m_percent * ratio / 100;
    // Whole pixels of the screen come back from the widget's units with a rounding error.
    constexpr double HAIR = 0.05;
    // Only as far from the exact place as the shown pixel wants it: lines stay straight.
    constexpr double WITHIN = 0.999;
    const auto place = [&](double at) {
        if (std::abs(at - std::round(at)) < HAIR) at = std::round(at);
        if (scale < 1) return at / scale;
        const int pixel = pixelAt(int(std::floor(at)), scale);
        return std::clamp(at / scale, double(pixel), pixel + WITHIN);
    };
    return {place(point.x()), place(point.y())};
}

void ZoomedPicture::drawEnlarged(QPainter* painter, const QRect& rect, double ratio) const
{
    painter->fillRect(rect, enlarged(m_ground, ratio));
    const double scale = m_percent * ratio / 100;
    if (scale == 1) {
        painter->drawImage(rect.topLeft(), *m_document, rect);
        return;
    }
    if (m_percent == 100 && ratio != std::floor(ratio)) {
        // Letters would have strokes of uneven width where the screen itself enlarges by a part.
        painter->setRenderHint(QPainter::SmoothPixmapTransform);
        painter->drawImage(QRect(QPoint(0, 0), sizeOnScreen(ratio)), *m_document);
        return;
    }
    QList<int> columns(rect.width());
    for (int x = 0; x < rect.width(); ++x)
        columns[x] = pixelAt(rect.left() + x, scale, m_document->width());
    QImage part(rect.size(), m_document->format());
    const auto enlarge = [&](QImage* band, int top) {
        for (int y = 0; y < band->height(); ++y) {
            const int row = pixelAt(rect.top() + top + y, scale, m_document->height());
            const auto* pixels = reinterpret_cast<const QRgb*>(m_document->constScanLine(row));
            auto* line = reinterpret_cast<QRgb*>(band->scanLine(y));
            for (int x = 0; x < band->width(); ++x) line[x] = pixels[columns[x]];
        }
    };
    drawInBands(&part, part.rect(), largeBand(part.width()), enlarge);
    painter->drawImage(rect.topLeft(), part);
}

void ZoomedPicture::drawReduced(QPainter* painter, const QRect& rect, double ratio)
{
    if (m_reduced.size() != sizeOnScreen(ratio)) {
        m_reduced = QImage(sizeOnScreen(ratio), QImage::Format_RGB32);
        m_reduced.setDevicePixelRatio(ratio);
        m_freshCells = QBitArray(cellColumns() * ((m_document->height() - 1) / CELL_SIZE + 1));
    }
    const QRect reach = rect.adjusted(-1, -1, 1, 1) & m_reduced.rect();
    const auto cellAt = [&](const QPoint& point) {
        const double scale = m_percent * ratio / 100;
        return QPoint(pixelAt(point.x(), scale, m_document->width()) / CELL_SIZE,
                      pixelAt(point.y(), scale, m_document->height()) / CELL_SIZE);
    };
    renewCells(QRect(cellAt(reach.topLeft()), cellAt(reach.bottomRight())));
    const QRect part = rect & m_reduced.rect();
    painter->drawImage(part, m_reduced, part);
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
    QRect target(corner(cell), corner(cell + QPoint(1, 1)) - QPoint(1, 1));
    // The widget may end a pixel after the picture.
    if (source.right() == m_document->width() - 1) target.setRight(m_reduced.width() - 1);
    if (source.bottom() == m_document->height() - 1) target.setBottom(m_reduced.height() - 1);
    QImage reduced(reducedBits + target.top() * m_reduced.bytesPerLine() + target.left() * 4,
                   target.width(), target.height(), m_reduced.bytesPerLine(), m_reduced.format());
    QPainter painter(&reduced);
    painter.translate(-target.topLeft());
    painter.fillRect(target, enlarged(m_ground, ratio));
    painter.drawImage(target.topLeft(),
                      partOf(*m_document, source)
                          .scaled(target.size(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
}

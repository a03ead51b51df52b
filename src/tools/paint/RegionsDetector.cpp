#include "tools/paint/RegionsDetector.h"

#include "hv_utils/MarchingSquares.h"
#include "hv_utils/hvu_image.h"

#include <QPainter>
#include <QPolygon>

namespace {

/// How much of each colour a lit pupil has.
constexpr double RED = 0.513;
constexpr double BLUE = 0.193;

QRect boundingRect(const QList<QPoint>& region)
{
    return QPolygon(region).boundingRect();
}

/// The outline around a region's pixels, as large as the region at most 64 x 64.
QPainterPath contourOf(const QList<QPoint>& region)
{
    const QRect box = boundingRect(region);
    const QPolygon polygon = QPolygon(region).translated(QPoint(1, 1) - box.topLeft());
    QImage drawing = HVUtils::transparentImage(box.size() + QSize(2, 2));
    QPainter painter(&drawing);
    painter.setPen(Qt::red);
    painter.drawPolygon(polygon);
    painter.end();
    QPainterPath contour = MarchingSquares::buildPath(drawing, polygon.first(),
                                                      {qRgb(255, 0, 0), MarchingSquares::Red, 0});

    constexpr double LARGEST = 64;
    const QRect size = contour.boundingRect().toAlignedRect();
    if (size.width() + size.height() <= LARGEST) return contour;
    contour = QTransform::fromScale(LARGEST / size.width(), LARGEST / size.height()).map(contour);
    return contour.translated(QPointF(1, 1) - contour.boundingRect().topLeft());
}

} // namespace

bool IsRed::operator()(QRgb pixel) const
{
    if (qAlpha(pixel) == 0) return false;
    const int tolerance = 2 * (sensitivity - 50);
    const int red = int(qRed(pixel) * RED);
    return qGreen(pixel) - tolerance <= red && int(qBlue(pixel) * BLUE) - tolerance <= red;
}

bool EyeShapeDetector::operator()(const QList<QPoint>& region) const
{
    const QSize size = boundingRect(region).size();
    if (std::min(size.width(), size.height()) < minimumSize) return false;
    // Small ones are too coarse for this.
    constexpr int SMALL = 16;
    constexpr double OBLONG = 0.33;
    if (size.width() + size.height() > SMALL &&
        std::abs(1 - double(size.width()) / size.height()) > OBLONG)
        return false;

    const QPainterPath contour = contourOf(region);
    const QRect box = contour.boundingRect().toAlignedRect();
    QPainterPath ellipse;
    ellipse.addEllipse(box);
    int inEllipse = 0;
    int inContour = 0;
    int onlyEllipse = 0;
    int onlyContour = 0;
    for (int y = box.top(); y <= box.bottom(); ++y) {
        for (int x = box.left(); x <= box.right(); ++x) {
            const QPointF middle(x + 0.5, y + 0.5);
            const bool isEllipse = ellipse.contains(middle);
            const bool isContour = contour.contains(middle);
            inEllipse += isEllipse;
            inContour += isContour;
            onlyEllipse += isEllipse && !isContour;
            onlyContour += isContour && !isEllipse;
        }
    }
    if (inEllipse == 0 || inContour == 0) return false;
    return 1 - 0.5 * (double(onlyContour) / inContour + double(onlyEllipse) / inEllipse) >
           threshold;
}

RegionsDetector::RegionsDetector(const QImage& image, IsRed isRed)
    : m_image(image)
    , m_isRed(isRed)
    , m_found(size_t(image.width()) * size_t(image.height()))
{
}

QRgb RegionsDetector::pixel(const QPoint& point) const
{
    const auto* row = reinterpret_cast<const QRgb*>(m_image.constScanLine(point.y()));
    return qUnpremultiply(row[point.x()]);
}

bool RegionsDetector::isRed(const QPoint& point) const
{
    return m_image.rect().contains(point) && m_isRed(pixel(point));
}

bool RegionsDetector::isFound(const QPoint& point) const
{
    return m_image.rect().contains(point) && m_found[index(point)];
}

QList<QPoint> RegionsDetector::findRegion(const QPoint& seed)
{
    constexpr QPoint NEIGHBOURS[] = {{-1, 0},  {0, -1}, {1, 0},  {0, 1},
                                     {-1, -1}, {1, 1},  {-1, 1}, {1, -1}};
    if (!isRed(seed) || isFound(seed)) return {};
    m_found[index(seed)] = true;
    QList<QPoint> region{seed};
    for (qsizetype i = 0; i < region.size(); ++i) {
        const QPoint point = region[i];
        if (!isRed(point)) continue;
        for (const QPoint& step : NEIGHBOURS) {
            const QPoint next = point + step;
            if (!m_image.rect().contains(next) || m_found[index(next)]) continue;
            m_found[index(next)] = true;
            region.append(next);
        }
    }
    return region;
}

QList<QList<QPoint>> RegionsDetector::findAllRegions()
{
    QList<QList<QPoint>> regions;
    for (int x = 0; x < m_image.width(); ++x) {
        for (int y = 0; y < m_image.height(); ++y) {
            const QList<QPoint> region = findRegion({x, y});
            if (!region.isEmpty()) regions.append(region);
        }
    }
    return regions;
}

std::pair<QRect, QImage> RegionsDetector::convert(const QList<QPoint>& region) const
{
    if (region.isEmpty()) return {};
    const QRect rect = boundingRect(region);
    QImage patch = m_image.copy(rect);
    for (const QPoint& point : region) {
        const QPoint place = point - rect.topLeft();
        auto* row = reinterpret_cast<QRgb*>(patch.scanLine(place.y()));
        const QRgb color = qUnpremultiply(row[place.x()]);
        const int red = int((qGreen(color) + qBlue(color) * BLUE) / (2 * RED));
        row[place.x()] =
            qPremultiply(qRgba(std::min(red, 255), qGreen(color), qBlue(color), qAlpha(color)));
    }
    return {rect, patch};
}

#include "spare/EyeShapeDetector.h"

#include "hv_utils/MarchingSquares.h"

namespace {

/// The outline of a region, as large as it is, at most 64 x 64.
QPainterPath contourOf(const RedRegion& region)
{
    // The first row has at least one of its pixels.
    const uchar* row = region.mask.constScanLine(0);
    const int x =
        int(std::find_if(row, row + region.rect.width(), [](uchar s) { return s; }) - row);
    const QImage mask = region.mask.convertToFormat(QImage::Format_ARGB32);
    const QPainterPath contour =
        MarchingSquares::buildPath(mask, {x, 0}, {qRgb(255, 0, 0), MarchingSquares::Red, 0});

    constexpr double LARGEST = 64;
    const QSize size = region.rect.size();
    if (size.width() + size.height() <= LARGEST) return contour;
    return QTransform::fromScale(LARGEST / size.width(), LARGEST / size.height()).map(contour);
}

} // namespace

bool EyeShapeDetector::operator()(const RedRegion& region) const
{
    const QSize size = region.rect.size();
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
    int inBoth = 0;
    for (int y = box.top(); y <= box.bottom(); ++y) {
        for (int x = box.left(); x <= box.right(); ++x) {
            const QPointF middle(x + 0.5, y + 0.5);
            const bool isEllipse = ellipse.contains(middle);
            const bool isContour = contour.contains(middle);
            inEllipse += isEllipse;
            inContour += isContour;
            inBoth += isEllipse && isContour;
        }
    }
    return inBoth > 0 && 0.5 * inBoth / inContour + 0.5 * inBoth / inEllipse > threshold;
}

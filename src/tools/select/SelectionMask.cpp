#include "tools/select/SelectionMask.h"

#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_rects.h"

#include <QPainter>

namespace {

/// All four channels times share / 255.
QRgb part(QRgb pixel, uint share)
{
    constexpr uint PAIR = 0xff00ff;
    constexpr uint HALF = 0x800080;
    const auto scaled = [share](uint pair) {
        const uint product = pair * share;
        return (product + ((product >> 8) & PAIR) + HALF) >> 8 & PAIR;
    };
    return scaled(pixel & PAIR) | scaled(pixel >> 8 & PAIR) << 8;
}

/// The largest opacity beside a pixel where nothing is selected; -1 when all is.
int opacityBeside(const QPoint& pixel, const QImage& mask, const QRect& rect, const QImage& picture)
{
    int largest = -1;
    const QRect around = QRect(pixel - QPoint(1, 1), QSize(3, 3)) & picture.rect();
    for (int y = around.top(); y <= around.bottom(); ++y) {
        const auto* pixels = reinterpret_cast<const QRgb*>(picture.constScanLine(y));
        for (int x = around.left(); x <= around.right(); ++x)
            if (!rect.contains(x, y) || !mask.constScanLine(y - rect.y())[x - rect.x()])
                largest = std::max(largest, qAlpha(pixels[x]));
    }
    return largest;
}

/// The share of a pixel that comes along when the picture is `beside` opaque outside.
uchar lifted(uchar selected, int opacity, int beside)
{
    if (beside < 0 || beside >= opacity) return selected;
    return uchar(255 - (255 - selected) * beside / opacity);
}

} // namespace

QImage SelectionMask::createMask(const TESelection& selection, const QRect& rect, Edge edge,
                                 double scale)
{
    if (const PixelArea& pixels = selection.pixels(); !pixels.isEmpty()) {
        if (scale == 1.0) return pixels.mask(rect);
        return pixels.mask((rect / scale).toRect())
            .scaled(rect.size(), Qt::IgnoreAspectRatio,
                    edge == Soft ? Qt::SmoothTransformation : Qt::FastTransformation)
            .convertToFormat(QImage::Format_Alpha8);
    }
    const QPainterPath path = QTransform::fromScale(scale, scale).map(selection.fullPath());
    if (PixelArea::isOnEdges(path)) return PixelArea(path, rect).mask(rect);
    QImage mask(rect.size(), QImage::Format_Alpha8);
    if (mask.isNull()) return mask;
    mask.fill(0);
    QPainter painter(&mask);
    painter.setRenderHint(QPainter::Antialiasing, edge == Soft);
    painter.translate(-rect.topLeft());
    painter.fillPath(path, Qt::black);
    return mask;
}

QImage SelectionMask::createMask(const TESelection& selection, const QRect& rect,
                                 const QImage& picture, double scale)
{
    QImage mask = createMask(selection, rect, Soft, scale);
    if (scale == 1.0 && selection.isOnPixelEdges()) return mask;
    int largest = -1;
    // Where edges nearly meet, all pixels around are selected in part: there the rest of the edge
    // tells whether the picture goes on.
    QList<std::pair<uchar*, int>> enclosed;
    for (int y = 0; y < mask.height(); ++y) {
        uchar* selected = mask.scanLine(y);
        const auto* pixels = reinterpret_cast<const QRgb*>(picture.constScanLine(rect.y() + y));
        for (int x = 0; x < mask.width(); ++x) {
            if (selected[x] == 0 || selected[x] == 255) continue;
            const int opacity = qAlpha(pixels[rect.x() + x]);
            const int beside = opacityBeside(rect.topLeft() + QPoint(x, y), mask, rect, picture);
            largest = std::max(largest, beside);
            if (beside < 0) enclosed.append({selected + x, opacity});
            selected[x] = lifted(selected[x], opacity, beside);
        }
    }
    for (const auto& [selected, opacity] : std::as_const(enclosed))
        *selected = lifted(*selected, opacity, largest);
    return mask;
}

QImage SelectionMask::merged(const QImage& old, const QImage& fresh, const QImage& mask)
{
    constexpr uint FULL = 255;
    const int width = mask.width();
    const QImage outside = old.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    const QImage inside = fresh.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    const auto mixRow = [&](QRgb* target, int y) {
        const auto row = [y](const QImage& image) {
            return image.isNull() ? nullptr : reinterpret_cast<const QRgb*>(image.constScanLine(y));
        };
        const QRgb* out = row(outside);
        const QRgb* in = row(inside);
        const uchar* shares = mask.constScanLine(y);
        for (int x = 0; x < width; ++x) {
            const uint share = shares[x];
            const QRgb a = in ? in[x] : 0;
            const QRgb b = out ? out[x] : 0;
            target[x] = share == FULL ? a : share == 0 ? b : part(a, share) + part(b, FULL - share);
        }
    };
    QImage result(mask.size(), QImage::Format_ARGB32_Premultiplied);
    if (result.isNull()) return result;
    // Waking other cores takes longer than a brush dab.
    constexpr int PIXELS_OF_A_BAND = 1 << 16;
    HVUtils::drawInBands(&result, result.rect(), PIXELS_OF_A_BAND / width + 1,
                         [&](QImage* band, int top) {
                             for (int y = 0; y < band->height(); ++y)
                                 mixRow(reinterpret_cast<QRgb*>(band->scanLine(y)), top + y);
                         });
    return result;
}

QImage SelectionMask::clearedOuter(const QImage& image, const QImage& mask)
{
    return merged(QImage(), image, mask);
}

QImage SelectionMask::clearedInner(const QImage& image, const QImage& mask)
{
    return merged(image, QImage(), mask);
}

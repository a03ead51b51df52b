#include "hv_utils/hvu_image.h"

#include "hv_utils/hvu_parallel.h"

#include <QRect>

QImage HVUtils::transparentImage(const QSize& size)
{
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    if (image.isNull()) return image;
    // The system takes longer to hand over a large picture's memory than we take to fill it.
    drawInBands(&image, image.rect(), largeBand(size.width()),
                [](QImage* band, int) { band->fill(Qt::transparent); });
    return image;
}

QImage HVUtils::partOf(const QImage& image, const QRect& rect)
{
    if (!image.rect().contains(rect)) return image.copy(rect);
    const uchar* corner = image.constScanLine(rect.top()) + rect.left() * image.depth() / 8;
    const auto release = [](void* whole) { delete static_cast<QImage*>(whole); };
    QImage part(corner, rect.width(), rect.height(), image.bytesPerLine(), image.format(), release,
                new QImage(image));
    part.setColorTable(image.colorTable());
    return part;
}

bool HVUtils::isOpaque(const QImage& image)
{
    if (!image.hasAlphaChannel()) return true;
    const int width = image.width();
    for (int y = 0; y < image.height(); ++y) {
        const auto* row = reinterpret_cast<const QRgb*>(image.constScanLine(y));
        QRgb common = 0xff000000;
        for (int x = 0; x < width; ++x) common &= row[x];
        if (common != 0xff000000) return false;
    }
    return true;
}

void HVUtils::drawInBands(QImage* target, const QRect& area, int bandHeight,
                          const std::function<void(QImage* band, int top)>& draw)
{
    const qsizetype step = target->bytesPerLine();
    uchar* const first =
        target->bits() + area.top() * step + area.left() * qsizetype(target->depth() / 8);
    inParallel((area.height() + bandHeight - 1) / bandHeight, [&](int index) {
        const int top = index * bandHeight;
        QImage band(first + top * step, area.width(), std::min(bandHeight, area.height() - top),
                    step, target->format());
        draw(&band, top);
    });
}

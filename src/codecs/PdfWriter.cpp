#include "codecs/PdfWriter.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <QPdfWriter>
#include <QtEndian>

#include <new>

static QImage toImage(const GFL_BITMAP& bitmap)
{
    QImage image(bitmap.width, bitmap.height, QImage::Format_ARGB32);
    if (image.isNull()) throw std::bad_alloc();
    for (int y = 0; y < image.height(); ++y)
        qFromBigEndian<quint32>(bitmap.row(y), bitmap.width, image.scanLine(y));
    return image;
}

QByteArray encodePdf(const GFL_BITMAP& bitmap, int dpi)
{
    constexpr int POINTS_PER_INCH = 72;
    if (dpi <= 0) dpi = POINTS_PER_INCH;
    const QImage image = toImage(bitmap);
    const QSizeF points = QSizeF(image.size()) * POINTS_PER_INCH / dpi;
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    QPdfWriter writer(&buffer);
    writer.setResolution(dpi);
    writer.setPageMargins({});
    writer.setPageSize(
        QPageSize(points.expandedTo({1, 1}), QPageSize::Point, "Picture", QPageSize::ExactMatch));
    QPainter painter;
    if (!painter.begin(&writer)) return {};
    // The page has whole points.
    painter.drawImage(QRect(0, 0, writer.width(), writer.height()), image);
    return painter.end() ? buffer.data() : QByteArray();
}

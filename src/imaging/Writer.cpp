#include "imaging/Writer.h"

#include "hv_utils/hvu_file.h"
#include "hv_utils/hvu_rounding.h"
#include "imaging/Encoders.h"
#include "imaging/Formats.h"
#include "imaging/PictureProcess.h"
#include "imaging/Pixels.h"
#include "imaging/Reasons.h"

#include <QBuffer>
#include <QFileInfo>
#include <QImage>
#include <QImageWriter>
#include <QSaveFile>

#include <new>

namespace imaging {

namespace {

/// Whatever isn't opaque lies over white: none of these formats holds it.
QByteArray encodeByQt(const GFL_BITMAP& bitmap, const QByteArray& format, int dpi)
{
    QImage image(bitmap.width, bitmap.height, QImage::Format_RGB32);
    if (image.isNull()) throw std::bad_alloc();
    for (int y = 0; y < bitmap.height; ++y) {
        const quint8* pixel = bitmap.row(y);
        auto* row = reinterpret_cast<QRgb*>(image.scanLine(y));
        for (int x = 0; x < bitmap.width; ++x, pixel += 4) {
            const Rgb color = overWhite(pixel);
            row[x] = qRgb(color[0], color[1], color[2]);
        }
    }
    const int dotsPerMeter = HVUtils::roundHalfUp(dpi / 0.0254);
    image.setDotsPerMeterX(dotsPerMeter);
    image.setDotsPerMeterY(dotsPerMeter);
    QBuffer buffer;
    return QImageWriter(&buffer, format).write(image) ? buffer.data() : QByteArray();
}

/// The whole file. The libraries write into memory: most ignore a disk that refuses their data, and
/// one ends the program.
QByteArray encode(const GFL_BITMAP& bitmap, const Format& format, const SaveOptions& options)
{
    switch (format.writer) {
    case Codec::Module:
        return encodeInProcess(bitmap, format, options);
    case Codec::Png:
        return encodePng(bitmap, options);
    case Codec::Jpeg:
        return encodeJpeg(bitmap, options);
    case Codec::Webp:
        return encodeWebp(bitmap, options);
    case Codec::Qt:
        return encodeByQt(bitmap, format.name, options.dpi);
    case Codec::None:
    case Codec::Targa:
        break;
    }
    return {};
}

/// The entry of the format whose suffix the file has: some are written in more than one way.
Format chosenFormat(const QString& path, int format)
{
    const Format chosen = formats().value(format);
    const QString suffix = QFileInfo(path).suffix().toLower();
    for (const Format& other : formats())
        if (other.name == chosen.name && other.suffix == suffix) return other;
    return chosen;
}

bool store(const QByteArray& data, const QString& path)
{
    QSaveFile file(path);
    return file.open(QIODevice::WriteOnly) && file.write(data) == data.size() &&
           HVUtils::commit(&file);
}

} // namespace

QString save(const QString& path, const GFL_BITMAP& bitmap, int format, const SaveOptions& options)
{
    const Format chosen = chosenFormat(path, format);
    QByteArray data;
    try {
        if (bitmap.type == ARGB) data = encode(bitmap, chosen, options);
    } catch (const std::bad_alloc&) {
        return HVUtils::outOfMemory();
    } catch (const std::exception&) {
        // What else a library throws must not cost the user the document.
    }
    if (data.isEmpty()) return whyNotEncoded({bitmap.width, bitmap.height}, format);
    return store(data, path) ? QString() : HVUtils::whyUnwritten(path);
}

} // namespace imaging

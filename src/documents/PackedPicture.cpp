#include "documents/PackedPicture.h"

#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_stream.h"
#include "imaging/PngWriter.h"

#include <QBuffer>
#include <QImageReader>

#include <new>

namespace {

/// What a PNG may hold besides its pixels, such as a photo's texts.
constexpr qint64 PNG_EXTRAS = 64 << 20;

qint64 bytes(const QSize& size)
{
    return qint64(size.width()) * size.height() * 4;
}

} // namespace

QByteArray PackedPicture::pack(const QImage& image)
{
    const QImage pixels =
        image.depth() == 32 ? image : image.convertToFormat(QImage::Format_ARGB32);
    if (pixels.isNull() && !image.isNull()) throw std::bad_alloc();
    const QByteArray packed = HVUtils::compressed(
        image.isNull() ? QByteArray() : imaging::toPng(pixels, imaging::PngPacking::Plain));
    // It would be read as an empty layer.
    if (packed.isEmpty()) throw std::bad_alloc();
    return packed.toBase64();
}

PackedPicture::Unpacker::Unpacker()
    : m_budget(2 * HVUtils::largestImageMemory())
{
}

bool PackedPicture::Unpacker::hasRoom(const QSize& size)
{
    return m_budget.fetch_sub(bytes(size)) >= bytes(size);
}

QImage PackedPicture::Unpacker::image(const QByteArray& base64, const QSize& size)
{
    const qint64 limit = 2 * bytes(size) + PNG_EXTRAS;
    const auto png = HVUtils::uncompressed(HVUtils::bytesFromBase64(base64), limit);
    if (!png) return {};
    QBuffer buffer;
    buffer.setData(*png);
    QImageReader reader(&buffer, "PNG");
    const QSize stored = reader.size();
    if (!HVUtils::isUsableImageSize(stored)) return {};
    if (!hasRoom(stored)) return {};
    // To the reader, a picture that finds no memory is damaged.
    QImage result(stored, reader.imageFormat());
    if (result.isNull()) throw std::bad_alloc();
    if (!reader.read(&result)) return {};
    // Nothing to multiply.
    if (result.format() == QImage::Format_RGB32)
        result.reinterpretAsFormat(QImage::Format_ARGB32_Premultiplied);
    result = std::move(result).convertToFormat(QImage::Format_ARGB32_Premultiplied);
    if (result.isNull()) throw std::bad_alloc();
    return result;
}

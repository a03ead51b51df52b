#include "documents/PackedPicture.h"

#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_stream.h"

#include <QBuffer>
#include <QImageReader>

#include <png.h>

namespace {

/// What a PNG may hold besides its pixels, such as a photo's texts.
constexpr qint64 PNG_EXTRAS = 64 << 20;

/// Older programs unpack no more at once.
constexpr qint64 LARGEST_PNG = 1 << 30;

qint64 bytes(const QSize& size)
{
    return qint64(size.width()) * size.height() * 4;
}

void append(png_structp png, png_bytep data, png_size_t size)
{
    static_cast<QByteArray*>(png_get_io_ptr(png))
        ->append(reinterpret_cast<const char*>(data), qsizetype(size));
}

/// Made ready for packing by one cheap filter. Qt would try them all, which takes longer than
/// everything else together.
QByteArray toPng(const QImage& image)
{
    constexpr int BUFFER = 1 << 20;
    const bool isOpaque = HVUtils::isOpaque(image);
    const bool isHuge = bytes(image.size()) > LARGEST_PNG;
    QByteArray result;
    if (!isHuge) result.reserve(bytes(image.size()) / 4 * (isOpaque ? 3 : 4) + BUFFER);
    QImage band;

    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    // The library comes back here when it fails.
    if (setjmp(png_jmpbuf(png))) {
        png_destroy_write_struct(&png, &info);
        return {};
    }
    png_set_write_fn(png, &result, append, nullptr);
    png_set_compression_level(png, isHuge ? 1 : 0);
    png_set_compression_buffer_size(png, BUFFER);
    png_set_filter(png, PNG_FILTER_TYPE_BASE, PNG_FILTER_AVG);
    png_set_IHDR(png, info, png_uint_32(image.width()), png_uint_32(image.height()), 8,
                 isOpaque ? PNG_COLOR_TYPE_RGB : PNG_COLOR_TYPE_RGB_ALPHA, PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_write_info(png, info);
    png_set_bgr(png);
    if (isOpaque) png_set_filler(png, 0, PNG_FILLER_AFTER);
    constexpr int BAND_HEIGHT = 64;
    for (int top = 0; top < image.height(); top += BAND_HEIGHT) {
        band = HVUtils::rowsOf(image, top, qMin(BAND_HEIGHT, image.height() - top))
                   .convertToFormat(isOpaque ? image.format() : QImage::Format_ARGB32);
        for (int y = 0; y < band.height(); ++y) png_write_row(png, band.constScanLine(y));
    }
    png_write_end(png, info);
    png_destroy_write_struct(&png, &info);
    return result;
}

} // namespace

QByteArray PackedPicture::pack(const QImage& image)
{
    const QImage pixels =
        image.depth() == 32 ? image : image.convertToFormat(QImage::Format_ARGB32);
    return HVUtils::compressed(pixels.isNull() ? QByteArray() : toPng(pixels)).toBase64();
}

PackedPicture::Unpacker::Unpacker()
    : m_budget(2 * HVUtils::largestImageMemory())
{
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
    if (m_budget.fetch_sub(bytes(stored)) < bytes(stored)) return {};
    QImage result = reader.read();
    // Nothing to multiply.
    if (result.format() == QImage::Format_RGB32)
        result.reinterpretAsFormat(QImage::Format_ARGB32_Premultiplied);
    return std::move(result).convertToFormat(QImage::Format_ARGB32_Premultiplied);
}

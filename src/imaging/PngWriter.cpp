#include "imaging/PngWriter.h"

#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_parallel.h"
#include "hv_utils/hvu_rounding.h"
#include "hv_utils/hvu_stream.h"
#include "imaging/Encoders.h"

#include <QDataStream>
#include <QtEndian>

#include <new>
#include <vector>

#include <libdeflate.h>
#include <png.h>

namespace imaging {

namespace {

/// Bytes that are packed at once: more would take too much memory, and older programs unpack no
/// more of a drawing's pictures.
constexpr qint64 LARGEST_AT_ONCE = 1 << 30;

qsizetype lineLength(const PngPicture& picture)
{
    return qsizetype(picture.size.width()) * (picture.hasAlpha ? 4 : 3);
}

/// All rows, each behind the number of its filter. Average makes photos as small as the choice of
/// the best filter for each row does, which takes longer than everything else together.
QByteArray filteredRows(const PngPicture& picture)
{
    constexpr int BAND = 64;
    const int step = picture.hasAlpha ? 4 : 3;
    const int height = picture.size.height();
    const qsizetype line = lineLength(picture);
    QByteArray result((line + 1) * height, Qt::Uninitialized);
    quint8* const first = reinterpret_cast<quint8*>(result.data());
    HVUtils::inParallel((height + BAND - 1) / BAND, [&](int band) {
        const int top = band * BAND;
        std::vector<quint8> above(size_t(line), 0);
        std::vector<quint8> row(above);
        if (top > 0) picture.row(top - 1, above.data());
        for (int y = top; y < qMin(top + BAND, height); ++y) {
            picture.row(y, row.data());
            quint8* target = first + y * (line + 1);
            *target++ = PNG_FILTER_VALUE_AVG;
            for (int i = 0; i < step; ++i)
                target[i] = quint8(row[size_t(i)] - above[size_t(i)] / 2);
            const quint8* here = row.data() + step;
            const quint8* left = row.data();
            const quint8* up = above.data() + step;
            target += step;
            for (qsizetype i = 0; i < line - step; ++i)
                target[i] = quint8(here[i] - (left[i] + up[i]) / 2);
            std::swap(row, above);
        }
    });
    return result;
}

void append(png_structp png, png_bytep data, size_t size)
{
    static_cast<QByteArray*>(png_get_io_ptr(png))
        ->append(reinterpret_cast<const char*>(data), qsizetype(size));
}

/// Has the library pack row by row.
QByteArray packedByRows(const PngPicture& picture, const HVUtils::Progress& progress)
{
    constexpr int BUFFER = 1 << 20;
    QByteArray result;
    std::vector<quint8> row(size_t(lineLength(picture)));
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    // The library comes back here when it fails.
    if (!info || setjmp(png_jmpbuf(png))) {
        png_destroy_write_struct(&png, &info);
        throw std::bad_alloc();
    }
    png_set_write_fn(png, &result, append, nullptr);
    png_set_compression_level(png, 1);
    png_set_compression_buffer_size(png, BUFFER);
    png_set_filter(png, PNG_FILTER_TYPE_BASE, PNG_FILTER_AVG);
    png_set_IHDR(png, info, png_uint_32(picture.size.width()), png_uint_32(picture.size.height()),
                 8, picture.hasAlpha ? PNG_COLOR_TYPE_RGB_ALPHA : PNG_COLOR_TYPE_RGB,
                 PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_write_info(png, info);
    result += picture.chunks;
    for (int y = 0; y < picture.size.height(); ++y) {
        picture.row(y, row.data());
        png_write_row(png, row.data());
        if (progress) progress(int(100LL * (y + 1) / picture.size.height()));
    }
    png_write_end(png, info);
    png_destroy_write_struct(&png, &info);
    return result;
}

QByteArray header(const PngPicture& picture)
{
    QByteArray contents;
    QDataStream stream(&contents, QIODevice::WriteOnly);
    constexpr quint8 BITS = 8;
    const int colors = picture.hasAlpha ? PNG_COLOR_TYPE_RGB_ALPHA : PNG_COLOR_TYPE_RGB;
    stream << picture.size.width() << picture.size.height() << BITS << quint8(colors)
           << quint8(PNG_COMPRESSION_TYPE_DEFAULT) << quint8(PNG_FILTER_TYPE_DEFAULT)
           << quint8(PNG_INTERLACE_NONE);
    return contents;
}

/// For a chunk that begins at that place and lacks its length and checksum.
void finishChunk(qsizetype start, QByteArray* file)
{
    constexpr qsizetype NAME = 4;
    const qsizetype contents = start + 2 * NAME;
    qToBigEndian(quint32(file->size() - contents), file->data() + start);
    const quint32 sum =
        libdeflate_crc32(0, file->constData() + start + NAME, size_t(file->size() - start - NAME));
    file->resize(file->size() + qsizetype(sizeof(sum)));
    qToBigEndian(sum, file->end() - sizeof(sum));
}

QByteArray chunkOf(const char* name, const QByteArray& contents)
{
    QByteArray chunk = QByteArray(4, '\0') + name + contents;
    finishChunk(0, &chunk);
    return chunk;
}

/// The marks for sRGB and, if it is known, the resolution.
QByteArray marks(int dpi)
{
    const QByteArray colors = chunkOf("sRGB", QByteArray(1, PNG_sRGB_INTENT_PERCEPTUAL));
    if (dpi <= 0) return colors;
    const quint32 dotsPerMeter = quint32(HVUtils::roundHalfUp(dpi / 0.0254));
    QByteArray density;
    QDataStream(&density, QIODevice::WriteOnly)
        << dotsPerMeter << dotsPerMeter << quint8(PNG_RESOLUTION_METER);
    return colors + chunkOf("pHYs", density);
}

} // namespace

QByteArray toPng(const PngPicture& picture, PngPacking packing, const HVUtils::Progress& progress)
{
    const QSize size = picture.size;
    if (qint64(size.width()) * size.height() * 4 > LARGEST_AT_ONCE)
        return packedByRows(picture, progress);
    QByteArray file = "\x89PNG\r\n\x1a\n" + chunkOf("IHDR", header(picture)) + picture.chunks;
    const qsizetype pixels = file.size();
    file += QByteArray(4, '\0') + "IDAT";
    const int level = packing == PngPacking::Plain ? 0 : 1;
    if (!HVUtils::appendCompressed(filteredRows(picture), level, &file)) throw std::bad_alloc();
    finishChunk(pixels, &file);
    file += chunkOf("IEND", {});
    return file;
}

QByteArray toPng(const QImage& image, PngPacking packing)
{
    const bool isOpaque = HVUtils::isOpaque(image);
    const auto format = isOpaque ? QImage::Format_RGB888 : QImage::Format_RGBA8888;
    const auto copyRow = [&](int y, quint8* samples) {
        const QImage row = HVUtils::rowsOf(image, y, 1).convertToFormat(format);
        if (row.isNull()) throw std::bad_alloc();
        std::copy_n(row.constBits(), row.width() * (row.depth() / 8), samples);
    };
    return toPng({image.size(), !isOpaque, copyRow}, packing);
}

QByteArray encodePng(const GFL_BITMAP& bitmap, const SaveOptions& options)
{
    PngPicture picture;
    picture.size = {bitmap.width, bitmap.height};
    picture.hasAlpha = !isOpaque(bitmap);
    picture.chunks = marks(options.dpi);
    picture.row = [&bitmap, hasAlpha = picture.hasAlpha](int y, quint8* samples) {
        const quint8* pixel = bitmap.row(y);
        for (int x = 0; x < bitmap.width; ++x, pixel += 4) {
            *samples++ = pixel[1];
            *samples++ = pixel[2];
            *samples++ = pixel[3];
            if (hasAlpha) *samples++ = pixel[0];
        }
    };
    return toPng(picture, PngPacking::Quick, options.progress);
}

} // namespace imaging

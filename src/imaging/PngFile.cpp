#include "imaging/LinearLight.h"
#include "imaging/PhotoTags.h"
#include "imaging/PictureFile.h"
#include "imaging/RowPlacer.h"

#include <QFile>
#include <QtEndian>

#include <cmath>

#include <png.h>

namespace imaging {

namespace {

constexpr int PIXEL = 4;

void readBytes(png_structp png, png_bytep target, size_t size)
{
    auto* file = static_cast<QFile*>(png_get_io_ptr(png));
    if (file->read(reinterpret_cast<char*>(target), qint64(size)) != qint64(size))
        png_error(png, "The file ends too early");
}

/// Each step returns false when the file is too damaged for it: the library then comes back to
/// setjmp(), so nothing there may need to be destroyed.
class PngDecoder
{
public:
    explicit PngDecoder(QFile* file)
        : m_png(png_create_read_struct(
              PNG_LIBPNG_VER_STRING, nullptr,
              [](png_structp png, png_const_charp) { png_longjmp(png, 1); },
              [](png_structp, png_const_charp) {}))
        , m_info(png_create_info_struct(m_png))
    {
        png_set_read_fn(m_png, file, readBytes);
    }
    ~PngDecoder() { png_destroy_read_struct(&m_png, &m_info, nullptr); }
    Q_DISABLE_COPY_MOVE(PngDecoder)

    bool readHeader()
    {
        if (!m_info || setjmp(png_jmpbuf(m_png))) return false;
        // Nobody needs them here, and the library makes room for as much as a damaged file claims.
        constexpr png_byte TEXTS[] = "tEXt\0zTXt\0iTXt\0sPLT\0pCAL\0sCAL";
        constexpr int NAME = 5;
        png_set_keep_unknown_chunks(m_png, PNG_HANDLE_CHUNK_NEVER, TEXTS, sizeof(TEXTS) / NAME);
        png_read_info(m_png, m_info);
        return true;
    }

    /// Has pixels come as ARGB whatever the file has: 8 bits a channel, of linear light 16.
    bool start()
    {
        if (setjmp(png_jmpbuf(m_png))) return false;
        const bool hasAlpha = (png_get_color_type(m_png, m_info) & PNG_COLOR_MASK_ALPHA) ||
                              png_get_valid(m_png, m_info, PNG_INFO_tRNS);
        png_set_expand(m_png);
        png_set_gray_to_rgb(m_png);
        isLinear() ? png_set_expand_16(m_png) : png_set_scale_16(m_png);
        constexpr uint OPAQUE = 0xffff;
        hasAlpha ? png_set_swap_alpha(m_png) : png_set_add_alpha(m_png, OPAQUE, PNG_FILLER_BEFORE);
        m_passes = png_set_interlace_handling(m_png);
        png_read_update_info(m_png, m_info);
        return true;
    }

    /// Of an interlaced picture all rows at once.
    bool readRows(char* target, int count, const std::stop_token& stop)
    {
        if (setjmp(png_jmpbuf(m_png))) return false;
        const qsizetype line = lineLength();
        for (int pass = 0; pass < m_passes; ++pass)
            for (int y = 0; y < count; ++y) {
                if (stop.stop_requested()) return false;
                png_read_row(m_png, reinterpret_cast<png_bytep>(target + y * line), nullptr);
            }
        return true;
    }

    bool isInterlaced() const { return m_passes > 1; }
    qsizetype lineLength() const { return qsizetype(png_get_rowbytes(m_png, m_info)); }
    bool isLinear() const
    {
        // A file that says so in two ways means sRGB.
        int intent = 0;
        double gamma = 0;
        return !png_get_sRGB(m_png, m_info, &intent) && png_get_gAMA(m_png, m_info, &gamma) &&
               std::abs(1 / gamma - 1) < 0.005;
    }
    Info info() const;

private:
    png_structp m_png;
    png_infop m_info;
    int m_passes = 1;
};

class PngFile : public PictureFile
{
public:
    bool open(const QString& path, const std::stop_token& stop);

    BitmapPointer load(int image, const HVUtils::Progress& progress) override;

private:
    bool readHeader(PngDecoder* decoder);

    std::stop_token m_stop;
    QFile m_file;
    QSize m_stored;
    PhotoTags m_tags;
};

/// As stored.
Info PngDecoder::info() const
{
    Info info;
    info.width = int(png_get_image_width(m_png, m_info));
    info.height = int(png_get_image_height(m_png, m_info));
    info.images = 1;
    info.format = "png";
    constexpr double INCHES_PER_METER = 1 / 0.0254;
    // 0 where the unit is unknown.
    info.xdpi = toDpi(png_get_x_pixels_per_meter(m_png, m_info) / INCHES_PER_METER);
    info.ydpi = toDpi(png_get_y_pixels_per_meter(m_png, m_info) / INCHES_PER_METER);
    return info;
}

/// 8-bit sRGB in the place of 16-bit linear light.
QByteArray fromLinear(const QByteArray& rows)
{
    const std::vector<quint8>& table = linearToSrgb();
    const auto* source = reinterpret_cast<const uchar*>(rows.constData());
    QByteArray result(rows.size() / 2, Qt::Uninitialized);
    for (qsizetype i = 0; i < result.size(); ++i, source += 2) {
        const int value = qFromBigEndian<quint16>(source);
        result[i] = char(i % PIXEL == 0 ? (value + 128) / 257 : table[size_t(value)]);
    }
    return result;
}

/// Looks through the whole file: some programs write the tags behind the pixels.
PhotoTags tagsOf(QFile* file)
{
    constexpr int SIGNATURE = 8;
    constexpr int HEAD = 8;
    constexpr int CHECKSUM = 4;
    qint64 place = SIGNATURE;
    while (file->seek(place)) {
        const QByteArray head = file->read(HEAD);
        // Names are letters: a damaged file may go on with gigabytes of zeros.
        if (head.size() < HEAD || head[4] < 'A' || head.endsWith("IEND")) break;
        const qint64 length = qFromBigEndian<quint32>(head.constData());
        if (head.endsWith("eXIf")) return readPhotoTags(file->read(qMin(length, MOST_TAGS)));
        place += HEAD + length + CHECKSUM;
    }
    return {};
}

bool PngFile::open(const QString& path, const std::stop_token& stop)
{
    m_stop = stop;
    m_file.setFileName(path);
    if (!m_file.open(QIODevice::ReadOnly)) return false;
    m_tags = tagsOf(&m_file);
    PngDecoder decoder(&m_file);
    return readHeader(&decoder);
}

bool PngFile::readHeader(PngDecoder* decoder)
{
    if (!m_file.seek(0) || !decoder->readHeader()) return false;
    m_info = decoder->info();
    m_stored = {m_info.width, m_info.height};
    applyTags(m_tags, &m_info);
    return true;
}

BitmapPointer PngFile::load(int, const HVUtils::Progress& progress)
{
    PngDecoder decoder(&m_file);
    // Read again: somebody may have written into the file.
    if (!readHeader(&decoder) || !decoder.start()) return nullptr;
    BitmapPointer bitmap = allocate(ARGB, m_info.width, m_info.height, PIXEL);
    if (!bitmap) return nullptr;
    RowPlacer placer(bitmap.get(), m_stored, m_tags.orientation);
    const int band = decoder.isInterlaced() ? m_stored.height() : 64;
    for (int y = 0; y < m_stored.height(); y += band) {
        const int count = qMin(band, m_stored.height() - y);
        QByteArray rows(count * decoder.lineLength(), Qt::Uninitialized);
        if (!decoder.readRows(rows.data(), count, m_stop)) return nullptr;
        placer.place(decoder.isLinear() ? fromLinear(rows) : rows, y);
        if (progress) progress(int(100LL * (y + count) / m_stored.height()));
    }
    return bitmap;
}

} // namespace

std::unique_ptr<PictureFile> openPngFile(const QString& path, const std::stop_token& stop)
{
    return opened<PngFile>(path, stop);
}

} // namespace imaging

#include "hv_utils/hvu_file.h"
#include "imaging/JpegErrors.h"
#include "imaging/PhotoTags.h"
#include "imaging/PictureFile.h"
#include "imaging/RowPlacer.h"

#include <array>

namespace imaging {

namespace {

constexpr int TAGS = JPEG_APP0 + 1;
constexpr int PIXEL = 4;

/// Each step returns false when the file is too damaged for it.
class JpegDecoder
{
public:
    explicit JpegDecoder(const QByteArray& file, const std::stop_token& stop = {})
        : m_file(file)
    {
        m_state.err = &m_errors;
        m_watch.stop = stop;
        m_watch.progress_monitor = [](j_common_ptr state) {
            // A small file can ask for the whole picture to be gone through many thousand times.
            constexpr int MOST_SCANS = 500;
            if (reinterpret_cast<j_decompress_ptr>(state)->input_scan_number > MOST_SCANS ||
                static_cast<Watch*>(state->progress)->stop.stop_requested())
                state->err->error_exit(state);
        };
    }
    ~JpegDecoder() { jpeg_destroy_decompress(&m_state); }
    Q_DISABLE_COPY_MOVE(JpegDecoder)

    bool readHeader()
    {
        if (setjmp(m_errors.caught)) return false;
        jpeg_create_decompress(&m_state);
        m_state.progress = &m_watch;
        jpeg_mem_src(&m_state, reinterpret_cast<const uchar*>(m_file.constData()),
                     static_cast<unsigned long>(m_file.size()));
        constexpr uint WHOLE = 0xffff;
        jpeg_save_markers(&m_state, TAGS, WHOLE);
        return jpeg_read_header(&m_state, TRUE) == JPEG_HEADER_OK;
    }

    bool start()
    {
        if (setjmp(m_errors.caught)) return false;
        m_state.out_color_space = isInk() ? JCS_CMYK : JCS_EXT_ARGB;
        return jpeg_start_decompress(&m_state);
    }

    /// Four bytes a pixel.
    bool readRows(quint8* target, int count)
    {
        if (setjmp(m_errors.caught)) return false;
        const qsizetype line = qsizetype(m_state.output_width) * PIXEL;
        for (int y = 0; y < count;) {
            std::array<JSAMPROW, 8> rows;
            const int wanted = qMin(count - y, int(rows.size()));
            for (int i = 0; i < wanted; ++i) rows[size_t(i)] = target + (y + i) * line;
            y += int(jpeg_read_scanlines(&m_state, rows.data(), JDIMENSION(wanted)));
        }
        return true;
    }

    const jpeg_decompress_struct& state() const { return m_state; }
    bool isInk() const
    {
        return m_state.jpeg_color_space == JCS_CMYK || m_state.jpeg_color_space == JCS_YCCK;
    }

    /// False when the file ends before its pixels do: the rest is grey. A file of one scan that
    /// lacks only its end mark is whole; of several, the finest may be missing, and arithmetic
    /// coding doesn't notice the end.
    bool isWhole()
    {
        const bool showsGaps = !jpeg_has_multiple_scans(&m_state) && !m_state.arith_code;
        return !m_errors.isCut || (showsGaps && !m_errors.lacksPixels);
    }

private:
    struct Watch : jpeg_progress_mgr
    {
        std::stop_token stop;
    };

    QByteArray m_file;
    JpegErrors m_errors;
    Watch m_watch = {};
    jpeg_decompress_struct m_state = {};
};

class JpegFile : public PictureFile
{
public:
    bool open(const QString& path, const std::stop_token& stop);

    BitmapPointer load(int image, const HVUtils::Progress& progress) override;

private:
    std::stop_token m_stop;
    QByteArray m_file;
    PhotoTags m_tags;
};

PhotoTags tagsOf(const jpeg_decompress_struct& state)
{
    for (const jpeg_marker_struct* mark = state.marker_list; mark; mark = mark->next) {
        const QByteArray contents(reinterpret_cast<const char*>(mark->data),
                                  qsizetype(mark->data_length));
        if (mark->marker == TAGS && contents.startsWith(QByteArray("Exif\0\0", 6)))
            return readPhotoTags(contents);
    }
    return {};
}

/// Inks are stored as the light that they let through.
void mixInks(QByteArray* rows)
{
    auto* pixel = reinterpret_cast<quint8*>(rows->data());
    const quint8* const end = pixel + rows->size();
    for (; pixel < end; pixel += PIXEL) {
        const int black = pixel[3];
        const auto mixed = [black](int color) { return quint8((color * black + 127) / 255); };
        const std::array<quint8, PIXEL> argb = {255, mixed(pixel[0]), mixed(pixel[1]),
                                                mixed(pixel[2])};
        std::copy(argb.begin(), argb.end(), pixel);
    }
}

bool JpegFile::open(const QString& path, const std::stop_token& stop)
{
    m_stop = stop;
    m_file = HVUtils::contentOf(path);
    JpegDecoder decoder(m_file);
    if (!decoder.readHeader()) return false;
    const jpeg_decompress_struct& state = decoder.state();
    m_info.width = int(state.image_width);
    m_info.height = int(state.image_height);
    m_info.images = 1;
    m_info.format = "jpeg";
    m_tags = tagsOf(state);
    // Programs that change the resolution may leave the header alone.
    if (m_tags.xdpi <= 0 || m_tags.ydpi <= 0) {
        enum Unit { Inch = 1, Centimeter = 2 };
        const double unitsPerInch = state.density_unit == Inch         ? 1
                                    : state.density_unit == Centimeter ? 2.54
                                                                       : 0;
        m_info.xdpi = toDpi(state.X_density * unitsPerInch);
        m_info.ydpi = toDpi(state.Y_density * unitsPerInch);
    }
    applyTags(m_tags, &m_info);
    return true;
}

BitmapPointer JpegFile::load(int, const HVUtils::Progress& progress)
{
    JpegDecoder decoder(m_file, m_stop);
    BitmapPointer bitmap = allocate(ARGB, m_info.width, m_info.height, PIXEL);
    if (!bitmap || !decoder.readHeader() || !decoder.start()) return nullptr;
    const QSize stored(int(decoder.state().output_width), int(decoder.state().output_height));
    RowPlacer placer(bitmap.get(), stored, m_tags.orientation);
    constexpr int BAND = 64;
    for (int y = 0; y < stored.height(); y += BAND) {
        const int count = qMin(BAND, stored.height() - y);
        QByteArray rows(qsizetype(count) * stored.width() * PIXEL, Qt::Uninitialized);
        if (!decoder.readRows(reinterpret_cast<quint8*>(rows.data()), count)) return nullptr;
        if (decoder.isInk()) mixInks(&rows);
        placer.place(rows, y);
        if (progress) progress(int(100LL * (y + count) / stored.height()));
    }
    if (!decoder.isWhole()) return nullptr;
    return bitmap;
}

} // namespace

std::unique_ptr<PictureFile> openJpegFile(const QString& path, const std::stop_token& stop)
{
    return opened<JpegFile>(path, stop);
}

} // namespace imaging

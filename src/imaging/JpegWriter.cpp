#include "imaging/Encoders.h"
#include "imaging/JpegErrors.h"
#include "imaging/PhotoTags.h"
#include "imaging/Pixels.h"

#include <array>
#include <cstdlib>
#include <new>
#include <vector>

namespace imaging {

namespace {

/// Each step returns false when the library can't do it for want of memory.
class JpegEncoder
{
public:
    JpegEncoder() { m_state.err = &m_errors; }
    ~JpegEncoder()
    {
        jpeg_destroy_compress(&m_state);
        // Before the end, the library may have moved its memory without saying where to.
        if (m_isFinished) std::free(m_data);
    }
    Q_DISABLE_COPY_MOVE(JpegEncoder)

    bool start(const GFL_BITMAP& bitmap, const SaveOptions& options, const QByteArray& tags)
    {
        if (setjmp(m_errors.caught)) return false;
        jpeg_create_compress(&m_state);
        jpeg_mem_dest(&m_state, &m_data, &m_size);
        m_state.image_width = JDIMENSION(bitmap.width);
        m_state.image_height = JDIMENSION(bitmap.height);
        m_state.input_components = 4;
        m_state.in_color_space = JCS_EXT_ARGB;
        jpeg_set_defaults(&m_state);
        jpeg_set_quality(&m_state, qMax(1, options.quality), TRUE);
        // Sharp coloured lines would bleed with colours at half the resolution.
        m_state.comp_info[0].h_samp_factor = 1;
        m_state.comp_info[0].v_samp_factor = 1;
        if (options.dpi > 0) {
            constexpr int INCH = 1;
            m_state.density_unit = INCH;
            m_state.X_density = m_state.Y_density = UINT16(qMin(options.dpi, 65535));
        }
        jpeg_start_compress(&m_state, TRUE);
        jpeg_write_marker(&m_state, JPEG_APP0 + 1, reinterpret_cast<const uchar*>(tags.data()),
                          uint(tags.size()));
        return true;
    }

    bool write(const quint8* argb)
    {
        if (setjmp(m_errors.caught)) return false;
        // The library only reads it.
        JSAMPROW row = const_cast<quint8*>(argb);
        return jpeg_write_scanlines(&m_state, &row, 1) == 1;
    }

    bool finish()
    {
        if (setjmp(m_errors.caught)) return false;
        jpeg_finish_compress(&m_state);
        m_isFinished = true;
        return true;
    }

    QByteArray file() const { return {reinterpret_cast<const char*>(m_data), qsizetype(m_size)}; }

private:
    JpegErrors m_errors;
    jpeg_compress_struct m_state = {};
    uchar* m_data = nullptr;
    unsigned long m_size = 0;
    bool m_isFinished = false;
};

} // namespace

QByteArray encodeJpeg(const GFL_BITMAP& bitmap, const SaveOptions& options)
{
    const QByteArray tags = QByteArray("Exif\0\0", 6) + photoTags(options.dpi);
    const bool needsPaper = !isOpaque(bitmap);
    std::vector<quint8> onPaper(needsPaper ? size_t(bitmap.width) * 4 : 0);
    JpegEncoder encoder;
    if (!encoder.start(bitmap, options, tags)) throw std::bad_alloc();
    for (int y = 0; y < bitmap.height; ++y) {
        const quint8* row = bitmap.row(y);
        if (needsPaper) {
            for (size_t i = 0; i < onPaper.size(); i += 4)
                std::copy_n(overWhite(row + i).data(), 3, onPaper.data() + i + 1);
            row = onPaper.data();
        }
        if (!encoder.write(row)) throw std::bad_alloc();
        if (options.progress) options.progress(int(100LL * (y + 1) / bitmap.height));
    }
    if (!encoder.finish()) throw std::bad_alloc();
    return encoder.file();
}

} // namespace imaging

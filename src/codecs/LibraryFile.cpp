#include "codecs/LibraryFile.h"

#include "codecs/BandPlacer.h"
#include "codecs/MemoryFile.h"
#include "codecs/MendedFiles.h"
#include "codecs/PhotoshopHeader.h"
#include "codecs/PhotoshopLayers.h"
#include "codecs/Resolution.h"
#include "codecs/TiffHeader.h"
#include "hv_utils/hvu_limits.h"

#include <OpenImageIO/filesystem.h>
#include <OpenImageIO/imageio.h>

#include <QList>

#include <vector>

using namespace imaging;

namespace {

class LibraryFile : public PictureFile
{
public:
    bool open(const QString& path, const QByteArray& format);

    qint64 loadedSize(int image) const override;
    BitmapPointer load(int image, const HVUtils::Progress& progress) override;
    LayerTraits traits(int image) const override;

private:
    /// An image of the file that can be shown, and its number there.
    struct Page
    {
        int subImage;
        /// Both are 0 when the file announces an image that can't be found.
        int width = 0;
        int height = 0;
        /// The library must not convert the colours.
        bool hasRawColors = false;
    };

    bool openInput(const QString& path);
    bool openMended(const QByteArray& copy);
    bool openFilled();
    bool openFor(bool rawColors);
    bool hasRawLayers() const;
    void findPages();
    Page currentPage() const;
    bool isShown() const;
    int orientation() const;
    Samples samples() const;
    bool isLinear() const;
    bool isMeasured() const;
    template <class T>
    bool loadBands(int subImage, GFL_BITMAP* bitmap, const HVUtils::Progress& progress);
    template <class T>
    bool readBand(int subImage, const Band& band, std::vector<T>* buffer);
    bool loadMeasured(int subImage, GFL_BITMAP* bitmap);

    /// What the library reads in the place of a file that it doesn't understand.
    std::unique_ptr<MemoryFile> m_copy;
    /// The copy's or the file's own.
    QString m_path;
    /// What the library reads in its place, if anything.
    std::optional<OIIO::Filesystem::IOMemReader> m_bytes;
    QFile m_mappedFile;
    std::unique_ptr<OIIO::ImageInput> m_input;
    /// Whether the input leaves colours as they are.
    bool m_rawColors = false;
    OIIO::ImageSpec m_spec;
    QByteArray m_format;
    PhotoshopHeader m_photoshop;
    TiffHeader m_tiff;
    QList<Page> m_pages;
};

bool LibraryFile::open(const QString& path, const QByteArray& format)
{
    m_format = format;
    if (format == "psd") {
        const std::optional<PhotoshopHeader> header = readPhotoshopHeader(path);
        if (!header) return false;
        m_photoshop = *header;
    }
    if (format == "tiff") {
        const std::optional<TiffHeader> header = readTiffHeader(path);
        if (!header) return false;
        m_tiff = *header;
    }
    if (!openInput(path)) return false;
    findPages();
    if (m_pages.isEmpty()) return false;

    const bool turned = isTurned(orientation());
    m_info.width = turned ? m_spec.height : m_spec.width;
    m_info.height = turned ? m_spec.width : m_spec.height;
    const Resolution resolution = format == "psd"    ? m_photoshop.resolution
                                  : format == "tiff" ? m_tiff.pages.value(0).resolution()
                                                     : resolutionOf(m_spec);
    m_info.xdpi = turned ? resolution.y : resolution.x;
    m_info.ydpi = turned ? resolution.x : resolution.y;
    m_info.images = int(m_pages.size());
    m_info.format = format;
    return true;
}

bool LibraryFile::openInput(const QString& path)
{
    m_path = path;
    if (m_format == "tiff") return openMended(withMendedPages(path, m_tiff));
    if (m_format == "dicom") return openMended(withPlainValues(path));
    if (m_format == "pnm") return openMended(withSpacedDigits(path));
    if (m_format != "psd") return openFor(false);
    const std::optional<QByteArray> unzipped = withUnzippedLayers(path);
    if (!unzipped) return false;
    if (openMended(*unzipped) || openFilled()) return true;
    const QByteArray shortened = withoutLayerBlocks(m_path);
    return !shortened.isEmpty() && openMended(shortened);
}

/// Opens the copy in the file's place, or the file when the copy is empty.
bool LibraryFile::openMended(const QByteArray& copy)
{
    if (!copy.isEmpty()) {
        auto file = std::make_unique<MemoryFile>();
        if (!file->store(copy)) return false;
        m_copy = std::move(file);
        m_path = m_copy->path();
    }
    m_input.reset();
    return openFor(hasRawLayers());
}

/// Opens the file with a pixel in each layer that has none.
bool LibraryFile::openFilled()
{
    m_mappedFile.setFileName(m_path);
    const QByteArrayView bytes = withFilledLayers(&m_mappedFile);
    m_input.reset();
    if (bytes.isEmpty()) return false;
    m_bytes.emplace(bytes.data(), size_t(bytes.size()));
    if (openFor(hasRawLayers())) return true;
    m_input.reset();
    m_bytes.reset();
    return false;
}

/// Opens the file for images whose colours the library converts or leaves alone.
bool LibraryFile::openFor(bool rawColors)
{
    if (m_input && m_rawColors == rawColors) return true;
    m_rawColors = rawColors;
    m_input = OIIO::ImageInput::create(m_format.toStdString());
    OIIO::ImageSpec wishes;
    wishes.attribute("oiio:UnassociatedAlpha", 1);
    if (rawColors) wishes.attribute("oiio:RawColor", 1);
    if (m_input && m_bytes) {
        m_bytes->seek(0);
        m_input->set_ioproxy(&*m_bytes);
    }
    return m_input && m_input->open(m_path.toStdString(), m_spec, wishes);
}

/// Layers lose their alpha when the library converts their colours.
bool LibraryFile::hasRawLayers() const
{
    const auto& layers = m_photoshop.layers;
    return (m_photoshop.mode == PhotoshopHeader::Grey ||
            m_photoshop.mode == PhotoshopHeader::Cmyk) &&
           std::any_of(layers.begin(), layers.end(),
                       [](const PhotoshopHeader::Layer& layer) { return !layer.isEmpty; });
}

void LibraryFile::findPages()
{
    m_pages.append(currentPage());
    // Going to another image of the other formats decodes it.
    if (m_format != "psd" && m_format != "tiff" && m_format != "openexr") return;
    const int announced = int(m_tiff.pages.size()) + (m_tiff.isCut ? 1 : 0);
    // Behind a missing one the library looks for each from the file's start.
    constexpr int MOST_MISSING = 20;
    for (int i = 1, missing = 0; missing < MOST_MISSING; ++i) {
        if (m_input->seek_subimage(i, 0)) {
            if (isShown()) m_pages.append(currentPage());
        } else if (i < announced) {
            m_pages.append(Page{i});
            ++missing;
        } else {
            break;
        }
    }
    m_input->seek_subimage(0, 0);
    (void)m_input->geterror();
    // The first image of a layered file is what the layers look like together.
    if (m_format == "psd" && m_pages.size() > 1) m_pages.removeFirst();
}

LibraryFile::Page LibraryFile::currentPage() const
{
    const OIIO::ImageSpec& spec = m_input->spec();
    // The library puts four inks into room for the three colours that it makes of them.
    const bool isInks =
        spec.get_int_attribute("tiff:PhotometricInterpretation") == TiffHeader::Page::Inks;
    return {m_input->current_subimage(), spec.width, spec.height, isInks || hasRawLayers()};
}

bool LibraryFile::isShown() const
{
    constexpr int REDUCED = 1;
    const OIIO::ImageSpec& spec = m_input->spec();
    const int layer = m_input->current_subimage() - 1;
    if (m_format == "psd" && m_photoshop.layers.value(layer).isEmpty) return false;
    // TIFF files may carry thumbnails.
    return spec.width > 0 && spec.height > 0 &&
           !(spec.get_int_attribute("tiff:subfiletype") & REDUCED);
}

int LibraryFile::orientation() const
{
    // These come upright, and a tag that says otherwise was left behind.
    if (m_format == "raw" || m_format == "psd") return 1;
    return m_spec.get_int_attribute("Orientation", 1);
}

qint64 LibraryFile::loadedSize(int image) const
{
    const Page page = m_pages.value(image);
    return HVUtils::isUsableImageSize({page.width, page.height})
               ? qint64(page.width) * page.height * 4
               : 0;
}

Samples LibraryFile::samples() const
{
    const TiffHeader::Page page = m_tiff.pages.value(m_input->current_subimage());
    const bool isTiff = m_format == "tiff";
    // Inks that are packed as a photo are colours all the same.
    const bool isRaw = m_rawColors && m_spec.get_string_attribute("compression") != "jpeg";
    Samples result;
    result.linear = isLinear();
    // Of grey pages on which 0 is white the library turns round those of 8 bits alone.
    const bool isNegative = isTiff && page.colors == TiffHeader::Page::WhiteIsZero &&
                            m_spec.format != OIIO::TypeDesc::UINT8;
    result.inks = isTiff && (isRaw || isNegative);
    if (page.hasClearPalette()) result.palette = page.palette;
    result.colors = m_spec.nchannels < 3 ? 1 : isRaw && m_spec.nchannels > 3 ? 4 : 3;
    bool hasAlpha = m_spec.alpha_channel == result.colors;
    if (isRaw || page.hasClearPalette())
        hasAlpha = m_spec.nchannels > result.colors && (!isTiff || page.hasAlpha());
    if (hasAlpha) result.alpha = result.colors;
    result.channels = result.colors + (hasAlpha ? 1 : 0);
    // Single rows come with all that they have.
    if (m_format == "fits") result.channels = m_spec.nchannels;
    // The library marks only some images of these formats, and multiplies none.
    const bool marked = m_format != "psd" && m_format != "jpeg2000";
    result.multiplied = hasAlpha && marked && !m_spec.get_int_attribute("oiio:UnassociatedAlpha");
    if (result.inks) result.multiplied = page.extra == TiffHeader::Page::MultipliedAlpha;
    return result;
}

bool LibraryFile::isLinear() const
{
    // By what these formats are: only some versions of the library say so of each file.
    return m_format == "openexr" ||
           (m_format == "hdr" && m_spec.get_float_attribute("oiio:Gamma", 1) == 1);
}

/// Medical pictures with more than 8 bits hold what a device has measured. The library gives these
/// values without a sign, also where it says otherwise.
bool LibraryFile::isMeasured() const
{
    return m_format == "dicom" && m_spec.nchannels == 1 && m_spec.format.size() == sizeof(quint16);
}

BitmapPointer LibraryFile::load(int image, const HVUtils::Progress& progress)
{
    const Page page = m_pages.value(image);
    if (!openFor(page.hasRawColors) || !m_input->seek_subimage(page.subImage, 0)) return nullptr;
    // Another image's error is none of this one.
    (void)m_input->geterror();
    m_spec = m_input->spec();
    const bool turned = isTurned(orientation());
    // Not the page's size: somebody may have written into the file since it was opened.
    BitmapPointer bitmap = turned ? allocate(ARGB, m_spec.height, m_spec.width, 4)
                                  : allocate(ARGB, m_spec.width, m_spec.height, 4);
    if (!bitmap) return nullptr;
    // The library makes 8 bits of 16 by way of floats, on one core.
    const bool isDeep = isLinear() || m_spec.format == OIIO::TypeDesc::UINT16;
    const bool loaded = isMeasured() ? loadMeasured(page.subImage, bitmap.get())
                        : isDeep     ? loadBands<quint16>(page.subImage, bitmap.get(), progress)
                                     : loadBands<quint8>(page.subImage, bitmap.get(), progress);
    if (!loaded) return nullptr;
    if (page.subImage > 0 && m_format == "psd") {
        bitmap->xOffset = m_spec.x;
        bitmap->yOffset = m_spec.y;
    }
    return bitmap;
}

LayerTraits LibraryFile::traits(int image) const
{
    const int layer = m_pages.value(image).subImage - 1;
    return layer >= 0 && layer < m_photoshop.layers.size() ? m_photoshop.layers[layer].traits
                                                           : LayerTraits();
}

template <class T>
bool LibraryFile::loadBands(int subImage, GFL_BITMAP* bitmap, const HVUtils::Progress& progress)
{
    BandPlacer placer(samples(), orientation(), m_spec.width, m_spec.height, bitmap);
    // Whole strips and tiles are decoded once, so a band holds some of them.
    const int strip = qBound(
        1, qMax(m_spec.tile_height, m_spec.get_int_attribute("tiff:RowsPerStrip")), m_spec.height);
    const int rows = strip * qMax(1, 64 / strip);
    std::vector<T> buffer;
    int reported = -1;
    for (int y = 0; y < m_spec.height; y += rows) {
        const Band band{m_spec.width, y, qMin(y + rows, m_spec.height)};
        if (!readBand(subImage, band, &buffer)) return false;
        placer.place(&buffer, band);
        const int percent = int(qint64(band.endRow) * 100 / m_spec.height);
        if (progress && percent != std::exchange(reported, percent)) progress(percent);
    }
    return true;
}

/// Such values are dark or bright only beside one another.
bool LibraryFile::loadMeasured(int subImage, GFL_BITMAP* bitmap)
{
    const Band all{m_spec.width, 0, m_spec.height};
    std::vector<quint16> values;
    if (!readBand(subImage, all, &values)) return false;
    const auto [low, high] = std::minmax_element(values.begin(), values.end());
    const quint32 darkest = *low;
    const quint32 range = qMax(1u, *high - darkest);
    for (quint16& value : values) value = quint16((value - darkest) * 65535 / range);
    BandPlacer(samples(), 1, all.width, all.endRow, bitmap).place(&values, all);
    return true;
}

template <class T>
bool LibraryFile::readBand(int subImage, const Band& band, std::vector<T>* buffer)
{
    const int channels = samples().channels;
    OIIO::TypeDesc type = OIIO::BaseTypeFromC<T>::value;
    // Asked for the type that it has, the library copies each band by way of a large new buffer.
    if ((type == m_spec.format && channels == m_spec.nchannels && m_spec.channelformats.empty()) ||
        isMeasured())
        type = OIIO::TypeDesc::UNKNOWN;
    buffer->resize(size_t(band.endRow - band.firstRow) * size_t(band.width) * size_t(channels));
    const int top = m_spec.y + band.firstRow;
    const int bottom = m_spec.y + band.endRow;
    if (m_format == "fits") {
        // The library has each row one too low, and only single ones beyond the picture.
        T* row = buffer->data();
        for (int y = top; y < bottom; ++y, row += qsizetype(band.width) * channels)
            if (!m_input->read_scanline(y + 1, m_spec.z, type, row)) return false;
        return true;
    }
    if (m_spec.tile_width > 0)
        return m_input->read_tiles(subImage, 0, m_spec.x, m_spec.x + m_spec.width, top, bottom,
                                   m_spec.z, m_spec.z + 1, 0, channels, type, buffer->data());
    return m_input->read_scanlines(subImage, 0, top, bottom, m_spec.z, 0, channels, type,
                                   buffer->data());
}

} // namespace

std::unique_ptr<PictureFile> openLibraryFile(const QString& path, const QByteArray& format)
{
    return opened<LibraryFile>(path, format);
}

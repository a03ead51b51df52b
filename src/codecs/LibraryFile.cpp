#include "codecs/LibraryFile.h"

#include "codecs/ColorProfiles.h"
#include "codecs/HeaderChecks.h"
#include "codecs/MemoryFile.h"
#include "codecs/PhotoshopHeader.h"
#include "codecs/PhotoshopLayers.h"
#include "codecs/Resolution.h"
#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_rounding.h"

#include <OpenImageIO/imageio.h>

#include <opencv2/core/utility.hpp>

#include <QList>
#include <QRgb>
#include <QSemaphore>
#include <QThreadPool>
#include <QtEndian>

#include <array>
#include <vector>

using namespace imaging;

namespace {

/// Where a pixel of the file lands in the upright picture: `first` plus x and y steps.
struct Placement
{
    qsizetype first = 0;
    qsizetype xStep = 1;
    qsizetype yStep = 0;
};

Placement placement(int orientation, int width, int height)
{
    const qsizetype right = width - 1;
    const qsizetype bottom = height - 1;
    const qsizetype line = isTurned(orientation) ? height : width;
    switch (orientation) {
    case 2:
        return {right, -1, line};
    case 3:
        return {right + bottom * line, -1, -line};
    case 4:
        return {bottom * line, 1, -line};
    case 5:
        return {0, line, 1};
    case 6:
        return {bottom, line, -1};
    case 7:
        return {bottom + right * line, -line, -1};
    case 8:
        return {right * line, -line, 1};
    default:
        return {0, 1, line};
    }
}

/// What an 8-bit sRGB value is for each 16-bit linear one.
const std::vector<quint8>& linearToSrgb()
{
    static const std::vector<quint8> table = [] {
        std::vector<quint8> result(65536);
        for (int i = 0; i < 65536; ++i) {
            const double v = i / 65535.0;
            const double srgb = v <= 0.0031308 ? v * 12.92 : 1.055 * std::pow(v, 1 / 2.4) - 0.055;
            result[size_t(i)] = quint8(HVUtils::roundHalfUp(srgb * 255));
        }
        return result;
    }();
    return table;
}

/// How the samples of a band become colours.
struct Samples
{
    int channels = 0;
    int colors = 3;
    int alpha = -1;
    bool multiplied = false;
};

/// Sample types: quint8 holds sRGB, quint16 linear light.
template <class T>
std::array<quint8, 4> toArgb(const T* sample, const Samples& samples)
{
    constexpr quint32 FULL = std::numeric_limits<T>::max();
    const quint32 alpha = samples.alpha < 0 ? FULL : sample[samples.alpha];
    std::array<quint8, 4> result;
    result[0] = quint8(sizeof(T) == 1 ? alpha : (alpha + 128) / 257);
    for (int i = 0; i < 3; ++i) {
        quint32 value = sample[samples.colors == 1 ? 0 : i];
        // Inks are stored as the light that they let through.
        if (samples.colors == 4) value = (value * sample[3] + FULL / 2) / FULL;
        if (samples.multiplied && alpha < FULL)
            value =
                alpha == 0 ? 0 : qMin(FULL, quint32((quint64(value) * FULL + alpha / 2) / alpha));
        if constexpr (sizeof(T) == 1) {
            result[size_t(i) + 1] = quint8(value);
        } else {
            result[size_t(i) + 1] = linearToSrgb()[value];
        }
    }
    return result;
}

struct Band
{
    int width;
    int firstRow;
    int endRow;
};

/// Places the bands of most photos, which are upright and have nothing but colours: each in another
/// thread, while the next one is decoded.
class PlainPlacer
{
public:
    explicit PlainPlacer(quint8* target)
        : m_target(target)
    {
    }
    ~PlainPlacer() { m_placed.acquire(m_started); }
    Q_DISABLE_COPY_MOVE(PlainPlacer)

    void place(std::vector<quint8>&& rgb, const Band& band)
    {
        const auto pixels = std::make_shared<std::vector<quint8>>(std::move(rgb));
        quint8* const target = m_target + 4 * qsizetype(band.firstRow) * band.width;
        const auto work = [pixels, target] {
            quint8* pixel = target;
            for (size_t i = 0; i < pixels->size(); i += 3, pixel += 4)
                qToBigEndian(qRgb((*pixels)[i], (*pixels)[i + 1], (*pixels)[i + 2]), pixel);
        };
        const bool isStarted = QThreadPool::globalInstance()->tryStart([this, work] {
            work();
            m_placed.release();
        });
        if (isStarted) {
            ++m_started;
        } else {
            work();
        }
    }

private:
    quint8* m_target;
    QSemaphore m_placed;
    int m_started = 0;
};

template <class T>
void placeBand(const T* source, const Samples& samples, const Band& band, const Placement& place,
               quint8* target)
{
    // Blocks keep a picture that lies on its side within the cache.
    constexpr int BLOCK = 128;
    cv::parallel_for_(cv::Range(0, (band.width + BLOCK - 1) / BLOCK), [&](const cv::Range& range) {
        for (int left = range.start * BLOCK; left < range.end * BLOCK; left += BLOCK) {
            const int columns = qMin(BLOCK, band.width - left);
            for (int y = band.firstRow; y < band.endRow; ++y) {
                const T* sample =
                    source + (qsizetype(y - band.firstRow) * band.width + left) * samples.channels;
                quint8* pixel = target + 4 * (place.first + left * place.xStep + y * place.yStep);
                for (int x = 0; x < columns; ++x) {
                    const std::array<quint8, 4> argb = toArgb(sample, samples);
                    std::memcpy(pixel, argb.data(), argb.size());
                    sample += samples.channels;
                    pixel += 4 * place.xStep;
                }
            }
        }
    });
}

class LibraryFile : public PictureFile
{
public:
    bool open(const QString& path, const QByteArray& format);

    Info info() const override { return m_info; }
    qint64 loadedSize(int image) const override;
    BitmapPointer load(int image, const HVUtils::Progress& progress) override;
    LayerTraits traits(int image) const override;

private:
    /// An image of the file that can be shown, and its number there.
    struct Page
    {
        int subImage;
        int width;
        int height;
    };

    bool openInput(const QString& path);
    bool hasRawColors() const;
    void findPages();
    bool isShown(int subImage) const;
    int orientation() const;
    Samples samples() const;
    bool isLinear() const;
    template <class T>
    bool loadBands(int subImage, GFL_BITMAP* bitmap, const HVUtils::Progress& progress);
    template <class T>
    bool readBand(int subImage, const Band& band, std::vector<T>* buffer);

    /// What the library reads in the place of a file that it doesn't understand.
    std::unique_ptr<MemoryFile> m_copy;
    std::unique_ptr<OIIO::ImageInput> m_input;
    OIIO::ImageSpec m_spec;
    QByteArray m_format;
    PhotoshopHeader m_photoshop;
    Info m_info;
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
    if (format == "openexr" && !hasSoundAttributes(path)) return false;
    if (!hasSoundProfiles(path, format) || !openInput(path)) return false;
    findPages();
    if (m_pages.isEmpty()) return false;

    const bool turned = isTurned(orientation());
    m_info.width = turned ? m_spec.height : m_spec.width;
    m_info.height = turned ? m_spec.width : m_spec.height;
    // The library overwrites a photo's own tags with what the file's header says.
    const Resolution tagged = format == "jpeg" ? photoResolution(path) : Resolution();
    const Resolution resolution = tagged.isValid()  ? tagged
                                  : format == "psd" ? m_photoshop.resolution
                                                    : resolutionOf(m_spec);
    m_info.xdpi = turned ? resolution.y : resolution.x;
    m_info.ydpi = turned ? resolution.x : resolution.y;
    m_info.images = int(m_pages.size());
    m_info.format = format;
    return true;
}

bool LibraryFile::openInput(const QString& path)
{
    m_input = OIIO::ImageInput::create(m_format.toStdString());
    OIIO::ImageSpec wishes;
    wishes.attribute("oiio:UnassociatedAlpha", 1);
    if (hasRawColors()) wishes.attribute("oiio:RawColor", 1);
    const QByteArray unzipped = m_format == "psd" ? withUnzippedLayers(path) : QByteArray();
    if (!unzipped.isEmpty()) {
        m_copy = std::make_unique<MemoryFile>("psd");
        if (!m_copy->store(unzipped)) return false;
    }
    const QString readable = m_copy ? m_copy->path() : path;
    return m_input && m_input->open(readable.toStdString(), m_spec, wishes);
}

/// Layers lose their alpha when the library converts their colours.
bool LibraryFile::hasRawColors() const
{
    const auto& layers = m_photoshop.layers;
    return (m_photoshop.mode == PhotoshopHeader::Grey ||
            m_photoshop.mode == PhotoshopHeader::Cmyk) &&
           std::any_of(layers.begin(), layers.end(),
                       [](const PhotoshopHeader::Layer& layer) { return !layer.isEmpty; });
}

void LibraryFile::findPages()
{
    m_pages.append({0, m_spec.width, m_spec.height});
    // Going to another image of the other formats decodes it.
    if (m_format != "psd" && m_format != "tiff" && m_format != "openexr") return;
    for (int i = 1; m_input->seek_subimage(i, 0); ++i)
        if (isShown(i)) m_pages.append({i, m_input->spec().width, m_input->spec().height});
    m_input->seek_subimage(0, 0);
    (void)m_input->geterror();
    // The first image of a layered file is what the layers look like together.
    if (m_format == "psd" && m_pages.size() > 1) m_pages.removeFirst();
}

bool LibraryFile::isShown(int subImage) const
{
    constexpr int REDUCED = 1;
    const OIIO::ImageSpec& spec = m_input->spec();
    if (m_format == "psd" && m_photoshop.layers.value(subImage - 1).isEmpty) return false;
    // TIFF files may carry thumbnails.
    return spec.width > 0 && spec.height > 0 &&
           (subImage == 0 || !(spec.get_int_attribute("tiff:subfiletype") & REDUCED));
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
    Samples result;
    result.colors = m_spec.nchannels < 3 ? 1 : hasRawColors() && m_spec.nchannels > 3 ? 4 : 3;
    const bool hasAlpha =
        hasRawColors() ? m_spec.nchannels > result.colors : m_spec.alpha_channel == result.colors;
    if (hasAlpha) result.alpha = result.colors;
    result.channels = result.colors + (hasAlpha ? 1 : 0);
    // The library marks only some images of these formats, and multiplies none.
    const bool marked = m_format != "psd" && m_format != "jpeg2000";
    result.multiplied = hasAlpha && marked && !m_spec.get_int_attribute("oiio:UnassociatedAlpha");
    return result;
}

bool LibraryFile::isLinear() const
{
    const std::string space = m_spec.get_string_attribute("oiio:ColorSpace");
    return OIIO::Strutil::iequals(space, "linear") || space == "lin_srgb" ||
           space == "scene_linear";
}

BitmapPointer LibraryFile::load(int image, const HVUtils::Progress& progress)
{
    const Page page = m_pages.value(image);
    if (!m_input->seek_subimage(page.subImage, 0)) return nullptr;
    m_spec = m_input->spec();
    const bool turned = isTurned(orientation());
    BitmapPointer bitmap = turned ? allocate(ARGB, page.height, page.width, 4)
                                  : allocate(ARGB, page.width, page.height, 4);
    if (!bitmap) return nullptr;
    const bool loaded = isLinear() ? loadBands<quint16>(page.subImage, bitmap.get(), progress)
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
    const Samples samples = this->samples();
    const Placement place = placement(orientation(), m_spec.width, m_spec.height);
    // Whole strips and tiles are decoded once, so a band holds some of them.
    const int strip = qBound(
        1, qMax(m_spec.tile_height, m_spec.get_int_attribute("tiff:RowsPerStrip")), m_spec.height);
    const int rows = strip * qMax(1, 64 / strip);
    const bool isPlain =
        sizeof(T) == 1 && samples.channels == 3 && samples.colors == 3 && orientation() <= 1;
    PlainPlacer plain(bitmap->data);
    std::vector<T> buffer;
    int reported = -1;
    for (int y = 0; y < m_spec.height; y += rows) {
        const Band band{m_spec.width, y, qMin(y + rows, m_spec.height)};
        if (!readBand(subImage, band, &buffer)) return false;
        if constexpr (sizeof(T) == 1) {
            if (isPlain) plain.place(std::move(buffer), band);
        }
        if (!isPlain) placeBand(buffer.data(), samples, band, place, bitmap->data);
        const int percent = int(qint64(band.endRow) * 100 / m_spec.height);
        if (progress && percent != std::exchange(reported, percent)) progress(percent);
    }
    // A cut photo reads without an error, its lower part grey.
    return m_input->geterror().find("Premature end") == std::string::npos;
}

template <class T>
bool LibraryFile::readBand(int subImage, const Band& band, std::vector<T>* buffer)
{
    const int channels = samples().channels;
    OIIO::TypeDesc type = OIIO::BaseTypeFromC<T>::value;
    // Asked for the type that it has, the library copies each band by way of a large new buffer.
    if (type == m_spec.format && channels == m_spec.nchannels && m_spec.channelformats.empty())
        type = OIIO::TypeDesc::UNKNOWN;
    buffer->resize(size_t(band.endRow - band.firstRow) * size_t(band.width) * size_t(channels));
    const int top = m_spec.y + band.firstRow;
    const int bottom = m_spec.y + band.endRow;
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

#include "codecs/HeifFile.h"

#include "imaging/PhotoTags.h"
#include "imaging/PictureFile.h"

#include <libheif/heif.h>

using namespace imaging;

namespace {

template <auto free>
struct Releaser
{
    template <class T>
    void operator()(T* object) const
    {
        free(object);
    }
};

using HeifImage = std::unique_ptr<heif_image, Releaser<heif_image_release>>;

/// A photo as telephones store them. Its own library turns it upright and, unlike the one for the
/// other formats, says how large the decoded picture really is.
class HeifFile : public PictureFile
{
public:
    bool open(const QString& path);

    BitmapPointer load(int image, const HVUtils::Progress& progress) override;

private:
    void readResolution();

    std::unique_ptr<heif_context, Releaser<heif_context_free>> m_context;
    std::unique_ptr<heif_image_handle, Releaser<heif_image_handle_release>> m_picture;
};

bool HeifFile::open(const QString& path)
{
    m_context.reset(heif_context_alloc());
    if (heif_context_read_from_file(m_context.get(), path.toUtf8(), nullptr).code) return false;
    heif_image_handle* picture = nullptr;
    if (heif_context_get_primary_image_handle(m_context.get(), &picture).code) return false;
    m_picture.reset(picture);
    m_info.width = heif_image_handle_get_width(picture);
    m_info.height = heif_image_handle_get_height(picture);
    m_info.images = 1;
    m_info.format = "heif";
    readResolution();
    return true;
}

void HeifFile::readResolution()
{
    heif_item_id tags = 0;
    if (heif_image_handle_get_list_of_metadata_block_IDs(m_picture.get(), "Exif", &tags, 1) != 1)
        return;
    QByteArray data(qsizetype(heif_image_handle_get_metadata_size(m_picture.get(), tags)), '\0');
    if (heif_image_handle_get_metadata(m_picture.get(), tags, data.data()).code) return;
    constexpr int OFFSET_SIZE = 4;
    const PhotoTags photo = readPhotoTags(data.mid(OFFSET_SIZE));
    m_info.xdpi = photo.xdpi;
    m_info.ydpi = photo.ydpi;
}

BitmapPointer HeifFile::load(int, const HVUtils::Progress& progress)
{
    if (progress) progress(0);
    heif_image* decoded = nullptr;
    if (heif_decode_image(m_picture.get(), &decoded, heif_colorspace_RGB,
                          heif_chroma_interleaved_RGBA, nullptr)
            .code)
        return nullptr;
    const HeifImage image(decoded);
    int lineLength = 0;
    const quint8* pixels =
        heif_image_get_plane_readonly(image.get(), heif_channel_interleaved, &lineLength);
    const int width = heif_image_get_width(image.get(), heif_channel_interleaved);
    const int height = heif_image_get_height(image.get(), heif_channel_interleaved);
    BitmapPointer bitmap = pixels ? allocate(ARGB, width, height, 4) : nullptr;
    if (!bitmap) return nullptr;
    for (int y = 0; y < height; ++y) {
        const quint8* source = pixels + qsizetype(y) * lineLength;
        quint8* target = bitmap->row(y);
        for (int x = 0; x < width; ++x, source += 4, target += 4) {
            target[0] = source[3];
            std::copy_n(source, 3, target + 1);
        }
    }
    if (progress) progress(100);
    return bitmap;
}

/// Null for want of memory.
HeifImage toHeifImage(const GFL_BITMAP& bitmap)
{
    const int channels = isOpaque(bitmap) ? 3 : 4;
    heif_image* created = nullptr;
    heif_image_create(bitmap.width, bitmap.height, heif_colorspace_RGB,
                      channels == 3 ? heif_chroma_interleaved_RGB : heif_chroma_interleaved_RGBA,
                      &created);
    HeifImage image(created);
    if (!image ||
        heif_image_add_plane(created, heif_channel_interleaved, bitmap.width, bitmap.height, 8)
            .code)
        return nullptr;
    int lineLength = 0;
    quint8* pixels = heif_image_get_plane(created, heif_channel_interleaved, &lineLength);
    for (int y = 0; y < bitmap.height; ++y) {
        const quint8* source = bitmap.row(y);
        quint8* target = pixels + qsizetype(y) * lineLength;
        for (int x = 0; x < bitmap.width; ++x, source += 4, target += channels) {
            std::copy_n(source + 1, 3, target);
            if (channels == 4) target[3] = source[0];
        }
    }
    return image;
}

heif_error append(heif_context*, const void* bytes, size_t size, void* data)
{
    static_cast<QByteArray*>(data)->append(static_cast<const char*>(bytes), qsizetype(size));
    return {heif_error_Ok, heif_suberror_Unspecified, ""};
}

} // namespace

QByteArray encodeHeic(const GFL_BITMAP& bitmap, int dpi)
{
    const std::unique_ptr<heif_context, Releaser<heif_context_free>> context(heif_context_alloc());
    heif_encoder* found = nullptr;
    heif_context_get_encoder_for_format(context.get(), heif_compression_HEVC, &found);
    const std::unique_ptr<heif_encoder, Releaser<heif_encoder_release>> encoder(found);
    const HeifImage image = toHeifImage(bitmap);
    if (!encoder || !image) return {};
    // The library's own choice takes twice the time for files that are 3 % smaller.
    heif_encoder_set_parameter_string(found, "preset", "medium");
    heif_image_handle* encoded = nullptr;
    if (heif_context_encode_image(context.get(), image.get(), found, nullptr, &encoded).code)
        return {};
    const std::unique_ptr<heif_image_handle, Releaser<heif_image_handle_release>> picture(encoded);
    const QByteArray tags = photoTags(dpi);
    heif_context_add_exif_metadata(context.get(), encoded, tags.data(), int(tags.size()));
    QByteArray data;
    heif_writer writer{1, append};
    return heif_context_write(context.get(), &writer, &data).code ? QByteArray() : data;
}

std::unique_ptr<PictureFile> openHeifFile(const QString& path)
{
    return opened<HeifFile>(path);
}

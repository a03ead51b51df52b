#include "codecs/GifWriter.h"
#include "codecs/HeifFile.h"
#include "codecs/LibraryFile.h"
#include "codecs/LibraryWriter.h"
#include "codecs/PdfWriter.h"
#include "imaging/Codecs.h"

namespace {

class Module : public imaging::Codecs
{
public:
    std::unique_ptr<imaging::PictureFile> open(const QString& path,
                                               const QByteArray& format) const override
    {
        return format == "heif" ? openHeifFile(path) : openLibraryFile(path, format);
    }

    QByteArray encode(const GFL_BITMAP& bitmap, const imaging::Format& format,
                      const imaging::SaveOptions& options) const override
    {
        if (format.name == "gif") return encodeGif(bitmap);
        if (format.name == "pdf") return encodePdf(bitmap, options.dpi);
        if (format.name == "heif" && format.suffix != "avif")
            return encodeHeic(bitmap, options.dpi);
        return encodeByLibrary(bitmap, format, options);
    }
};

} // namespace

/// Where the program enters the module.
extern "C" Q_DECL_EXPORT const imaging::Codecs* tessaroCodecs()
{
    static const Module module;
    return &module;
}

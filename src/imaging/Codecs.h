#pragma once

#include "imaging/PictureFile.h"

namespace imaging {

struct Format;
struct SaveOptions;

/// The libraries behind most formats. They bring hundreds of others along, which take long to load:
/// they live in a module that the process of picture files (src/pictures) loads when it needs it.
class Codecs
{
public:
    virtual ~Codecs() = default;

    /// Null when there is no picture in the file.
    virtual std::unique_ptr<PictureFile> open(const QString& path,
                                              const QByteArray& format) const = 0;
    /// A whole file of an ARGB bitmap; empty when the format can't hold it.
    virtual QByteArray encode(const GFL_BITMAP& bitmap, const Format& format,
                              const SaveOptions& options) const = 0;
};

/// Null when the module is missing.
const Codecs* codecs();

} // namespace imaging

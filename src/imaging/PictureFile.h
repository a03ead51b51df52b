#pragma once

#include "imaging/Reader.h"

namespace imaging {

/// One opened picture file; one class for each library that can read some.
class PictureFile
{
public:
    virtual ~PictureFile() = default;

    virtual Info info() const = 0;
    /// Bytes that the image takes once it is loaded; 0 when there is no such image.
    virtual qint64 loadedSize(int image) const = 0;
    virtual BitmapPointer load(int image, const HVUtils::Progress& progress) = 0;
    virtual LayerTraits traits(int) const { return {}; }
};

/// A file of that class, or null when its open() finds no picture.
template <class File, class... Arguments>
std::unique_ptr<PictureFile> opened(const Arguments&... arguments)
{
    auto file = std::make_unique<File>();
    if (!file->open(arguments...)) return nullptr;
    return file;
}

/// Null when there is no picture in the file.
std::unique_ptr<PictureFile> openQtFile(const QString& path, const QByteArray& format);
std::unique_ptr<PictureFile> openTargaFile(const QString& path);

} // namespace imaging

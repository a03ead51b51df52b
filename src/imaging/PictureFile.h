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
    virtual BitmapPointer load(int image, const Progress& progress) = 0;
    virtual LayerTraits traits(int) const { return {}; }
};

/// Null when there is no picture in the file.
std::unique_ptr<PictureFile> openQtFile(const QString& path, const QByteArray& format);
std::unique_ptr<PictureFile> openTargaFile(const QString& path);

} // namespace imaging

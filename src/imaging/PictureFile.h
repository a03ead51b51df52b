#pragma once

#include "hv_utils/hvu_rounding.h"
#include "imaging/Reader.h"

namespace imaging {

/// True for photos that lie on a side. Orientations as their tags store them: 1 is upright, 3
/// upside down, 6 and 8 lie on a side, the others are mirrored too.
inline bool isTurned(int orientation)
{
    return orientation >= 5 && orientation <= 8;
}

/// Whole dots an inch; 0 for what can't be a resolution.
inline int toDpi(double value)
{
    return value > 0 && value < 65535 ? HVUtils::roundHalfUp(value) : 0;
}

/// One opened picture file; one class for each library that can read some.
class PictureFile
{
public:
    virtual ~PictureFile() = default;

    const Info& info() const { return m_info; }
    /// Bytes that the image takes once it is loaded; 0 when there is no such image.
    virtual qint64 loadedSize(int) const { return qint64(m_info.width) * m_info.height * 4; }
    virtual BitmapPointer load(int image, const HVUtils::Progress& progress) = 0;
    virtual LayerTraits traits(int) const { return {}; }

protected:
    /// Known once the file is open.
    Info m_info;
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
std::unique_ptr<PictureFile> openPngFile(const QString& path, const std::stop_token& stop);
std::unique_ptr<PictureFile> openJpegFile(const QString& path, const std::stop_token& stop);
std::unique_ptr<PictureFile> openTargaFile(const QString& path);

} // namespace imaging

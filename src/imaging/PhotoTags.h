#pragma once

#include <QByteArray>

namespace imaging {

struct Info;

/// What a photo's tags (EXIF) say about how it is shown. JPEG, PNG and WebP files have them.
struct PhotoTags
{
    /// As isTurned() explains.
    int orientation = 1;
    /// Dots an inch; 0 when unknown.
    int xdpi = 0;
    int ydpi = 0;
};

/// In bytes, as a damaged file claims any size for them. Some have a small picture among them.
constexpr qint64 MOST_TAGS = 8 << 20;

PhotoTags readPhotoTags(QByteArray block);

/// The block of tags for a picture in sRGB colours; without a resolution when `dpi` is 0.
QByteArray photoTags(int dpi);

/// Turns what a file's header says of the stored picture into what is shown, with the tags'
/// resolution where the header has none.
void applyTags(const PhotoTags& tags, Info* info);

} // namespace imaging

#pragma once

#include "imaging/Bitmap.h"

#include <QByteArray>

class QIODevice;

namespace imaging {

/// What a photo's tags say about how it is shown.
struct PhotoTags
{
    /// As isTurned() explains.
    int orientation = 1;
    /// Dots an inch; 0 when unknown.
    int xdpi = 0;
    int ydpi = 0;
};

/// Qt reads and writes WebP files without their tags.
PhotoTags readWebpTags(QIODevice& file);
/// The file of that picture with its resolution in dots an inch.
QByteArray withResolution(const QByteArray& webp, const GFL_BITMAP& bitmap, int dpi);

} // namespace imaging

#pragma once

#include "imaging/Bitmap.h"

#include <QByteArray>

class QIODevice;

namespace imaging {

// The libraries read and write WebP files without their tags.

/// The block for readPhotoTags().
QByteArray webpTags(QIODevice& file);
/// The file of that picture with its resolution in dots an inch.
QByteArray withResolution(const QByteArray& webp, const GFL_BITMAP& bitmap, int dpi);

} // namespace imaging

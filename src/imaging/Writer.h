#pragma once

#include "hv_utils/hvu_progress.h"
#include "imaging/Bitmap.h"

#include <QString>

namespace imaging {

struct SaveOptions
{
    /// Dots an inch; 0 is not stored.
    int dpi = 0;
    /// 0 to 100, for JPEG and WebP.
    int quality = 90;
    HVUtils::Progress progress = {};
};

/// Writes an ARGB bitmap in the format of that index. Empty when the file is complete on disk;
/// otherwise it says for the user to read whether the format or the disk refuses the picture, and
/// an older file of that name is untouched.
QString save(const QString& path, const GFL_BITMAP& bitmap, int format, const SaveOptions& options);

} // namespace imaging

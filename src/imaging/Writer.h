#pragma once

#include "imaging/Bitmap.h"

#include <QString>

namespace imaging {

/// Writes an ARGB bitmap in the format of that index. True when the file is complete on disk; on
/// failure an older file of that name is untouched. A resolution of 0 is not stored.
bool save(const QString& path, const GFL_BITMAP& bitmap, int format, int dpi);

} // namespace imaging

#pragma once

#include "imaging/Writer.h"

namespace imaging {

// Each gives the whole file of an ARGB bitmap; nothing when the format can't hold it. They throw
// std::bad_alloc when there is no memory for it.

QByteArray encodeJpeg(const GFL_BITMAP& bitmap, const SaveOptions& options);
QByteArray encodePng(const GFL_BITMAP& bitmap, const SaveOptions& options);
QByteArray encodeWebp(const GFL_BITMAP& bitmap, const SaveOptions& options);

} // namespace imaging

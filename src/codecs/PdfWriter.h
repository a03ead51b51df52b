#pragma once

#include "imaging/Bitmap.h"

#include <QByteArray>

/// A file of one page without margins, as large as the picture of an ARGB bitmap is in print. Only
/// for a process that may end: without memory, some versions of Qt don't come back.
QByteArray encodePdf(const GFL_BITMAP& bitmap, int dpi);

#pragma once

#include "imaging/Formats.h"
#include "imaging/Writer.h"

/// A whole file of an ARGB bitmap; empty when the format can't hold it.
QByteArray encodeByLibrary(const GFL_BITMAP& bitmap, const imaging::Format& format,
                           const imaging::SaveOptions& options);

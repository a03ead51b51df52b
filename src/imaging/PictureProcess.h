#pragma once

#include "imaging/PictureFile.h"

namespace imaging {

struct Format;
struct SaveOptions;

// What a process of its own does (src/pictures), because damaged files make the libraries crash,
// hang or take all memory. Then there is no picture, and nothing else has happened.

/// Null when there is no picture in the file. The process ends with the `stop`.
std::unique_ptr<PictureFile> openInProcess(const QString& path, const QByteArray& format,
                                           const std::stop_token& stop);
/// A whole file of an ARGB bitmap; empty when the format can't hold it.
QByteArray encodeInProcess(const GFL_BITMAP& bitmap, const Format& format,
                           const SaveOptions& options);
/// Has the process start, which takes a moment, for whoever is about to need it.
void prepareProcess();

} // namespace imaging

#pragma once

#include "imaging/PictureFile.h"

/// Null when the library finds no picture in it.
std::unique_ptr<imaging::PictureFile> openHeifFile(const QString& path);

/// A whole HEIC file of an ARGB bitmap; empty when the encoder refuses it.
QByteArray encodeHeic(const GFL_BITMAP& bitmap, int dpi);

#pragma once

#include "imaging/PictureFile.h"

/// Null when the library finds no picture in it.
std::unique_ptr<imaging::PictureFile> openLibraryFile(const QString& path,
                                                      const QByteArray& format);

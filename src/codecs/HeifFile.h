#pragma once

#include "imaging/PictureFile.h"

/// Null when the library finds no picture in it.
std::unique_ptr<imaging::PictureFile> openHeifFile(const QString& path);

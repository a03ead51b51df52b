#pragma once

#include "imaging/Bitmap.h"

#include <QByteArray>

/// A whole GIF file of an ARGB bitmap, in its own colours when there are few, else in the 256 that
/// suit it best. What is more than half transparent becomes clear, the rest lies over white.
QByteArray encodeGif(const GFL_BITMAP& bitmap);

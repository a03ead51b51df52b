#pragma once

#include <QString>

namespace imaging {

/// True when every layer of a Photoshop file has all the colour channels of the file's mode and a
/// size that its data can have. The library trusts the file and crashes, or takes all memory,
/// otherwise.
bool hasSoundLayers(const QString& path);

} // namespace imaging

#pragma once

#include <QString>

namespace imaging {

/// True when every layer of a Photoshop file has all the colour channels of the file's mode. The
/// library trusts it to and crashes otherwise.
bool hasSoundLayers(const QString& path);

} // namespace imaging

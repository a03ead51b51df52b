#pragma once

#include <QString>

namespace imaging {

// What the library trusts a file to have; otherwise it crashes or takes all memory.

/// True when every layer of a Photoshop file has all the colour channels of the file's mode and a
/// size that its data can have.
bool hasSoundLayers(const QString& path);

/// True when an OpenEXR file's attributes are no longer than the file and its windows no larger
/// than a picture can be.
bool hasSoundAttributes(const QString& path);

} // namespace imaging

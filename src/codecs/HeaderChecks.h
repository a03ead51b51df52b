#pragma once

#include <QString>

// What the library trusts a file to have; otherwise it crashes or takes all memory.

/// True when a part of a picture can have this size.
bool isSoundSize(qint64 width, qint64 height);

/// True when an OpenEXR file's attributes are no longer than the file and its windows no larger
/// than a picture can be.
bool hasSoundAttributes(const QString& path);

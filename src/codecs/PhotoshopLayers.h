#pragma once

#include <QByteArray>
#include <QString>

/// A copy of the Photoshop file whose layers are not packed with zlib, which the library for it
/// can't read. Empty when none is.
QByteArray withUnzippedLayers(const QString& path);

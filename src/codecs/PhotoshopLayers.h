#pragma once

#include <QByteArray>
#include <QFile>

#include <optional>

// Copies of Photoshop files that the library can read; empty when they would be no different.

/// The layers are not packed with zlib. Nothing when a packed row claims to be longer than all of
/// its channel: the library would take that much memory for it.
std::optional<QByteArray> withUnzippedLayers(const QString& path);
/// Without what stands behind the layers and the mask, like smart objects and slices.
QByteArray withoutLayerBlocks(const QString& path);
/// Layers without pixels, like the marks around groups, claim to have one: newer versions of the
/// library refuse others. Such files are many and large, so this takes no memory of its own. It
/// lasts as long as `file`.
QByteArrayView withFilledLayers(QFile* file);

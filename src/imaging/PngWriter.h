#pragma once

#include "hv_utils/hvu_progress.h"

#include <QByteArray>
#include <QSize>

#include <functional>

class QImage;

namespace imaging {

/// A picture on its way into a PNG file.
struct PngPicture
{
    QSize size;
    bool hasAlpha = false;
    /// Writes row `y`, three bytes a pixel and with alpha a fourth. Called in several threads.
    std::function<void(int y, quint8* samples)> row;
    /// What the file says beside the pixels: whole chunks.
    QByteArray chunks = {};
};

/// Plain leaves the pixels unpacked, but ready for packing.
enum class PngPacking { Plain, Quick };

/// The whole file. Throws std::bad_alloc when there is no memory for it.
QByteArray toPng(const PngPicture& picture, PngPacking packing,
                 const HVUtils::Progress& progress = {});
/// Much faster than Qt's, which tries all ways to make the file smaller. `image` has 32 bits a
/// pixel.
QByteArray toPng(const QImage& image, PngPacking packing);

} // namespace imaging

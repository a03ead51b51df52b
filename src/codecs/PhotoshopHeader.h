#pragma once

#include "codecs/Resolution.h"
#include "imaging/PictureLayer.h"

#include <QList>

#include <optional>

/// What a Photoshop file tells beside its pixels.
struct PhotoshopHeader
{
    enum Mode { Bitmap = 0, Grey = 1, Indexed = 2, Rgb = 3, Cmyk = 4, Multichannel = 7, Lab = 9 };

    struct Layer
    {
        bool isEmpty = true;
        imaging::LayerTraits traits;
    };

    int mode = Rgb;
    Resolution resolution;
    /// Bottom first. The marks around groups count as empty layers, and what a group does to its
    /// layers is in their own traits.
    QList<Layer> layers;
};

/// Nothing when a part claims to go on behind the file's end, or a layer or its mask to have
/// billions of rows: the library would take gigabytes for it, and a minute.
std::optional<PhotoshopHeader> readPhotoshopHeader(const QString& path);

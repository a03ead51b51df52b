#pragma once

#include <OpenImageIO/imageio.h>

#include <QByteArray>
#include <QString>

/// Whole dots an inch; 0 where a file gives none, or only an aspect ratio.
struct Resolution
{
    int x = 0;
    int y = 0;

    bool isValid() const { return x > 0 && y > 0; }
};

Resolution resolutionOf(const OIIO::ImageSpec& spec);
/// From a block of photo tags (EXIF).
Resolution resolutionOfTags(const QByteArray& tags);
/// From the photo tags of a JPEG file.
Resolution photoResolution(const QString& path);

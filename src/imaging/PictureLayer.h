#pragma once

#include <QImage>
#include <QPainter>
#include <QRect>
#include <QString>

namespace imaging {

/// What a layered file tells of a layer beside its pixels.
struct LayerTraits
{
    QString name = "New Layer";
    double opacity = 1;
    bool visible = true;
    QPainter::CompositionMode mode = QPainter::CompositionMode_SourceOver;
};

/// A picture of a file and its place in the whole.
struct PictureLayer
{
    QRect rect;
    QImage image;
    LayerTraits traits = {};
};

} // namespace imaging

#pragma once

#include <QImage>
#include <QList>

#include <functional>

struct Picture
{
    const char* name;
    std::function<QImage()> make;
};

/// White shapes on black, without soft edges: how far a tip reaches in each direction.
QList<Picture> falloffMasks();

/// What a brush leaves behind; only the alpha channel counts.
QList<Picture> brushShapes();

/// Seamless tiles.
QList<Picture> textures();

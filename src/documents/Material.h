#pragma once

#include <QImage>
#include <QString>

/// What a material layer shows: a picture, tiled.
struct Material
{
    Material() = default;
    Material(const QString& materialUuid, const QString& materialName, const QImage& picture)
        : uuid(materialUuid)
        , name(materialName)
        , preview(picture)
    {
    }

    QString uuid;
    QString name;
    QImage preview;
};

#pragma once

#include <QImage>
#include <QString>

/// Where a material layer shows its material: a picture of the layer's size whose alpha counts.
struct MaterialMask
{
    MaterialMask(const QImage& coverage, const QString& uuid)
        : materialUuid(uuid)
        , image(coverage)
    {
    }

    QString materialUuid;
    QImage image;
};

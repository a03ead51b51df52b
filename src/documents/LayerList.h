#pragma once

#include <QImage>
#include <QList>
#include <QString>

/// One layer to build: its pixels and, for a material layer, the material.
struct LayerTemplate
{
    QImage image;
    QString materialUuid;
};

/// Layers to build a document from, bottom layer first.
class LayerList : public QList<LayerTemplate>
{
public:
    LayerList() = default;
    /// Raster layers, one per picture.
    explicit LayerList(const QList<QImage>& images)
    {
        for (const QImage& image : images) append({image, QString()});
    }
};

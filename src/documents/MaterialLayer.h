#pragma once

#include "documents/Material.h"
#include "documents/MaterialMask.h"
#include "documents/NormalLayer.h"

/// A layer whose painted pixels reveal a material, tiled over the whole layer.
class MaterialLayer : public NormalLayer
{
    Q_OBJECT

public:
    MaterialLayer(const QSize& size, const QString& name, QObject* parent);
    MaterialLayer(const QImage& image, const QString& name, QObject* parent);

    int type() const override { return 1; }
    void update(const QImage& image, const QRect& rect) override;
    void clear() override;

    QString materialUuid() const { return m_material.uuid; }
    QImage materialCanvas() const { return m_materialCanvas; }
    MaterialMask materialMask() const { return m_materialMask; }
    /// The material where `coverage` lies, for that rectangle.
    QImage covered(const QImage& coverage, const QRect& rect) const;
    /// `above` is the picture of all items above this layer, for `rect`.
    void updateMaterialMask(const QImage& above, const QRect& rect);

public slots:
    void setMaterial(const Material& material);

signals:
    void materialChanged(Material material);

private:
    QImage m_materialCanvas;
    Material m_material;
    MaterialMask m_materialMask;
};

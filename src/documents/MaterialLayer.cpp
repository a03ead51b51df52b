#include "documents/MaterialLayer.h"

#include "hv_utils/hvu_image.h"

MaterialLayer::MaterialLayer(const QSize& size, const QString& name, QObject* parent)
    : NormalLayer(size, name, parent)
    , m_materialCanvas(HVUtils::transparentImage(size))
    , m_materialMask(HVUtils::transparentImage(size), QString())
{
}

MaterialLayer::MaterialLayer(const QImage& image, const QString& name, QObject* parent)
    : NormalLayer(image, name, parent)
    , m_materialCanvas(HVUtils::transparentImage(image.size()))
    , m_materialMask(HVUtils::transparentImage(image.size()), QString())
{
}

QImage MaterialLayer::covered(const QImage& coverage, const QRect& rect) const
{
    QImage image = HVUtils::transparentImage(coverage.size());
    if (image.isNull()) return image;
    QPainter painter(&image);
    painter.drawImage(-rect.topLeft(), m_materialCanvas);
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter.drawImage(0, 0, coverage);
    return image;
}

void MaterialLayer::setMaterial(const Material& material)
{
    if (material.uuid.isEmpty() || material.uuid == m_material.uuid) return;
    m_material = material;
    QPainter painter(&m_materialCanvas);
    painter.fillRect(m_materialCanvas.rect(), QBrush(material.preview));
    painter.end();
    m_materialMask.materialUuid = material.uuid;
    if (holdsPixels()) {
        const QRect rect = realLayerRect();
        const QImage image = covered(realLayerData(), rect);
        updateMaterialMask(image, rect);
        NormalLayer::update(image, rect);
    }
    emit materialChanged(material);
}

void MaterialLayer::update(const QImage& image, const QRect& rect)
{
    const QImage painted = covered(image, rect);
    if (!painted.isNull()) {
        QPainter painter(&m_materialMask.image);
        painter.drawImage(rect, painted);
        painter.end();
        updateMaterialMask(painted, rect);
    }
    NormalLayer::update(painted, rect);
}

void MaterialLayer::updateMaterialMask(const QImage& above, const QRect& rect)
{
    QPainter painter(&m_materialMask.image);
    painter.drawImage(rect, dataForRect(rect));
    painter.setCompositionMode(QPainter::CompositionMode_DestinationOut);
    painter.drawImage(rect, above);
}

void MaterialLayer::clear()
{
    NormalLayer::clear();
    m_materialCanvas.fill(0);
    m_material = Material();
}

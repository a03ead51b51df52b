#pragma once

#include "hv_utils/Text.h"
#include "tools/TextSource.h"

#include <QImage>
#include <QPainter>

class LayerGroup;
class VectorLayer;
struct Material;
struct MaterialMask;

/// A light handle on a layer: its place in its document and the document's id. It looks the layer
/// up at every call and gives a neutral answer when document or layer are gone, so it can be kept
/// anywhere. After an insertion below it names another layer.
class LayerAdapter : public TextSource
{
public:
    LayerAdapter(int index, int documentId)
        : m_index(index)
        , m_documentId(documentId)
    {
    }

    int index() const { return m_index; }
    void setIndex(int index) { m_index = index; }
    int documentId() const { return m_documentId; }
    bool isValid() const;
    LayerGroup* item() const;

    Text text() const override;
    void setText(const Text& text) override;
    bool isTextLayer() const override;
    bool hasRasterData() const override;
    bool isVisible() const override;

    bool isNull() const;
    bool isChecked() const;
    bool isLocked() const;
    bool isGroup() const;
    bool hasVector() const;
    bool isVisibleVector() const;
    QString name() const;
    double opacity() const;
    QPainter::CompositionMode compositionMode() const;
    int type() const;
    int groupItemsCount() const;
    QSize size() const;
    QRect rect() const;
    QRect realRect() const;
    /// The visible layers' pixels over realRect().
    QImage realData() const;
    QImage toImage() const;
    QImage preview() const;
    QImage mask() const;
    QImage dataForRect(const QRect& rect) const;
    QList<QRect> updatedRects() const;
    VectorLayer* vectorLayer() const;
    MaterialMask materialMask() const;
    QString materialUuid() const;

    void setVisible(bool visible);
    void setOpacity(double opacity);
    void setName(const QString& name);
    void setLocked(bool locked);
    void setCompositionMode(QPainter::CompositionMode mode);
    void setVisibleVector(bool visible);
    void setMaterial(const Material& material);
    void rasterize();
    void clear();
    void update(const QImage& image, const QRect& rect);
    void shrinkToRect(const QRect& rect);

private:
    int m_index;
    int m_documentId;
};

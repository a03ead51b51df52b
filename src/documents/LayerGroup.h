#pragma once

#include "tools/TextSource.h"

#include <QImage>
#include <QObject>
#include <QPainter>

class NormalLayer;
class VectorLayer;

/// One item of a document: one layer, or several that act as one. A group has a name, an opacity
/// and a visibility of its own, and each of its layers keeps its own; for all else the top layer
/// speaks: its kind, lock, composition mode, text, overlay, mask and size are the group's. Layers
/// are not owned; they are children of the document.
class LayerGroup : public QObject, public TextSource
{
    Q_OBJECT

public:
    LayerGroup(NormalLayer* layer, QObject* parent);

    bool isVisible() const override;
    /// Whether the top layer, which takes strokes and letters, can be seen. In a group that shows
    /// it may be hidden.
    bool showsTopLayer() const;
    Text text() const override;
    void setText(const Text& text) override;
    bool isTextLayer() const override;
    bool hasRasterData() const override;

    /// Joins a layer just below the top layer.
    void group(NormalLayer* layer);
    /// Keeps the top layer and returns all others, bottom first.
    QList<NormalLayer*> ungroup();
    NormalLayer* toLayer() const { return m_layers.last(); }
    const QList<NormalLayer*>& layers() const { return m_layers; }
    int groupItemsCount() const { return int(m_layers.size()); }
    bool isGroup() const { return m_layers.size() > 1; }

    QString name() const;
    double opacity() const;
    int type() const;
    bool isLocked() const;
    bool isNull() const;
    bool hasVector() const;
    bool isVisibleVector() const;
    QPainter::CompositionMode compositionMode() const;
    VectorLayer* vectorLayer() const;
    QImage mask() const;
    QRect rect() const;
    QSize size() const;
    QList<QRect> updatedRects() const;
    QList<QRect> updatedVectorRects() const;

    /// Union of all layers' real rectangles.
    QRect realGroupRect() const;
    /// The visible layers over realGroupRect(); a single layer's opacity is left to the caller.
    QImage realGroupImage() const;
    QImage dataForRect(const QRect& rect) const;
    /// The top layer alone.
    QImage toImage() const;
    QImage preview() const;

    void setLocked(bool locked);
    void setCompositionMode(QPainter::CompositionMode mode);
    void setVisibleVector(bool visible);
    void rasterize();

public slots:
    void setName(const QString& name);
    void setOpacity(double opacity);
    void setVisible(bool visible);
    void setMask(const QImage& mask);
    void update(const QImage& image, const QRect& rect);
    void resize(const QSize& size);
    void clear();
    void cleanRects();

signals:
    void pathCleaned();
    void nameChanged(QString name);
    void opacityChanged(int percent);
    void visibilityChanged(bool visible);
    void updated(QImage image, QRect rect);
    void updated();
    void maskChanged(QImage mask);
    void cleared();
    void sizeChanged(QSize size);
    void lockChanged(bool locked);
    void vectorUpdate();

private:
    void notifyChange();

    QString m_name;
    QList<NormalLayer*> m_layers;
    QRect m_groupRect;
    bool m_visible = true;
    double m_opacity = 1.0;
};

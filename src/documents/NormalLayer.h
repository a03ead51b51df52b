#pragma once

#include "hv_utils/Text.h"
#include "tools/TextSource.h"

#include <QImage>
#include <QObject>
#include <QPainter>

class VectorLayer;

/// A raster layer. It has the document's size but stores pixels only for its real rectangle, which
/// grows with what is written; outside it the layer is transparent. With a text it is a text layer:
/// the text then owns the pixels, and what lay beneath comes back when the text goes. A locked
/// layer ignores nearly every change.
class NormalLayer : public QObject, public TextSource
{
    Q_OBJECT

public:
    NormalLayer(const QSize& size, const QString& name, QObject* parent);
    NormalLayer(const QImage& image, const QString& name, QObject* parent);

    bool isVisible() const override { return m_visible; }
    Text text() const override { return m_text; }
    void setText(const Text& text) override;
    bool isTextLayer() const override { return m_textLayer; }
    bool hasRasterData() const override { return m_hasRasterData; }

    /// An opacity as the whole percentage that is shown: 0.58 is 58, 0.999 is 99.
    static int toPercent(double opacity) { return int(opacity * 100 + 1e-6); }

    /// 0 for a raster layer, 1 for a material layer.
    virtual int type() const { return 0; }
    QSize size() const { return m_size; }
    QRect rect() const { return QRect(QPoint(0, 0), m_size); }
    bool isNull() const { return m_size.isNull(); }
    QString name() const { return m_name; }
    double opacity() const { return m_opacity; }
    bool isLocked() const { return m_locked; }
    QPainter::CompositionMode compositionMode() const { return m_compositionMode; }
    bool isVisibleVector() const { return m_visibleVector; }
    bool hasVector() const;
    VectorLayer* vectorLayer() const { return m_vectorLayer; }
    QRect realLayerRect() const { return m_realRect; }
    const QImage& realLayerData() const { return m_realData; }
    /// False for a layer without pixels, and for one that holds a single transparent one.
    bool holdsPixels() const;
    QImage mask() const { return m_mask; }
    /// The whole layer, small, in the pixels of the screen.
    QImage preview() const;
    /// What changed since the main chain last took it.
    QList<QRect> updatedRects() const { return m_updatedRects; }
    QList<QRect> updatedVectorRects() const { return {rect()}; }
    /// What the layer holds once its text is away, and where.
    std::pair<QImage, QRect> pixelsWithoutText() const;
    /// The whole layer; the stored picture itself when that covers it.
    QImage toImage() const;
    QImage dataForRect(const QRect& rect) const;

    void setLocked(bool locked);
    void setCompositionMode(QPainter::CompositionMode mode);
    void setVisibleVector(bool visible);
    void addRect(const QRect& rect);
    /// Makes it a text layer even without a text.
    void becomeTextLayer() { m_textLayer = true; }
    /// Turns the text into ordinary pixels. A text layer whose text is empty only becomes an
    /// ordinary layer again.
    void rasterize();
    /// Copies the pixels if others hold them, too, as somebody is about to change some. False when
    /// there is no memory for it: left to Qt, the layer would lose them all.
    bool ownPixels();
    /// Keeps only the pixels inside `rect`; a null rectangle empties the layer.
    void shrinkToRect(const QRect& rect);

public slots:
    void setName(const QString& name);
    void setOpacity(qreal opacity);
    void setVisible(bool visible);
    void setMask(const QImage& mask);
    /// Replaces the pixels of `rect`, transparency included.
    virtual void update(const QImage& image, const QRect& rect);
    virtual void resize(const QSize& size);
    virtual void clear();
    void cleanRects();

signals:
    void pathCleaned();
    void nameChanged(QString name);
    void opacityChanged(int percent);
    void visibilityChanged(bool visible);
    /// The changed rectangle and its pixels, or a null image where they don't matter.
    void updated(QImage image, QRect rect);
    void updated();
    void maskChanged(QImage mask);
    void cleared();
    void sizeChanged(QSize size);
    void lockChange(bool locked);
    void vectorUpdate();

private:
    void growTo(const QRect& rect);
    void cropTo(const QRect& rect);
    void replacePixels(const QImage& image, const QRect& rect);
    /// The layer has other pixels there.
    void notifyChange(const QRect& rect, const QImage& pixels = QImage());
    /// The layer shows there in another way; its small picture stays.
    void announce(const QRect& rect, const QImage& pixels);
    void announceOverlay(const QList<QRectF>& rects);
    void init();
    void removeText();
    QImage drawPreview() const;

    QImage m_mask;
    QImage m_realData;
    QRect m_realRect;
    QSize m_size;
    QList<QRect> m_updatedRects;
    QString m_name;
    bool m_visible = true;
    double m_opacity = 1.0;
    VectorLayer* m_vectorLayer = nullptr;
    bool m_visibleVector = true;
    Text m_text;
    QImage m_underText;
    QRect m_underTextRect;
    /// The real rectangle before the text made it grow.
    QRect m_rectWithoutText;
    bool m_rasterWithoutText = false;
    bool m_textLayer = false;
    QPainter::CompositionMode m_compositionMode = QPainter::CompositionMode_SourceOver;
    bool m_locked = false;
    bool m_hasRasterData = false;
    /// Null until somebody looks at it.
    mutable QImage m_preview;
};

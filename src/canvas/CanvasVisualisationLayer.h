#pragma once

#include "tools/VectorPaintTarget.h"

#include <QObject>

class QGraphicsScene;
class QPainter;
class VectorLayer;

/// A picture and an overlay scene that are shown above the document without being part of it. The
/// canvas has one, and the scroll canvas another for what reaches beyond the document.
class CanvasVisualisationLayer : public QObject, public VectorPaintTarget
{
    Q_OBJECT

public:
    explicit CanvasVisualisationLayer(QObject* parent);

    QGraphicsScene* scene() const;
    /// Draws the part that lies under `rect`, given in pixels of the zoomed canvas.
    void render(QPainter* painter, const QRect& rect, double scale);
    /// Makes the picture transparent; the scene stays, and nothing is repainted.
    void clear();
    void resize(const QSize& size);

    QImage input() override;
    QRect inputRect() const override;
    void chain(const QImage& image, const QRect& rect) override;
    QImage output(const QRect& rect) override;
    QList<QRect> affectedArea() override;
    QByteArray vectorInput() override;
    void vectorChain(const QByteArray& data, const QRect& rect) override;
    QList<QRect> vectorAffectedArea() override;
    QByteArray vectorOutput() override;

signals:
    void updated(QRect rect);

private slots:
    void onSceneChanged(QList<QRectF> region);

private:
    /// Made when something is first painted: most documents never need it.
    QImage& image();

    QImage m_image;
    QSize m_size;
    QRect m_paintedRect;
    VectorLayer* m_overlay;
    QByteArray m_overlayData;
};

#pragma once

#include "tools/VectorPaintTarget.h"
#include "vector/VectorLayer.h"

/// The overlay with guides and grid, the last target of the chain above the document. What other
/// tools show there passes through it, and the canvas gets both as one overlay.
class VectorPaintTargetPrivate : public QObject, public VectorPaintTarget
{
    Q_OBJECT

public:
    VectorPaintTargetPrivate();

    /// Items are not owned.
    void addGenericItem(GenericVectorItem* item);
    void removeGenericItem(GenericVectorItem* item);
    QList<GenericVectorItem*> items() const { return m_scene.genericItems(); }
    QRectF sceneRect() const { return m_scene.sceneRect(); }
    QGraphicsItem* itemAt(const QPointF& pos, const QTransform& transform = {}) const;
    /// Items react to the mouse events of the canvas.
    bool event(QEvent* event) override;

    QByteArray vectorInput() override;
    void vectorChain(const QByteArray& data, const QRect& rect) override;
    QList<QRect> vectorAffectedArea() override { return m_affected; }
    QByteArray vectorOutput() override;

public slots:
    void setSceneRect(QRectF rect);
    void updateChain(QList<QRectF> region);

signals:
    void changed();

private:
    VectorLayer m_scene;
    /// The overlay of the tools above.
    QByteArray m_passing;
    QList<QRect> m_affected;
};

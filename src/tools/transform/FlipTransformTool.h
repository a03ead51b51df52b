#pragma once

#include "tools/transform/TransformTool.h"

/// Mirrors by a drag in either direction, or by its buttons. Its menu entries mirror the whole
/// document.
class FlipTransformTool : public TransformTool
{
    Q_OBJECT

public:
    static inline const QString UUID = "{ea326991-50ab-4196-978f-988fc3b062dc}";

    explicit FlipTransformTool(QObject* parent);

    QString toolName() const override { return tr("Flip"); }
    QString uuid() const override { return UUID; }

public slots:
    /// Top and bottom change places.
    void flipHorizontal();
    void flipCanvasHorizontal();
    /// Left and right change places.
    void flipVertical();
    void flipCanvasVertical();

protected:
    QTransform transform() const override;
    void reset() override { m_mirrored = {1, 1}; }
    void initializeControls(const QPolygonF& corners) override;
    void press(const QPointF& point) override { m_start = point; }
    void release(const QPointF& point) override;

private:
    void flip(const QPoint& directions);

    QPointF m_centre;
    QPointF m_start;
    /// -1 along each axis that is turned over.
    QPoint m_mirrored{1, 1};
};

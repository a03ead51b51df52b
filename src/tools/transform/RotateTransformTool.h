#pragma once

#include "tools/transform/TransformTool.h"

/// Turns about a pivot that can be moved, and shows by how much. Its menu entries turn the whole
/// document.
class RotateTransformTool : public TransformTool
{
    Q_OBJECT

public:
    static inline const QString UUID = "{229b1a27-f78b-41ee-bbc5-74c753d33f64}";

    explicit RotateTransformTool(QObject* parent);

    QString toolName() const override { return tr("Rotate"); }
    QString uuid() const override { return UUID; }
    void mouseDoubleClickEvent(PaintMouseEvent& event) override;

public slots:
    void rotate180();
    void rotateCanvas180();
    void rotateCanvas90Left();
    void rotateCanvas90Right();

protected:
    QTransform transform() const override;
    void reset() override;
    void initializeControls(const QPolygonF& corners) override;
    void updateControls() override;
    void press(const QPointF& point) override;
    void drag(const QPointF& point) override;
    void release(const QPointF& point) override;
    TransformCursorBuilder::CursorId cursorAt(const QPointF& point) const override;

private:
    /// From the drag's start to where it is now, clockwise, from above -180 to 180.
    double angle() const;

    TransformItem* m_centre;
    /// From the pivot to the start and to the present point.
    TransformItem* m_startArm;
    TransformItem* m_arm;
    TransformItem* m_label;
    QPointF m_pivot;
    QPointF m_start;
    QPointF m_point;
    bool m_isMovingPivot = false;
    /// After the button for half a turn.
    bool m_isUpsideDown = false;
};

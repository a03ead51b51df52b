#pragma once

#include "vector/Mode.h"

namespace te_vector {

/// Draws new curves from the current point, moves points and control points, splits curves.
class EditMode : public Mode
{
public:
    explicit EditMode(const QSharedPointer<Impl>& impl);

    void showContextMenu(const QPoint& globalPos) override;

    void removeCurve(int index);
    /// Removes every curve that starts or ends where one of the points lies.
    void removePoints(const QList<PointPtr>& points);
    /// Adds a straight curve between the points.
    void joinPoints(const PointPtr& a, const PointPtr& b);

private:
    void selectLastCurve();
    void refreshOwner();
};

/// The press hit nothing: it adds a point and draws a curve to it; dragging pulls out the tangent.
class EditNullTarget : public ITargetProcessing
{
public:
    using ITargetProcessing::ITargetProcessing;
    QRectF mousePress(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers) override;
    QRectF mouseMove(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers) override;
    QRectF mouseRelease(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers) override;
};

/// Makes a point the current one and moves it; dropped on another point, the two may be joined. A
/// drag that leaves the line closed finishes it: no point is current then.
class EditPointTarget : public ITargetProcessing
{
public:
    using ITargetProcessing::ITargetProcessing;
    QRectF mousePress(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers) override;
    QRectF mouseMove(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers) override;
    QRectF mouseRelease(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers) override;

private:
    QPointF m_pressPos;
};

/// Splits a curve where the mouse is released on it.
class EditCurveTarget : public ITargetProcessing
{
public:
    using ITargetProcessing::ITargetProcessing;
    QRectF mousePress(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers) override;
    QRectF mouseMove(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers) override;
    QRectF mouseRelease(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers) override;
};

/// Moves a control point; dropped on its own end point it snaps there, and that end is straight.
class EditControlPointTarget : public ITargetProcessing
{
public:
    using ITargetProcessing::ITargetProcessing;
    QRectF mousePress(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers) override;
    QRectF mouseMove(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers) override;
    QRectF mouseRelease(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers) override;

private:
    void moveControlPoint(const QPointF& pos);
};

} // namespace te_vector

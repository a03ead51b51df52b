#pragma once

#include "vector/Mode.h"

namespace te_vector {

/// Selects points by click, by curve or by rubber band, and drags the selected ones.
class SelectMode : public Mode
{
public:
    explicit SelectMode(const QSharedPointer<Impl>& impl);
};

/// The press hit nothing: a rubber band selects the points inside it.
class SelectNullTarget : public ITargetProcessing
{
public:
    using ITargetProcessing::ITargetProcessing;
    QRectF mousePress(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers) override;
    QRectF mouseMove(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers) override;
    QRectF mouseRelease(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers) override;

private:
    QPointF m_pressPos;
};

/// Selects a point, or toggles it with Control, and drags the selection.
class SelectPointTarget : public ITargetProcessing
{
public:
    using ITargetProcessing::ITargetProcessing;
    QRectF mousePress(const QPointF& pos, Qt::MouseButton,
                      Qt::KeyboardModifiers modifiers) override;
    QRectF mouseMove(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers) override;
    QRectF mouseRelease(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers) override;

private:
    void select(const PointPtr& point, bool toggle);

    QPointF m_pressPos;
    QPointF m_lastPos;
};

/// Selects both ends of a curve and drags the selection.
class SelectDragTarget : public ITargetProcessing
{
public:
    using ITargetProcessing::ITargetProcessing;
    QRectF mousePress(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers) override;
    QRectF mouseMove(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers) override;
    QRectF mouseRelease(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers) override;

private:
    QPointF m_lastPos;
};

} // namespace te_vector

#pragma once

#include "vector/Shape.h"

namespace te_vector {

/// What a press hit.
enum Target { NullTarget = 0, ControlPointTarget = 1, PointTarget = 2, CurveTarget = 4 };

/// Edits a shape from a press to its release, once the press has hit a target. Each step returns
/// the rectangle that it touched.
class ITargetProcessing
{
public:
    explicit ITargetProcessing(const QSharedPointer<Impl>& impl)
        : m_impl(impl)
    {
    }
    virtual ~ITargetProcessing() = default;
    Q_DISABLE_COPY_MOVE(ITargetProcessing)

    virtual QRectF mousePress(const QPointF& pos, Qt::MouseButton button,
                              Qt::KeyboardModifiers modifiers) = 0;
    virtual QRectF mouseMove(const QPointF& pos, Qt::MouseButton button,
                             Qt::KeyboardModifiers modifiers) = 0;
    virtual QRectF mouseRelease(const QPointF& pos, Qt::MouseButton button,
                                Qt::KeyboardModifiers modifiers) = 0;

protected:
    /// Asks whether the point `dropped` shall become one with `target`, on which it was dropped.
    void join(const PointPtr& dropped, const PointPtr& target);
    /// Joins the current point with another one that lies in the hit square of `pos`, if the user
    /// agrees; the other one becomes the current point in any case.
    void joinAt(const QPointF& pos);
    /// Makes one point of the current one and another when both are ends of lines and the drag that
    /// took the `moved` ones along has put them on the very same place.
    bool joinEnds(const QList<PointPtr>& moved);
    /// Shows the handles of the selected curve.
    void showHandles();
    QRectF selectedCurveRect() const;
    void moveSelectedPoints(const QPointF& offset);

    QSharedPointer<Impl> m_impl;
};

/// One way of editing a shape: a press looks what it hit, and that target's processing gets the
/// press, the moves and the release.
class Mode
{
public:
    Mode(const QSharedPointer<Impl>& impl, ModeType type);
    virtual ~Mode();
    Q_DISABLE_COPY_MOVE(Mode)

    virtual void showContextMenu(const QPoint& globalPos);

    ModeType modeType() const { return m_modeType; }
    Target target() const { return m_target; }
    void setTarget(Target target) { m_target = target; }
    QSharedPointer<Impl> impl() const { return m_impl; }

    /// Takes the processing over, unless the target has one already.
    void add(Target target, ITargetProcessing* processing);
    ITargetProcessing* takeTargetProcessing(Target target);

    void testTarget(const QPointF& pos);
    QRectF mousePress(const QPointF& pos, Qt::MouseButton button, Qt::KeyboardModifiers modifiers);
    QRectF mouseMove(const QPointF& pos, Qt::MouseButton button, Qt::KeyboardModifiers modifiers);
    QRectF mouseRelease(const QPointF& pos, Qt::MouseButton button,
                        Qt::KeyboardModifiers modifiers);

protected:
    QSharedPointer<Impl> m_impl;

private:
    ITargetProcessing* processingFor(Qt::MouseButton button) const;

    ModeType m_modeType;
    Target m_target = NullTarget;
    QMap<Target, ITargetProcessing*> m_targetProcessings;
};

} // namespace te_vector

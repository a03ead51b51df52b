/*
 * Routes mouse events to the processing of whatever a press hit, and holds the joining steps that
 * processings share. A press runs testTarget(), which stores the target, the selected curve and
 * the control side; moves and the release then go by that stored target, even when the mouse has
 * left it. Results pass between the steps through the Impl that all of them hold. Joining makes
 * curves refer to one common Point, so that they move together from then on.
 */
#include "vector/Mode.h"

#include <QCursor>
#include <QDebug>
#include <QMenu>
#include <QSet>

namespace te_vector {

namespace {

/// The curve with which a line begins or ends at the point; null where the line goes on.
Curve* outerCurve(QList<Curve>& curves, const PointPtr& point)
{
    // Points into the list, so it holds only until curves are added or removed.
    Curve* found = nullptr;
    for (Curve& curve : curves) {
        if (curve.start() != point && curve.end() != point) continue;
        if (found) return nullptr;
        found = &curve;
    }
    return found;
}

} // namespace

void ITargetProcessing::join(const PointPtr& dropped, const PointPtr& target)
{
    // The menu runs an event loop of its own, in which the shape may go.
    const QSharedPointer<Impl> impl = m_impl;
    // Copies keep both points alive while the menu is open.
    const PointPtr from = dropped;
    const PointPtr to = target;
    QMenu menu;
    const QAction* joinAction = menu.addAction(QObject::tr("Join"));
    menu.addAction(QObject::tr("Cancel"));
    if (menu.exec(QCursor::pos()) != joinAction) return;

    impl->m_selectedPoints.removeAll(from);
    // Goes by place, not by pointer, so all curves that end at this spot move over to the target,
    // also those that end there in a different Point.
    const QPointF position = from->m_pos;
    for (Curve& curve : impl->m_curves) {
        if (isSamePosition(curve.start()->m_pos, position)) curve.setStart(to);
        if (isSamePosition(curve.end()->m_pos, position)) curve.setEnd(to);
    }
}

void ITargetProcessing::joinAt(const QPointF& pos)
{
    const QSharedPointer<Impl> impl = m_impl;
    if (!impl->m_currentPoint) return;
    const QRectF square = impl->hitSquare(pos);
    const PointPtr current = impl->m_currentPoint;
    for (const Curve& curve : std::as_const(impl->m_curves)) {
        for (const PointPtr& end : {curve.start(), curve.end()}) {
            // Skipping the current point's own place leaves out the point itself, which lies in
            // the square after a drag.
            if (!square.contains(end->m_pos) || isSamePosition(end->m_pos, current->m_pos))
                continue;
            const PointPtr other = end;
            join(current, other);
            impl->m_currentPoint = other;
            // The list may have changed while the menu was open, so the loop must not go on.
            return;
        }
    }
}

bool ITargetProcessing::joinEnds(const QList<PointPtr>& moved)
{
    QList<Curve>& curves = m_impl->m_curves;
    const PointPtr current = m_impl->m_currentPoint;
    // Without a current point that was moved and ends a line there is nothing to attach.
    Curve* last = moved.contains(current) ? outerCurve(curves, current) : nullptr;
    if (!last) return false;
    for (const Curve& curve : std::as_const(curves)) {
        for (const PointPtr& end : {curve.start(), curve.end()}) {
            // Points dragged along are no targets, and neither is the current point itself.
            if (!isSamePosition(end->m_pos, current->m_pos) || moved.contains(end)) continue;
            // A line of one curve would be gone.
            const Curve* other = outerCurve(curves, end);
            if (!other || other == last) continue;
            const PointPtr shared = end;
            // With lines A-B and C-D, dropping B exactly on C changes the first curve to A-C, and
            // C becomes the current point.
            last->start() == current ? last->setStart(shared) : last->setEnd(shared);
            m_impl->m_selectedPoints.removeAll(current);
            m_impl->m_currentPoint = shared;
            return true;
        }
    }
    return false;
}

void ITargetProcessing::showHandles()
{
    // testTarget() hides them again at the next press.
    if (Curve* curve = m_impl->selectedCurve()) curve->m_flags |= Curve::ControlPointsShown;
}

QRectF ITargetProcessing::selectedCurveRect() const
{
    const Curve* curve = m_impl->selectedCurve();
    return curve ? curve->boundingRect() : QRectF();
}

void ITargetProcessing::moveSelectedPoints(const QPointF& offset)
{
    for (const PointPtr& point : std::as_const(m_impl->m_selectedPoints)) point->m_pos += offset;
}

Mode::Mode(const QSharedPointer<Impl>& impl, ModeType type)
    : m_impl(impl)
    , m_modeType(type)
{
}

Mode::~Mode()
{
    const QList<ITargetProcessing*> processings = m_targetProcessings.values();
    // One processing may serve several targets; the set makes sure that it is deleted once.
    qDeleteAll(QSet<ITargetProcessing*>(processings.begin(), processings.end()));
}

void Mode::showContextMenu(const QPoint& globalPos)
{
    qDebug() << "Exec context menu. Pos:" << globalPos;
}

void Mode::add(Target target, ITargetProcessing* processing)
{
    // A processing that is refused stays with the caller. To replace one, take the old one out
    // first with takeTargetProcessing().
    if (m_targetProcessings.contains(target)) {
        qDebug() << "Warning! Map already contain target" << target;
        return;
    }
    m_targetProcessings.insert(target, processing);
}

ITargetProcessing* Mode::takeTargetProcessing(Target target)
{
    return m_targetProcessings.take(target);
}

void Mode::testTarget(const QPointF& pos)
{
    // Has to happen before m_selectedCurve changes, as the old curve could not be found
    // afterwards.
    if (Curve* curve = m_impl->selectedCurve()) curve->m_flags &= ~Curve::ControlPointsShown;

    const QRectF square = m_impl->hitSquare(pos);
    const QList<Curve>& curves = m_impl->m_curves;
    int hits = 0;
    int index = 0;
    for (; index < curves.size(); ++index) {
        hits = curves.at(index).hasPoint(square);
        // Where curves overlap, the first in the list wins. A press that hits none leaves
        // m_selectedCurve as it was.
        if (hits) break;
    }
    if (!hits) {
        m_target = NullTarget;
        return;
    }
    m_impl->m_selectedCurve = index;
    // End points come before control points, and those before the body. Hits of 5, a start and its
    // control point, pick the point; hits of 12, both control points, pick the start's side.
    if (hits & (Curve::HitStart | Curve::HitEnd)) {
        m_target = PointTarget;
    } else if (hits & (Curve::HitStartControl | Curve::HitEndControl)) {
        m_target = ControlPointTarget;
        m_impl->m_controlSide = hits & Curve::HitStartControl ? 0 : 1;
    } else {
        m_target = CurveTarget;
    }
}

ITargetProcessing* Mode::processingFor(Qt::MouseButton button) const
{
    // Moves need the left button passed in as well, though Qt's own move events report none in
    // button().
    return button == Qt::LeftButton ? m_targetProcessings.value(m_target) : nullptr;
}

QRectF Mode::mousePress(const QPointF& pos, Qt::MouseButton button, Qt::KeyboardModifiers modifiers)
{
    // Runs for every button, so a press with the right one also selects the curve under it.
    testTarget(pos);
    ITargetProcessing* processing = processingFor(button);
    return processing ? processing->mousePress(pos, button, modifiers) : QRectF();
}

QRectF Mode::mouseMove(const QPointF& pos, Qt::MouseButton button, Qt::KeyboardModifiers modifiers)
{
    ITargetProcessing* processing = processingFor(button);
    return processing ? processing->mouseMove(pos, button, modifiers) : QRectF();
}

QRectF Mode::mouseRelease(const QPointF& pos, Qt::MouseButton button,
                          Qt::KeyboardModifiers modifiers)
{
    ITargetProcessing* processing = processingFor(button);
    return processing ? processing->mouseRelease(pos, button, modifiers) : QRectF();
}

} // namespace te_vector

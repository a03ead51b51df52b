/*
 * Turns mouse presses, moves and releases into a list of selected points and drags those points
 * along. The constructor files one handler object under each target key; the handlers share the
 * selection, the current point and the band through m_impl, and keep their own press or last
 * position between calls. A press has to come first, because the moves work from the position it
 * stored.
 */
#include "vector/SelectMode.h"

#include "vector/EditMode.h"

#include <QDebug>
#include <QSet>

namespace te_vector {

SelectMode::SelectMode(const QSharedPointer<Impl>& impl)
    : Mode(impl, SelectModeType)
{
    add(NullTarget, new SelectNullTarget(impl));
    add(PointTarget, new SelectPointTarget(impl));
    add(CurveTarget, new SelectDragTarget(impl));
    add(ControlPointTarget, new EditControlPointTarget(impl));
}

QRectF SelectNullTarget::mousePress(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers)
{
    m_impl->m_selectedPoints.clear();
    m_pressPos = pos;
    return {};
}

QRectF SelectNullTarget::mouseMove(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers)
{
    // Normalizing lets the drag go in any direction: from (50, 40) to (10, 20) the band is 40 by
    // 20 at (10, 20).
    m_impl->m_selectionRect = QRectF(m_pressPos, pos).normalized();
    return {};
}

QRectF SelectNullTarget::mouseRelease(const QPointF&, Qt::MouseButton, Qt::KeyboardModifiers)
{
    const QRectF band = m_impl->m_selectionRect;
    // Neighbouring curves share a point, so the set keeps it from entering the selection twice.
    QSet<const Point*> selected;
    for (const PointPtr& point : std::as_const(m_impl->m_selectedPoints))
        selected.insert(point.data());
    for (const Curve& curve : std::as_const(m_impl->m_curves)) {
        for (const PointPtr& point : {curve.start(), curve.end()}) {
            if (!band.contains(point->m_pos) || selected.contains(point.data())) continue;
            selected.insert(point.data());
            m_impl->m_selectedPoints.append(point);
        }
    }
    m_impl->m_selectionRect = QRectF();
    return band.adjusted(-2, -2, 2, 2);
}

void SelectPointTarget::select(const PointPtr& point, bool toggle)
{
    QList<PointPtr>& selected = m_impl->m_selectedPoints;
    // A plain press on a selected point keeps the whole selection, so that the group can be
    // dragged.
    if (selected.contains(point)) {
        if (toggle) selected.removeAll(point);
    } else if (toggle) {
        selected.append(point);
        // Without a current point, the release that follows joins nothing.
        m_impl->m_currentPoint.reset();
    } else {
        selected = {point};
        m_impl->m_currentPoint = point;
    }
}

QRectF SelectPointTarget::mousePress(const QPointF& pos, Qt::MouseButton,
                                     Qt::KeyboardModifiers modifiers)
{
    m_pressPos = pos;
    m_lastPos = pos;
    showHandles();
    const Curve* curve = m_impl->selectedCurve();
    if (!curve) return {};
    const QRectF square = m_impl->hitSquare(pos);
    for (const PointPtr& point : {curve->start(), curve->end()}) {
        if (!square.contains(point->m_pos)) continue;
        select(point, modifiers & Qt::ControlModifier);
        break;
    }
    return {};
}

QRectF SelectPointTarget::mouseMove(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers)
{
    // Each event moves the points by the step since the last one, so m_lastPos has to follow.
    moveSelectedPoints(pos - m_lastPos);
    m_lastPos = pos;
    return {};
}

QRectF SelectPointTarget::mouseRelease(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers)
{
    if (!m_impl->m_currentPoint) return {};
    const bool isMoved = pos != m_pressPos;
    // A click goes straight to joinAt; after a drag, joinAt runs only if joinEnds returns false.
    if (!isMoved || !joinEnds(m_impl->m_selectedPoints)) joinAt(m_impl->m_currentPoint->m_pos);
    return {};
}

QRectF SelectDragTarget::mousePress(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers)
{
    qDebug() << "Select drag target mouse press";
    m_lastPos = pos;
    showHandles();
    const Curve* curve = m_impl->selectedCurve();
    if (!curve) return {};
    QList<PointPtr>& selected = m_impl->m_selectedPoints;
    // A larger selection that holds both ends survives, so pressing the curve drags all of it.
    if (!selected.contains(curve->start()) || !selected.contains(curve->end()))
        selected = {curve->start(), curve->end()};
    return curve->boundingRect();
}

QRectF SelectDragTarget::mouseMove(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers)
{
    moveSelectedPoints(pos - m_lastPos);
    m_lastPos = pos;
    return {};
}

QRectF SelectDragTarget::mouseRelease(const QPointF&, Qt::MouseButton, Qt::KeyboardModifiers)
{
    m_lastPos = QPointF();
    return {};
}

} // namespace te_vector

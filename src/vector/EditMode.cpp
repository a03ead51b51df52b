/*
 * Draws and reshapes the curves of one shape. Mode picks the target at each press, and the class
 * for that target then gets the press, the moves and the release. They all work on the same Impl:
 * m_currentPoint is where the next curve starts, m_selectedCurve is the index of the curve last
 * hit or added, and m_pendingStartVector holds the tangent dragged out for a curve not yet made.
 * Curves share their end points, so moving one Point moves each curve that ends there. Every edit
 * that changes the list sets the index anew.
 */
#include "vector/EditMode.h"

#include <QMenu>
#include <QMultiHash>

#include <algorithm>
#include <utility>

namespace te_vector {

namespace {

/// The parameter at which the curve comes nearest to the position, looking about once per unit of
/// length.
double nearestFraction(const Curve& curve, const QPointF& pos)
{
    constexpr double smallestStep = 1e-6;
    const QPainterPath path = curve.toPath();
    // A curve 200 long is sampled every 0.005. Length 0 makes the step infinite, so only t = 0 is
    // looked at.
    const double step = std::max(1 / path.length(), smallestStep);
    double best = 1;
    double bestDistance = 99999999999.0;
    for (double t = 0; t <= 1; t += step) {
        // For a path of one cubic, pointAtPercent() takes the Bezier parameter and not a share of
        // the length, so the result can go straight to getPoints().
        const double distance = HVUtils::distance(path.pointAtPercent(t), pos);
        if (distance >= bestDistance) continue;
        bestDistance = distance;
        best = t;
    }
    return best;
}

/// Whether the point lies on an outline that has neither ends nor branches.
bool isOnClosedLine(const QList<Curve>& curves, const PointPtr& point)
{
    // Curves are entered from both ends, as the walk ignores their direction. Points are compared
    // by identity: two that merely lie in the same place do not close a line.
    QMultiHash<const Point*, const Point*> neighbours;
    for (const Curve& curve : curves) {
        neighbours.insert(curve.start().data(), curve.end().data());
        neighbours.insert(curve.end().data(), curve.start().data());
    }
    const Point* before = nullptr;
    const Point* at = point.data();
    do {
        const QList<const Point*> next = neighbours.values(at);
        // One neighbour means an end, three or more a branch. Because each point passed has just
        // two, the walk cannot get caught in a loop that leaves out the start.
        if (next.size() != 2) return false;
        // Goes on to the neighbour it did not come from. With two curves between A and B, both
        // entries of B are A, so last() leads back to A and closes the line.
        const Point* ahead = next.first() == before ? next.last() : next.first();
        before = std::exchange(at, ahead);
    } while (at != point.data());
    return true;
}

} // namespace

EditMode::EditMode(const QSharedPointer<Impl>& impl)
    : Mode(impl, EditModeType)
{
    add(NullTarget, new EditNullTarget(impl));
    add(PointTarget, new EditPointTarget(impl));
    add(CurveTarget, new EditCurveTarget(impl));
    add(ControlPointTarget, new EditControlPointTarget(impl));
}

void EditMode::showContextMenu(const QPoint& globalPos)
{
    QMenu menu;
    QAction* joinAction = menu.addAction(QObject::tr("Join points"));
    joinAction->setEnabled(m_impl->m_selectedPoints.size() == 2);
    menu.addSeparator();
    QAction* removePointsAction = menu.addAction(QObject::tr("Remove points"));
    removePointsAction->setEnabled(!m_impl->m_selectedPoints.isEmpty());
    QAction* removeCurveAction = menu.addAction(QObject::tr("Remove curve"));
    removeCurveAction->setEnabled(m_impl->m_selectedCurve != -1 && !m_impl->m_curves.isEmpty());

    const QAction* chosen = menu.exec(globalPos);
    if (!chosen) return;
    if (chosen == removePointsAction) {
        removePoints(m_impl->m_selectedPoints);
        // The list was passed by reference, so it can be emptied only now.
        m_impl->m_selectedPoints.clear();
    } else if (chosen == joinAction) {
        joinPoints(m_impl->m_selectedPoints.at(0), m_impl->m_selectedPoints.at(1));
    } else if (chosen == removeCurveAction) {
        removeCurve(m_impl->m_selectedCurve);
    }
}

void EditMode::selectLastCurve()
{
    const QList<Curve>& curves = m_impl->m_curves;
    // The next press on an empty spot draws on from here, or starts a new figure if no curve is
    // left; the index is -1 then.
    m_impl->m_currentPoint = curves.isEmpty() ? PointPtr() : curves.last().end();
    m_impl->m_selectedCurve = int(curves.size()) - 1;
}

void EditMode::refreshOwner()
{
    // No item contains this rectangle, so the owner fits itself to its curves.
    if (Shape* owner = m_impl->m_owner)
        owner->updateBoundingRect(owner->boundingRect().adjusted(-1, -1, 1, 1));
}

void EditMode::removeCurve(int index)
{
    if (index >= 0 && index < m_impl->m_curves.size()) m_impl->m_curves.removeAt(index);
    selectLastCurve();
    refreshOwner();
}

void EditMode::removePoints(const QList<PointPtr>& points)
{
    QList<Curve>& curves = m_impl->m_curves;
    const auto touched = [&points](const Curve& curve) {
        return std::any_of(points.begin(), points.end(), [&curve](const PointPtr& point) {
            // Compares places, not pointers, so a curve also goes if it ends in another Point at
            // the same spot. With A-B, B-C and C-D, removing B leaves only C-D; no curve from A to
            // C takes their place.
            return isSamePosition(curve.start()->m_pos, point->m_pos) ||
                   isSamePosition(curve.end()->m_pos, point->m_pos);
        });
    };
    curves.removeIf(touched);
    selectLastCurve();
    refreshOwner();
}

void EditMode::joinPoints(const PointPtr& a, const PointPtr& b)
{
    // Zero offsets put both control points on their ends, which makes the curve straight.
    Curve curve(a, b, QVector2D(), QVector2D());
    curve.m_flags = Curve::ControlPointsShown;
    m_impl->m_curves.append(curve);
    m_impl->m_selectedCurve = int(m_impl->m_curves.size()) - 1;
    // The arguments may be elements of this list, as in showContextMenu(), so it is cleared after
    // their last use.
    m_impl->m_selectedPoints.clear();
    refreshOwner();
}

QRectF EditNullTarget::mousePress(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers)
{
    const PointPtr point(new Point(pos));
    QRectF touched;
    if (m_impl->m_currentPoint) {
        Curve curve(m_impl->m_currentPoint, point, m_impl->m_pendingStartVector, QVector2D());
        curve.m_flags = Curve::ControlPointsShown;
        m_impl->m_curves.append(curve);
        // Used up by this curve; otherwise a click without a drag would hand the same tangent on
        // to the next one.
        m_impl->m_pendingStartVector = QVector2D();
        m_impl->m_selectedCurve = int(m_impl->m_curves.size()) - 1;
        touched = curve.boundingRect();
    }
    m_impl->m_currentPoint = point;
    return touched;
}

QRectF EditNullTarget::mouseMove(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers)
{
    if (!m_impl->m_currentPoint) return {};
    const QPointF current = m_impl->m_currentPoint->m_pos;
    // This offset and the one set below are opposite, so the line runs smoothly through the point:
    // with the point at (50, 50) and the mouse at (60, 50), the next curve starts with (-10, 0)
    // and the last one ends with (10, 0).
    m_impl->m_pendingStartVector = QVector2D(current - pos);
    // The first point of a figure has no curve yet.
    QList<Curve>& curves = m_impl->m_curves;
    if (!curves.isEmpty() && curves.last().end() == m_impl->m_currentPoint)
        curves.last().m_endVector = QVector2D(pos - current);
    return {};
}

QRectF EditNullTarget::mouseRelease(const QPointF&, Qt::MouseButton, Qt::KeyboardModifiers)
{
    return {};
}

QRectF EditPointTarget::mousePress(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers)
{
    m_pressPos = pos;
    if (const Curve* curve = m_impl->selectedCurve()) {
        const QRectF square = m_impl->hitSquare(pos);
        // testTarget() has already selected the curve that was hit. If both its ends lie in the
        // square, the end wins over the start.
        if (square.contains(curve->start()->m_pos)) m_impl->m_currentPoint = curve->start();
        if (square.contains(curve->end()->m_pos)) m_impl->m_currentPoint = curve->end();
    }
    // A tangent dragged out for the former current point must not bend a curve drawn from this
    // one.
    m_impl->m_pendingStartVector = QVector2D();
    return {};
}

QRectF EditPointTarget::mouseMove(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers)
{
    if (m_impl->m_currentPoint) m_impl->m_currentPoint->m_pos = pos;
    return {};
}

QRectF EditPointTarget::mouseRelease(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers)
{
    // joinAt() may ask, and meanwhile the shape may go.
    const QSharedPointer<Impl> impl = m_impl;
    const PointPtr pressed = impl->m_currentPoint;
    const bool isMoved = pos != m_pressPos;
    // joinEnds() takes a drag that ended exactly on another line's end and does not ask. joinAt()
    // takes points that are near but not in the same place, and runs only if the first did
    // nothing.
    if (!isMoved || !joinEnds({pressed})) joinAt(pos);
    // Only a plain click on its point goes on from a closed line.
    const bool isClick = !isMoved && impl->m_currentPoint == pressed;
    if (!isClick && isOnClosedLine(impl->m_curves, impl->m_currentPoint))
        impl->m_currentPoint.reset();
    return {};
}

QRectF EditCurveTarget::mousePress(const QPointF&, Qt::MouseButton, Qt::KeyboardModifiers)
{
    showHandles();
    return {};
}

QRectF EditCurveTarget::mouseMove(const QPointF&, Qt::MouseButton, Qt::KeyboardModifiers)
{
    return {};
}

QRectF EditCurveTarget::mouseRelease(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers)
{
    Curve* first = m_impl->selectedCurve();
    if (!first) return {};
    // Gives eight points, of which 3 and 4 are both the split point. A straight curve at 0, 30,
    // 60, 90 split at 0.5 gives 0, 15, 30, 45 and 45, 60, 75, 90.
    const QList<QPointF> halves =
        getPoints(first->start()->m_pos, first->startControlPoint(), first->endControlPoint(),
                  first->end()->m_pos, nearestFraction(*first, pos));
    const PointPtr middle(new Point(halves.at(3)));

    // Takes the old end, so it has to be built before setEnd() replaces that below.
    Curve second(middle, first->end(), QVector2D(), QVector2D());
    second.setStartControlFromPoint(halves.at(5));
    second.setEndControlFromPoint(halves.at(6));
    second.m_flags = Curve::BasePointsShown;

    // The end goes first: the control point is stored as an offset from it and would otherwise be
    // measured from the old end.
    first->setEnd(middle);
    first->setStartControlFromPoint(halves.at(1));
    first->setEndControlFromPoint(halves.at(2));

    // Appending may move the list's elements, so `first` must not be used from here on.
    m_impl->m_curves.append(second);
    m_impl->m_selectedCurve = int(m_impl->m_curves.size()) - 1;
    // A line that was finished stays so.
    if (m_impl->m_currentPoint) m_impl->m_currentPoint = middle;
    return {};
}

void EditControlPointTarget::moveControlPoint(const QPointF& pos)
{
    Curve* curve = m_impl->selectedCurve();
    if (!curve) return;
    if (m_impl->m_controlSide == 0) {
        curve->setStartControlFromPoint(pos);
    } else if (m_impl->m_controlSide == 1) {
        curve->setEndControlFromPoint(pos);
    }
}

QRectF EditControlPointTarget::mousePress(const QPointF&, Qt::MouseButton, Qt::KeyboardModifiers)
{
    showHandles();
    return selectedCurveRect();
}

QRectF EditControlPointTarget::mouseMove(const QPointF& pos, Qt::MouseButton, Qt::KeyboardModifiers)
{
    moveControlPoint(pos);
    return {};
}

QRectF EditControlPointTarget::mouseRelease(const QPointF& pos, Qt::MouseButton,
                                            Qt::KeyboardModifiers)
{
    const Curve* curve = m_impl->selectedCurve();
    if (!curve) return {};
    const QPointF end = (m_impl->m_controlSide == 0 ? curve->start() : curve->end())->m_pos;
    // Puts the control point exactly on its end, which makes the offset zero; otherwise it stays
    // where mouseMove() left it.
    if (m_impl->hitSquare(pos).contains(end)) moveControlPoint(end);
    return selectedCurveRect();
}

} // namespace te_vector

/*
 * Rewrites mouse events for the next listener according to the held button and Shift. A press
 * records the anchor, and later moves go through drag(), which forwards them unchanged or, with
 * Shift, puts them on the anchor's row or column. A first Shift press is held back until a drag or
 * a release shows what it was. Listeners get changed copies of events, so the accepted state is
 * copied back to the original.
 */
#include "subsystems/CoreMouseEventFilter.h"

#include "tools/ToolHandler.h"

#include <QDebug>
#include <QKeyEvent>

namespace {

PaintMouseEvent movedTo(const QPointF& pos, QEvent::Type type, const PaintMouseEvent& event)
{
    PaintMouseEvent moved(QMouseEvent(type, pos, event.scenePosition(), event.globalPosition(),
                                      event.button(), event.buttons(), event.modifiers(),
                                      event.pointingDevice()));
    // The QMouseEvent constructor takes no pressure, so it is carried over separately.
    moved.setPressure(event.pressure());
    return moved;
}

} // namespace

CoreMouseEventFilter::CoreMouseEventFilter(QObject* parent)
    : Tool(parent)
{
}

void CoreMouseEventFilter::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, false);
    handler->registerEventLink(UUID, this);
}

void CoreMouseEventFilter::forgetShift()
{
    // m_heldPress stays, since a drag may still follow and needs it.
    m_shiftDown = false;
    m_lock = Lock::None;
    m_lastPoint.reset();
}

void CoreMouseEventFilter::keyPressEvent(QKeyEvent& event)
{
    if (event.key() == Qt::Key_Shift) {
        m_shiftDown = true;
        // Shift may go down in the middle of a drag; the lock then runs through the pointer's
        // latest place, not through the press.
        m_anchor = m_lastMove;
    }
    AbstractMouseEventLink::keyPressEvent(event);
}

void CoreMouseEventFilter::keyReleaseEvent(QKeyEvent& event)
{
    if (event.key() == Qt::Key_Shift) forgetShift();
    AbstractMouseEventLink::keyReleaseEvent(event);
}

void CoreMouseEventFilter::focusOutEvent(QFocusEvent& event)
{
    forgetShift();
    AbstractMouseEventLink::focusOutEvent(event);
}

void CoreMouseEventFilter::mousePressEvent(PaintMouseEvent& event)
{
    m_buttonDown = true;
    m_anchor = placeOf(event);
    if (!m_shiftModeEnabled || !m_segmentsEnabled || !m_shiftDown || !nextListener()) {
        AbstractMouseEventLink::mousePressEvent(event);
        return;
    }
    if (m_lastPoint) {
        // A pen comes down lightly, wherever it does so: between two taps a line is even.
        event.setPressure(1);
        // The listener sees a stroke from the last point to this one: after a click at (10, 10),
        // one at (50, 20) arrives as a press at (10, 10) and a move to (50, 20).
        PaintMouseEvent begin = movedTo(*m_lastPoint, QEvent::MouseButtonPress, event);
        nextListener()->mousePressEvent(begin);
        nextListener()->mouseMovedEvent(event);
    } else {
        qDebug() << "Sending maek point event";
        nextListener()->markPointEvent(event);
        m_heldPress = event;
    }
    // Set for a marked point and for a segment alike, so each further click continues from the one
    // before.
    m_lastPoint = event.posF();
}

void CoreMouseEventFilter::mouseDoubleClickEvent(PaintMouseEvent& event)
{
    AbstractMouseEventLink::mouseDoubleClickEvent(event);
    if (event.isAccepted()) return;
    PaintMouseEvent press = movedTo(event.posF(), QEvent::MouseButtonPress, event);
    // Qt sends a double click in place of the second press. Without this call m_buttonDown would
    // stay false and the stroke's moves would not count as drags.
    mousePressEvent(press);
    event.setAccepted(press.isAccepted());
}

void CoreMouseEventFilter::mouseMoveEvent(PaintMouseEvent& event)
{
    m_lastMove = placeOf(event);
    drag(event, &AbstractEventListener::mouseMovedEvent);
    AbstractMouseEventLink::mouseMoveEvent(event);
}

void CoreMouseEventFilter::mousePassedEvent(PaintMouseEvent& event)
{
    drag(event, &AbstractEventListener::mousePassedEvent);
}

/// Even when Shift is up by now: the drag that follows needs its press.
void CoreMouseEventFilter::sendHeldPress()
{
    if (!m_heldPress) return;
    PaintMouseEvent press = *m_heldPress;
    m_heldPress.reset();
    nextListener()->mousePressEvent(press);
}

void CoreMouseEventFilter::drag(PaintMouseEvent& event, Handler handler)
{
    if (!m_buttonDown || !nextListener()) return;
    const bool isFree = !m_shiftModeEnabled || !m_shiftDown;
    if (!isFree && m_lock == Lock::None) {
        // Measured on the screen, so the threshold does not depend on the canvas's zoom. A way of
        // (2, 2) is still ignored, (5, 2) locks the row, and (4, 4) the column, as a tie counts as
        // vertical.
        const QPointF way = event.globalPosition() - m_anchor.onScreen;
        const double width = std::abs(way.x()), height = std::abs(way.y());
        // A hand that comes down trembles, most of all with a pen.
        constexpr int TREMBLE = 3;
        if (std::max(width, height) < TREMBLE) return;
        m_lock = width > height ? Lock::Horizontal : Lock::Vertical;
    }
    // Comes after the tremble check, so that a shaky click remains a marked point, and before the
    // handler, so that the listener gets the press ahead of the first drag event.
    sendHeldPress();
    if (isFree) {
        (nextListener()->*handler)(event);
        return;
    }
    PaintMouseEvent locked = movedTo(lockedPosition(event.posF()), event.type(), event);
    // A Shift click after this drag draws on from its locked end.
    m_lastPoint = locked.posF();
    (nextListener()->*handler)(locked);
    event.setAccepted(locked.isAccepted());
}

QPointF CoreMouseEventFilter::lockedPosition(const QPointF& pos) const
{
    // With the anchor at (100, 40), a pointer at (130, 46) becomes (130, 40) in a horizontal lock.
    return m_lock == Lock::Horizontal ? QPointF(pos.x(), m_anchor.inDocument.y())
                                      : QPointF(m_anchor.inDocument.x(), pos.y());
}

void CoreMouseEventFilter::mouseReleaseEvent(PaintMouseEvent& event)
{
    // The drag goes on while another button is held.
    m_buttonDown = event.buttons() != Qt::NoButton;
    if (m_heldPress) {
        // No drag came, so the listener never got the press and must not get a release either.
        m_heldPress.reset();
        return;
    }
    if (!m_shiftModeEnabled || !nextListener() || m_lock == Lock::None) {
        AbstractMouseEventLink::mouseReleaseEvent(event);
        return;
    }
    PaintMouseEvent locked = movedTo(lockedPosition(event.posF()), event.type(), event);
    // Cleared only after lockedPosition() has used it; the next drag chooses its direction anew.
    m_lock = Lock::None;
    nextListener()->mouseReleaseEvent(locked);
    event.setAccepted(locked.isAccepted());
}

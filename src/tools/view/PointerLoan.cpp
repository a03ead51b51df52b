#include "tools/view/PointerLoan.h"

#include "tools/PaintMouseEvent.h"

namespace {

/// Whether a button was down already when the event came.
bool isWithinDrag(const PaintMouseEvent& event)
{
    switch (event.type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
        return event.buttons() & ~event.button();
    case QEvent::MouseButtonRelease:
        return true;
    default:
        return event.buttons() != Qt::NoButton;
    }
}

} // namespace

PointerLoan::PointerLoan(AbstractEventListener* borrower)
    : m_borrower(borrower)
{
}

void PointerLoan::begin()
{
    m_isKeyDown = true;
    settle(m_isDragging);
}

void PointerLoan::end()
{
    m_isKeyDown = false;
    settle(m_isDragging);
}

void PointerLoan::settle(bool isDragging)
{
    m_isDragging = isDragging;
    if (isDragging || m_isOpen == m_isKeyDown) return;
    m_isOpen = m_isKeyDown;
    emit changed(m_isOpen);
}

void PointerLoan::send(PaintMouseEvent& event,
                       void (AbstractEventListener::*handler)(PaintMouseEvent&))
{
    // A release can get lost, as when a dialog opens at a press.
    settle(isWithinDrag(event));
    if (AbstractEventListener* const listener = owner()) {
        (listener->*handler)(event);
    } else {
        event.ignore();
    }
    settle(event.buttons() != Qt::NoButton);
}

void PointerLoan::mouseMoveEvent(PaintMouseEvent& event)
{
    send(event, &AbstractEventListener::mouseMoveEvent);
}

void PointerLoan::mousePassedEvent(PaintMouseEvent& event)
{
    send(event, &AbstractEventListener::mousePassedEvent);
}

void PointerLoan::mousePressEvent(PaintMouseEvent& event)
{
    send(event, &AbstractEventListener::mousePressEvent);
}

void PointerLoan::mouseReleaseEvent(PaintMouseEvent& event)
{
    send(event, &AbstractEventListener::mouseReleaseEvent);
}

void PointerLoan::mouseDoubleClickEvent(PaintMouseEvent& event)
{
    send(event, &AbstractEventListener::mouseDoubleClickEvent);
}

void PointerLoan::wheelEvent(QWheelEvent& event)
{
    if (m_isOpen) {
        m_borrower->wheelEvent(event);
    } else {
        AbstractMouseEventLink::wheelEvent(event);
    }
}

void PointerLoan::keyPressEvent(QKeyEvent& event)
{
    // The held key repeats itself: that is no blank for a text.
    if (m_isKeyDown && event.key() == Qt::Key_Space) return event.accept();
    if (m_isOpen) m_borrower->keyPressEvent(event);
    AbstractMouseEventLink::keyPressEvent(event);
}

void PointerLoan::keyReleaseEvent(QKeyEvent& event)
{
    if (event.key() == Qt::Key_Space && !event.isAutoRepeat()) end();
    if (m_isOpen) m_borrower->keyReleaseEvent(event);
    AbstractMouseEventLink::keyReleaseEvent(event);
}

void PointerLoan::focusOutEvent(QFocusEvent& event)
{
    end();
    AbstractMouseEventLink::focusOutEvent(event);
}

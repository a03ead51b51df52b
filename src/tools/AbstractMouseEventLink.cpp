#include "tools/AbstractMouseEventLink.h"

#include "tools/PaintMouseEvent.h"

namespace {

template <class Event>
void forward(AbstractEventListener* next, void (AbstractEventListener::*operation)(Event&),
             Event& event)
{
    if (next) {
        (next->*operation)(event);
    } else {
        event.ignore();
    }
}

} // namespace

void AbstractMouseEventLink::mouseMoveEvent(PaintMouseEvent& event)
{
    forward(m_next, &AbstractEventListener::mouseMoveEvent, event);
}

void AbstractMouseEventLink::mouseMovedEvent(PaintMouseEvent& event)
{
    forward(m_next, &AbstractEventListener::mouseMovedEvent, event);
}

void AbstractMouseEventLink::mousePassedEvent(PaintMouseEvent& event)
{
    forward(m_next, &AbstractEventListener::mousePassedEvent, event);
}

void AbstractMouseEventLink::mousePressEvent(PaintMouseEvent& event)
{
    forward(m_next, &AbstractEventListener::mousePressEvent, event);
}

void AbstractMouseEventLink::mouseReleaseEvent(PaintMouseEvent& event)
{
    forward(m_next, &AbstractEventListener::mouseReleaseEvent, event);
}

void AbstractMouseEventLink::mouseDoubleClickEvent(PaintMouseEvent& event)
{
    forward(m_next, &AbstractEventListener::mouseDoubleClickEvent, event);
}

void AbstractMouseEventLink::wheelEvent(QWheelEvent& event)
{
    forward(m_next, &AbstractEventListener::wheelEvent, event);
}

void AbstractMouseEventLink::keyPressEvent(QKeyEvent& event)
{
    forward(m_next, &AbstractEventListener::keyPressEvent, event);
}

void AbstractMouseEventLink::keyReleaseEvent(QKeyEvent& event)
{
    forward(m_next, &AbstractEventListener::keyReleaseEvent, event);
}

void AbstractMouseEventLink::focusInEvent(QFocusEvent& event)
{
    forward(m_next, &AbstractEventListener::focusInEvent, event);
}

void AbstractMouseEventLink::focusOutEvent(QFocusEvent& event)
{
    forward(m_next, &AbstractEventListener::focusOutEvent, event);
}

void AbstractMouseEventLink::markPointEvent(PaintMouseEvent& event)
{
    forward(m_next, &AbstractEventListener::markPointEvent, event);
}

void AbstractMouseEventLink::generatedEvent(QEvent& event)
{
    forward(m_next, &AbstractEventListener::generatedEvent, event);
}

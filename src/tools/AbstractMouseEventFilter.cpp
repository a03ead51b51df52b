#include "tools/AbstractMouseEventFilter.h"

#include "tools/PaintMouseEvent.h"

void AbstractMouseEventFilter::forward(void (AbstractEventListener::*operation)(PaintMouseEvent&),
                                       PaintMouseEvent& event)
{
    PaintMouseEvent filtered = m_on ? filteredEvent(event) : event;
    if (AbstractEventListener* next = nextListener()) {
        (next->*operation)(filtered);
    } else {
        filtered.ignore();
    }
    event.setAccepted(filtered.isAccepted());
}

void AbstractMouseEventFilter::mouseMoveEvent(PaintMouseEvent& event)
{
    forward(&AbstractEventListener::mouseMoveEvent, event);
}

void AbstractMouseEventFilter::mouseMovedEvent(PaintMouseEvent& event)
{
    forward(&AbstractEventListener::mouseMovedEvent, event);
}

void AbstractMouseEventFilter::mousePassedEvent(PaintMouseEvent& event)
{
    forward(&AbstractEventListener::mousePassedEvent, event);
}

void AbstractMouseEventFilter::mousePressEvent(PaintMouseEvent& event)
{
    forward(&AbstractEventListener::mousePressEvent, event);
}

void AbstractMouseEventFilter::mouseReleaseEvent(PaintMouseEvent& event)
{
    forward(&AbstractEventListener::mouseReleaseEvent, event);
}

void AbstractMouseEventFilter::mouseDoubleClickEvent(PaintMouseEvent& event)
{
    forward(&AbstractEventListener::mouseDoubleClickEvent, event);
}

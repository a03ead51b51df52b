#include "tools/AbstractEventListener.h"

#include "tools/PaintMouseEvent.h"

void AbstractEventListener::mouseMoveEvent(PaintMouseEvent& event)
{
    event.ignore();
}

void AbstractEventListener::mouseMovedEvent(PaintMouseEvent& event)
{
    event.ignore();
}

void AbstractEventListener::mousePassedEvent(PaintMouseEvent& event)
{
    event.ignore();
}

void AbstractEventListener::mousePressEvent(PaintMouseEvent& event)
{
    event.ignore();
}

void AbstractEventListener::mouseReleaseEvent(PaintMouseEvent& event)
{
    event.ignore();
}

void AbstractEventListener::mouseDoubleClickEvent(PaintMouseEvent& event)
{
    event.ignore();
}

void AbstractEventListener::wheelEvent(QWheelEvent& event)
{
    event.ignore();
}

void AbstractEventListener::keyPressEvent(QKeyEvent& event)
{
    event.ignore();
}

void AbstractEventListener::keyReleaseEvent(QKeyEvent& event)
{
    event.ignore();
}

void AbstractEventListener::focusInEvent(QFocusEvent& event)
{
    event.ignore();
}

void AbstractEventListener::focusOutEvent(QFocusEvent& event)
{
    event.ignore();
}

void AbstractEventListener::markPointEvent(PaintMouseEvent& event)
{
    event.ignore();
}

void AbstractEventListener::generatedEvent(QEvent& event)
{
    event.ignore();
}

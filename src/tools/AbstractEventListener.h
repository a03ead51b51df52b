#pragma once

class PaintMouseEvent;
class QEvent;
class QFocusEvent;
class QKeyEvent;
class QWheelEvent;

/// Receives the canvas's events. What it does not handle it leaves unaccepted, as the default
/// bodies do; the accept flag travels back to the canvas.
class AbstractEventListener
{
public:
    /// Every move of the pointer.
    virtual void mouseMoveEvent(PaintMouseEvent& event);
    /// A move while a button is held, before the same mouseMoveEvent().
    virtual void mouseMovedEvent(PaintMouseEvent& event);
    /// Where a drag went by while the program was busy: further moves wait already, the last of
    /// them comes as mouseMovedEvent(). Tools that follow the pointer's way take the place and show
    /// nothing yet.
    virtual void mousePassedEvent(PaintMouseEvent& event);
    virtual void mousePressEvent(PaintMouseEvent& event);
    virtual void mouseReleaseEvent(PaintMouseEvent& event);
    virtual void mouseDoubleClickEvent(PaintMouseEvent& event);
    virtual void wheelEvent(QWheelEvent& event);
    virtual void keyPressEvent(QKeyEvent& event);
    virtual void keyReleaseEvent(QKeyEvent& event);
    virtual void focusInEvent(QFocusEvent& event);
    virtual void focusOutEvent(QFocusEvent& event);
    /// The first press with Shift held: only marks a point.
    virtual void markPointEvent(PaintMouseEvent& event);
    /// An event that a link made itself, such as those of LayerEvent.
    virtual void generatedEvent(QEvent& event);

protected:
    ~AbstractEventListener() = default;
};

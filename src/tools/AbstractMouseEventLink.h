#pragma once

#include "tools/AbstractEventListener.h"
#include "tools/AbstractEventSource.h"

/// A link of the event chain: passes every event on to the next listener; where there is none the
/// event stays unaccepted. Override what the link changes or adds.
class AbstractMouseEventLink : public AbstractEventListener, public AbstractEventSource
{
public:
    void mouseMoveEvent(PaintMouseEvent& event) override;
    void mouseMovedEvent(PaintMouseEvent& event) override;
    void mousePassedEvent(PaintMouseEvent& event) override;
    void mousePressEvent(PaintMouseEvent& event) override;
    void mouseReleaseEvent(PaintMouseEvent& event) override;
    void mouseDoubleClickEvent(PaintMouseEvent& event) override;
    void wheelEvent(QWheelEvent& event) override;
    void keyPressEvent(QKeyEvent& event) override;
    void keyReleaseEvent(QKeyEvent& event) override;
    void focusInEvent(QFocusEvent& event) override;
    void focusOutEvent(QFocusEvent& event) override;
    void markPointEvent(PaintMouseEvent& event) override;
    void generatedEvent(QEvent& event) override;

    void setMouseEventListener(AbstractEventListener* listener) override { m_next = listener; }

protected:
    ~AbstractMouseEventLink() = default;
    AbstractEventListener* nextListener() const { return m_next; }

private:
    AbstractEventListener* m_next = nullptr;
};

#pragma once

#include "tools/AbstractMouseEventLink.h"

#include <QObject>

/// A link that can be switched on to move the mouse events that pass it, such as a snap to a grid.
class AbstractMouseEventFilter : public QObject, public AbstractMouseEventLink
{
    Q_OBJECT

public:
    using QObject::QObject;

    bool isOn() const { return m_on; }

    void mouseMoveEvent(PaintMouseEvent& event) override;
    void mouseMovedEvent(PaintMouseEvent& event) override;
    void mousePassedEvent(PaintMouseEvent& event) override;
    void mousePressEvent(PaintMouseEvent& event) override;
    void mouseReleaseEvent(PaintMouseEvent& event) override;
    void mouseDoubleClickEvent(PaintMouseEvent& event) override;

    virtual PaintMouseEvent filteredEvent(const PaintMouseEvent& event) = 0;

public slots:
    void setState(bool on) { m_on = on; }

private:
    void forward(void (AbstractEventListener::*operation)(PaintMouseEvent&),
                 PaintMouseEvent& event);

    bool m_on = false;
};

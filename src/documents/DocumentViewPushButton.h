#pragma once

#include <QMouseEvent>
#include <QPushButton>

/// A push button that acts on the press, whatever the mouse button. The release goes on to the
/// widgets above, where it may open a context menu.
class DocumentViewPushButton : public QPushButton
{
    Q_OBJECT

public:
    using QPushButton::QPushButton;

protected:
    void mousePressEvent(QMouseEvent*) override { click(); }
    void mouseReleaseEvent(QMouseEvent* event) override { event->ignore(); }
};

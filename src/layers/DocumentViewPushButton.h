#pragma once

#include <QApplication>
#include <QMouseEvent>
#include <QPushButton>

/// A push button that acts on the press, whatever the mouse button. The release goes on to the
/// widgets above, where it may open a context menu. It takes no focus by a click, or the blanks
/// that are typed next would press it again; what is being typed beside it is finished first.
class DocumentViewPushButton : public QPushButton
{
    Q_OBJECT

public:
    explicit DocumentViewPushButton(QWidget* parent)
        : QPushButton(parent)
    {
        setFocusPolicy(Qt::TabFocus);
    }

protected:
    void mousePressEvent(QMouseEvent*) override
    {
        QWidget* field = QApplication::focusWidget();
        if (field && parentWidget()->isAncestorOf(field)) field->clearFocus();
        click();
    }
    void mouseReleaseEvent(QMouseEvent* event) override { event->ignore(); }
};

#pragma once

#include <QApplication>
#include <QMouseEvent>
#include <QPointer>
#include <QWidget>

/// A mouse, whose events reach widgets as they do from the window system. It knows which of its
/// buttons are down.
class Mouse
{
public:
    void press(QWidget* widget, const QPointF& pos, Qt::KeyboardModifiers keys = {},
               Qt::MouseButton button = Qt::LeftButton)
    {
        m_buttons |= button;
        send(QEvent::MouseButtonPress, widget, pos, keys, button);
    }
    void move(QWidget* widget, const QPointF& pos, Qt::KeyboardModifiers keys = {})
    {
        send(QEvent::MouseMove, widget, pos, keys, Qt::NoButton);
    }
    void release(QWidget* widget, const QPointF& pos, Qt::KeyboardModifiers keys = {},
                 Qt::MouseButton button = Qt::LeftButton)
    {
        m_buttons &= ~Qt::MouseButtons(button);
        send(QEvent::MouseButtonRelease, widget, pos, keys, button);
    }
    /// The second press of a quick pair; its release is still to come.
    void doubleClick(QWidget* widget, const QPointF& pos)
    {
        m_buttons |= Qt::LeftButton;
        send(QEvent::MouseButtonDblClick, widget, pos, {}, Qt::LeftButton);
    }

    /// Along all places of the way.
    void drag(QWidget* widget, const QList<QPointF>& way, Qt::KeyboardModifiers keys = {})
    {
        press(widget, way.first(), keys);
        for (const QPointF& pos : way.mid(1)) move(widget, pos, keys);
        release(widget, way.last(), keys);
    }

private:
    void send(QEvent::Type type, QWidget* widget, const QPointF& pos, Qt::KeyboardModifiers keys,
              Qt::MouseButton button) const
    {
        QMouseEvent event(type, pos, widget->mapToGlobal(pos), button, m_buttons, keys);
        QApplication::sendEvent(widget, &event);
    }

    Qt::MouseButtons m_buttons;
};

/// Presses and releases a key that types `text`. The widget may be gone before the release.
inline void pressKey(QWidget* widget, int key, const QString& text = {},
                     Qt::KeyboardModifiers modifiers = {})
{
    const QPointer<QWidget> receiver = widget;
    for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
        QKeyEvent event(type, key, modifiers, text);
        if (receiver) QApplication::sendEvent(receiver, &event);
    }
}

inline void typeText(QWidget* widget, const QString& text)
{
    for (const QChar character : text) pressKey(widget, character.toUpper().unicode(), character);
}

/// Finds a number, a choice, a switch or a button by its name, as a user does.
template <class T>
T* option(const QWidget* panel, const QString& name)
{
    for (T* field : panel->findChildren<T*>())
        if (field->accessibleName() == name || field->property("text") == name) return field;
    qFatal("no option %s", qPrintable(name));
}

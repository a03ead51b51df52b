#pragma once

#include <QApplication>
#include <QMouseEvent>
#include <QPointer>
#include <QWheelEvent>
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

    /// A notch of the wheel is 120, a touchpad turns by less at a time. Returns whether the widget
    /// took it.
    bool turn(QWidget* widget, const QPointF& pos, const QPoint& angle) const
    {
        QWheelEvent event(pos, widget->mapToGlobal(pos), {}, angle, m_buttons, Qt::NoModifier,
                          Qt::NoScrollPhase, false);
        QApplication::sendEvent(widget, &event);
        return event.isAccepted();
    }

private:
    void send(QEvent::Type type, QWidget* widget, const QPointF& pos, Qt::KeyboardModifiers keys,
              Qt::MouseButton button) const
    {
        QMouseEvent event(type, pos, widget->mapTo(widget->window(), pos), widget->mapToGlobal(pos),
                          button, m_buttons, keys);
        QApplication::sendEvent(widget, &event);
    }

    Qt::MouseButtons m_buttons;
};

inline const QPointingDevice* tabletPen()
{
    // It stays, since Qt's list of devices may go before it.
    static const auto* const pen = new QPointingDevice("pen", 1, QInputDevice::DeviceType::Stylus,
                                                       QPointingDevice::PointerType::Pen,
                                                       QInputDevice::Capability::Pressure, 1, 3);
    return pen;
}

/// A pen on a tablet. A mouse's event follows each of its own that no widget takes and that isn't a
/// move to the same place.
inline void sendPen(QEvent::Type type, QWidget* widget, const QPointF& pos, double pressure,
                    Qt::KeyboardModifiers keys = {}, Qt::MouseButton button = Qt::LeftButton)
{
    const QPointF global = widget->mapToGlobal(pos);
    const auto buttons = type == QEvent::TabletRelease ? Qt::NoButton : button;
    if (type == QEvent::TabletMove) button = Qt::NoButton;
    QTabletEvent event(type, tabletPen(), pos, global, pressure, 0, 0, 0, 0, 0, keys, button,
                       buttons);
    QApplication::sendEvent(widget, &event);
    static QPointF mousePlace;
    const bool isStill = std::exchange(mousePlace, global) == global;
    if (event.isAccepted() || (type == QEvent::TabletMove && isStill)) return;
    const auto mouseType = type == QEvent::TabletPress     ? QEvent::MouseButtonPress
                           : type == QEvent::TabletRelease ? QEvent::MouseButtonRelease
                                                           : QEvent::MouseMove;
    // Of its places only that in the window has the parts of a pixel.
    QMouseEvent mouse(mouseType, pos.toPoint(), widget->mapTo(widget->window(), pos),
                      global.toPoint(), button, buttons, keys, tabletPen());
    QApplication::sendEvent(widget, &mouse);
}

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

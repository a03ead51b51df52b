#pragma once

#include <QAction>

#include <functional>

/// Whether a command of the main window may start now: not while a dialog is open or long work goes
/// on. A screen reader can trigger any action at any time. A dialog with the property "givesWay" is
/// closed instead.
bool mayStartCommand();

/// Starts a command, if it may, as soon as the event that goes on is dealt with. One that opens a
/// dialog needs this, or a screen reader that triggers it waits until the dialog is closed.
void queueCommand(QObject* receiver, const std::function<void()>& command);

/// TEApplication does it after each event of the user's. More of them may have piled up while the
/// program worked, and Qt would deal with all before anything that is queued.
void startQueuedCommands();

/// Has the action start a command of the main window, at once or by queueCommand().
template <class Receiver, class Slot>
void connectCommand(QAction* action, Receiver* receiver, Slot slot,
                    Qt::ConnectionType type = Qt::AutoConnection)
{
    const auto start = [receiver, slot] {
        if constexpr (std::is_invocable_v<Slot, Receiver*>) {
            std::invoke(slot, receiver);
        } else {
            slot();
        }
    };
    QObject::connect(action, &QAction::triggered, receiver, [=](bool checked) {
        if (type == Qt::QueuedConnection) {
            queueCommand(receiver, start);
        } else if (mayStartCommand()) {
            start();
        } else if (action->isCheckable()) {
            // The trigger has switched it already.
            action->setChecked(!checked);
        }
    });
}

#pragma once

#include <QAction>
#include <QPointer>

#include <functional>

/// Whether a command of the main window may start now: not while a dialog is open or long work goes
/// on. A screen reader can trigger any action at any time, and a second click from a busy moment
/// arrives after the dialog of the first. A dialog with the property "givesWay" is closed instead.
bool mayStartCommand();

/// Calls this at once, or when the long work that goes on is done: who types on meanwhile may call
/// several commands, and the first may take long again.
void afterLongWork(QObject* receiver, const std::function<void()>& command);

/// Has the action start a command of the main window. One that opens a dialog is queued, or a
/// screen reader that triggers it waits until the dialog is closed.
template <class Receiver, class Slot>
void connectCommand(QAction* action, Receiver* receiver, Slot slot,
                    Qt::ConnectionType type = Qt::AutoConnection)
{
    const auto start = [action = QPointer(action), receiver, slot](bool checked) {
        if (!mayStartCommand()) {
            // The trigger has switched it already.
            if (action && action->isCheckable()) action->setChecked(!checked);
        } else if constexpr (std::is_invocable_v<Slot, Receiver*>) {
            std::invoke(slot, receiver);
        } else {
            slot();
        }
    };
    const auto startInTurn = [receiver, start](bool checked) {
        afterLongWork(receiver, [start, checked] { start(checked); });
    };
    QObject::connect(action, &QAction::triggered, receiver, startInTurn, type);
}

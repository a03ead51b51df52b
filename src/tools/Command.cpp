#include "tools/Command.h"

#include "widgets/WaitPanel.h"

#include <QApplication>
#include <QPointer>
#include <QWidget>

namespace {

/// All are posted to this object, which gets nothing else: so Qt keeps their order, and can start
/// them before other things that are queued.
QObject* queue()
{
    static auto* const object = new QObject(qApp);
    return object;
}

} // namespace

bool mayStartCommand()
{
    if (WaitPanel::current()) return false;
    QWidget* dialog = QApplication::activeModalWidget();
    return !dialog || (dialog->property("givesWay").toBool() && dialog->close());
}

void queueCommand(QObject* receiver, const std::function<void()>& command)
{
    const auto start = [receiver = QPointer(receiver), command] {
        if (receiver && mayStartCommand()) command();
    };
    QMetaObject::invokeMethod(queue(), start, Qt::QueuedConnection);
}

void startQueuedCommands()
{
    QCoreApplication::sendPostedEvents(queue());
}

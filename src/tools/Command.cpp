#include "tools/Command.h"

#include "widgets/WaitPanel.h"

#include <QApplication>
#include <QWidget>

bool mayStartCommand()
{
    if (WaitPanel::current()) return false;
    QWidget* dialog = QApplication::activeModalWidget();
    return !dialog || (dialog->property("givesWay").toBool() && dialog->close());
}

void afterLongWork(QObject* receiver, const std::function<void()>& command)
{
    const WaitPanel* panel = WaitPanel::current();
    if (!panel) return command();
    const auto tryAgain = [receiver, command] { afterLongWork(receiver, command); };
    QObject::connect(panel, &QObject::destroyed, receiver, tryAgain, Qt::QueuedConnection);
}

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

#include "tools/Command.h"

#include <QApplication>
#include <QWidget>

bool mayStartCommand()
{
    QWidget* dialog = QApplication::activeModalWidget();
    return !dialog || (dialog->property("givesWay").toBool() && dialog->close());
}

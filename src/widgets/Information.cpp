#include "widgets/Information.h"

#include <QApplication>
#include <QMessageBox>

void showInformation(const QString& text)
{
    QMessageBox::information(QApplication::activeWindow(), QMessageBox::tr("Information"), text);
}

#include "widgets/Information.h"

#include "widgets/DialogOwner.h"

#include <QMessageBox>

void showInformation(const QString& text)
{
    QMessageBox::information(dialogOwner(), QMessageBox::tr("Information"), text);
}

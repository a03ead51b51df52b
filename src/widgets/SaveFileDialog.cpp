#include "widgets/SaveFileDialog.h"

#include "widgets/DialogOwner.h"

#include <QMessageBox>

SaveFileDialog::SaveFileDialog(const QString& title, const QString& folder)
    : QFileDialog(dialogOwner(), title, folder)
{
    // The desktops' own have no room for more fields, and some always ask.
    setOption(DontUseNativeDialog);
    setOption(DontConfirmOverwrite);
    setAcceptMode(AcceptSave);
}

bool SaveFileDialog::mayWrite(const QString& fileName)
{
    if (!QFileInfo::exists(fileName)) return true;
    const QString question =
        tr("%1 already exists.\nDo you want to replace it?").arg(QFileInfo(fileName).fileName());
    return QMessageBox::warning(dialogOwner(), tr("Save File"), question,
                                QMessageBox::Yes | QMessageBox::No,
                                QMessageBox::No) == QMessageBox::Yes;
}

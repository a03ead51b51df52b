#pragma once

#include <QDialogButtonBox>
#include <QPushButton>

inline void pressButton(QWidget* dialog, QDialogButtonBox::StandardButton button)
{
    dialog->findChild<QDialogButtonBox*>()->button(button)->click();
}

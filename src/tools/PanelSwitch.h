#pragma once

#include <QAction>

/// Makes the button that opens and closes a page of the right panel, whose name it has.
inline QAction* createPanelSwitch(const QString& page, const QPixmap& icon, bool isOpen,
                                  QObject* parent)
{
    auto* action = new QAction(icon, page, parent);
    action->setStatusTip(page);
    action->setCheckable(true);
    action->setChecked(isOpen);
    return action;
}

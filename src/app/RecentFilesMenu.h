#pragma once

#include <QMenu>

/// An entry for each file, with its path as data. Long names are shortened in the middle, or the
/// menu would be as wide as the screen; the tip has the whole name.
inline void fillRecentFilesMenu(QMenu* menu, const QStringList& files)
{
    constexpr int WIDEST = 300;
    menu->clear();
    menu->setToolTipsVisible(true);
    menu->ensurePolished();
    for (const QString& file : files) {
        const QString name = file.section('/', -1);
        const QString shown = menu->fontMetrics().elidedText(name, Qt::ElideMiddle, WIDEST);
        // Menus take a single "&" for the mark of a key.
        QAction* action = menu->addAction(QString(shown).replace('&', "&&"));
        action->setToolTip(name);
        action->setData(file);
    }
}

#pragma once

#include <QApplication>
#include <QMenu>
#include <QTest>
#include <QTimer>

/// Chooses the entry with this text in every menu for which the program waits, as long as it lives.
/// A menu without such an entry is closed.
class MenuChoice
{
public:
    explicit MenuChoice(const QString& text)
    {
        QObject::connect(&m_timer, &QTimer::timeout, &m_timer, [text] {
            auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
            if (!menu) return;
            for (QAction* action : menu->actions()) {
                if (action->text() != text) continue;
                menu->setActiveAction(action);
                QTest::keyClick(menu, Qt::Key_Return);
                return;
            }
            menu->close();
        });
        m_timer.start(1);
    }

private:
    QTimer m_timer;
};

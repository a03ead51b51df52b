#pragma once

#include "app/MainWindow.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QDialog>
#include <QFontComboBox>
#include <QLineEdit>
#include <QMenu>
#include <QMenuBar>
#include <QPointer>
#include <QTest>
#include <QTimer>
#include <QWindow>

/// Somebody at the program's window with a mouse and a keyboard, and nothing else: what is covered,
/// greyed or out of sight cannot be reached. Names are those that a screen reader says, texts or
/// tool tips; they are looked for in the window, or in the dialog that has come up.
class User
{
public:
    User()
    {
        m_window.skipWelcomeScreen();
        m_window.resize(1200, 800);
        m_window.show();
        settle();
    }

    MainWindow& window() { return m_window; }

    void key(Qt::Key key, Qt::KeyboardModifiers modifiers = Qt::NoModifier)
    {
        QTest::keyClick(focused(), key, modifiers);
        settle();
    }
    void type(const QString& text)
    {
        for (const QChar character : text) QTest::keyClick(focused(), character.toLatin1());
        settle();
    }

    /// Shift and Alt are held meanwhile.
    void drag(QWidget* widget, const QList<QPoint>& way, Qt::KeyboardModifiers modifiers = {})
    {
        if (!widget->isVisible() || !widget->isEnabled())
            qFatal("\"%s\" cannot be reached", qPrintable(widget->accessibleName()));
        const QPointer<QWindow> window = widget->window()->windowHandle();
        const auto at = [&](const QPoint& pos) { return widget->mapTo(widget->window(), pos); };
        const QPoint last = at(way.last());
        const std::pair<Qt::KeyboardModifier, Qt::Key> keys[] = {{Qt::ShiftModifier, Qt::Key_Shift},
                                                                 {Qt::AltModifier, Qt::Key_Alt}};
        for (const auto& [modifier, key] : keys)
            if (modifiers & modifier) QTest::keyPress(focused(), key, modifier);
        QTest::mouseMove(window, at(way.first()));
        QTest::mousePress(window, Qt::LeftButton, modifiers, at(way.first()));
        for (const QPoint& pos : way.mid(1)) QTest::mouseMove(window, at(pos));
        // A list closes as soon as it is pressed.
        if (window) QTest::mouseRelease(window, Qt::LeftButton, modifiers, last);
        for (const auto& [modifier, key] : keys)
            if (modifiers & modifier) QTest::keyRelease(focused(), key);
        settle();
    }
    void click(QWidget* widget, const QPoint& pos) { drag(widget, {pos}); }
    void click(QWidget* widget) { click(widget, widget->rect().center()); }

    template <class T = QWidget>
    T* find(const QString& name, const QWidget* parent = nullptr)
    {
        for (T* widget : (parent ? parent : front())->findChildren<T*>()) {
            if (!widget->isVisible()) continue;
            for (const char* property : {"accessibleName", "text", "toolTip"})
                if (widget->property(property).toString().remove('&') == name) return widget;
        }
        qFatal("\"%s\" is not to be seen", qPrintable(name));
    }
    void push(const QString& button) { click(find<QAbstractButton>(button)); }
    void choose(const QString& list, const QString& entry)
    {
        auto* box = find<QComboBox>(list);
        click(box);
        const QModelIndex index = box->model()->index(box->findText(entry), box->modelColumn());
        click(box->view()->viewport(), box->view()->visualRect(index).center());
    }
    void enter(const QString& name, const QString& value)
    {
        QWidget* parent = front();
        for (QWidget* field : parent->findChildren<QWidget*>()) {
            const bool takesText = qobject_cast<QLineEdit*>(field) ||
                                   qobject_cast<QAbstractSpinBox*>(field) ||
                                   qobject_cast<QFontComboBox*>(field);
            if (!takesText || !field->isVisible() || field->accessibleName() != name) continue;
            constexpr int TEXT = 8;
            click(field, {TEXT, field->height() / 2});
            key(Qt::Key_A, Qt::ControlModifier);
            type(value);
            // Return would accept a dialog. In the window it goes back to the picture.
            return key(parent == &m_window ? Qt::Key_Return : Qt::Key_Tab);
        }
        qFatal("There is no field \"%s\"", qPrintable(name));
    }
    /// From the menu bar down.
    void menu(const QStringList& names)
    {
        auto* bar = m_window.findChild<QMenuBar*>();
        QAction* action = entry(bar, names.first());
        click(bar, bar->actionGeometry(action).center());
        for (const QString& name : names.mid(1)) {
            QMenu* menu = action->menu();
            action = entry(menu, name);
            click(menu, menu->actionGeometry(action).center());
        }
    }

    /// Does what opens a dialog, then something in it, and goes on when it is closed.
    void dialog(const std::function<void()>& open, const std::function<void(QDialog*)>& use)
    {
        const QWidget* before = QApplication::activeModalWidget();
        QPointer<QDialog> dialog;
        bool isDone = false;
        QTimer watch;
        QObject::connect(&watch, &QTimer::timeout, &watch, [&] {
            QWidget* now = QApplication::activeModalWidget();
            if (dialog || isDone || !now || now == before) return;
            dialog = qobject_cast<QDialog*>(now);
            settle();
            use(dialog);
            isDone = true;
        });
        watch.start(1);
        open();
        while (!isDone || (dialog && dialog->isVisible()))
            QApplication::processEvents(QEventLoop::WaitForMoreEvents);
        settle();
    }
    /// The same for the dialog of a menu entry.
    void dialog(const QStringList& entry, const std::function<void(QDialog*)>& use)
    {
        dialog([&] { menu(entry); }, use);
    }
    /// Types a name into the file dialog that `open` brings.
    void file(const std::function<void()>& open, const QString& name)
    {
        dialog(open, [&](QDialog*) {
            key(Qt::Key_A, Qt::ControlModifier);
            type(name);
            key(Qt::Key_Return);
        });
    }

    static void settle()
    {
        QApplication::processEvents();
        QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        QApplication::processEvents();
    }

private:
    QWidget* front()
    {
        QWidget* dialog = QApplication::activeModalWidget();
        return dialog ? dialog : &m_window;
    }
    /// Where there is no window manager, nobody passes the focus on from a closed dialog.
    QWindow* focused()
    {
        if (!QGuiApplication::focusWindow()) {
            front()->activateWindow();
            settle();
        }
        return QGuiApplication::focusWindow();
    }
    template <class Bar>
    static QAction* entry(const Bar* bar, const QString& name)
    {
        for (QAction* action : bar->actions())
            if (action->text().remove('&') == name && action->isEnabled()) return action;
        qFatal("There is no entry \"%s\" to choose", qPrintable(name));
    }

    MainWindow m_window;
};

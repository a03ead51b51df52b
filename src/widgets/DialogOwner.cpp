#include "widgets/DialogOwner.h"

#include <QApplication>
#include <QMainWindow>

#include <algorithm>

QWidget* dialogOwner()
{
    if (QWidget* dialog = QApplication::activeModalWidget()) return dialog;
    const QWidgetList windows = QApplication::topLevelWidgets();
    const auto isMain = [](const QWidget* window) {
        return window->isVisible() && qobject_cast<const QMainWindow*>(window);
    };
    const auto main = std::find_if(windows.begin(), windows.end(), isMain);
    return main == windows.end() ? nullptr : *main;
}

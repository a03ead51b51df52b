#include "app/TEApplication.h"

#include "app/MainWindow.h"
#include "canvas/InnerPaintCanvas.h"
#include "canvas/PaintableScrollArea.h"
#include "tools/Command.h"

#include <QFileInfo>
#include <QFileOpenEvent>
#include <QMouseEvent>

namespace {

/// A stroke may begin in the margin around the picture.
bool isCanvas(const QObject* widget)
{
    return qobject_cast<const InnerPaintCanvas*>(widget) ||
           qobject_cast<const PaintableScrollArea*>(widget->parent());
}

} // namespace

TEApplication::TEApplication(int& argc, char** argv)
    : QApplication(argc, argv)
{
    // The platform has switched it on by now.
    setAttribute(Qt::AA_CompressHighFrequencyEvents, false);
    for (const QString& argument : arguments().mid(1))
        if (!argument.isEmpty() && !argument.startsWith('-'))
            m_pendingFiles.append(QFileInfo(argument).absoluteFilePath());
}

bool TEApplication::notify(QObject* receiver, QEvent* event)
{
    const QEvent::Type type = event->type();
    // By this call Plasma's theme would give the program the desktop's style and colors, as soon as
    // the user chooses others there.
    if (type == QEvent::MetaCall && !qstrcmp(receiver->metaObject()->className(), "KHintsSettings"))
        return true;
    if (type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick) {
        if (receiver->isWidgetType())
            setAttribute(Qt::AA_CompressHighFrequencyEvents, !isCanvas(receiver));
    } else if (type == QEvent::MouseButtonRelease || type == QEvent::Enter) {
        // Enter, since a drag and drop keeps its release.
        setAttribute(Qt::AA_CompressHighFrequencyEvents, false);
    }
    // A window gets all input before its widgets, but no shortcuts.
    const bool isUsers =
        type == QEvent::Shortcut || (event->isInputEvent() && receiver->isWindowType());
    const bool isTaken = QApplication::notify(receiver, event);
    if (isUsers) startQueuedCommands();
    return isTaken;
}

void TEApplication::setMainWindow(MainWindow* window)
{
    m_mainWindow = window;
}

QStringList TEApplication::takePendingFiles()
{
    return std::exchange(m_pendingFiles, {});
}

bool TEApplication::event(QEvent* event)
{
    // The end of the session sends it, and so does that of the last window, when no document is
    // open any more.
    if (event->type() == QEvent::Quit && m_mainWindow) m_mainWindow->endSession();
    if (event->type() != QEvent::FileOpen) return QApplication::event(event);
    const QString fileName = static_cast<QFileOpenEvent*>(event)->file();
    if (m_mainWindow) {
        m_mainWindow->openAndSetupProject(fileName);
    } else {
        m_pendingFiles.append(fileName);
    }
    return true;
}

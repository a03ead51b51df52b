#include "app/TEApplication.h"

#include "app/MainWindow.h"

#include <QFileInfo>
#include <QFileOpenEvent>

TEApplication::TEApplication(int& argc, char** argv)
    : QApplication(argc, argv)
{
    for (const QString& argument : arguments().mid(1))
        if (!argument.isEmpty() && !argument.startsWith('-'))
            m_pendingFiles.append(QFileInfo(argument).absoluteFilePath());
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
    if (event->type() != QEvent::FileOpen) return QApplication::event(event);
    const QString fileName = static_cast<QFileOpenEvent*>(event)->file();
    if (m_mainWindow) {
        m_mainWindow->openAndSetupProject(fileName);
    } else {
        m_pendingFiles.append(fileName);
    }
    return true;
}

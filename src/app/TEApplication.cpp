#include "app/TEApplication.h"

#include "app/MainWindow.h"

#include <QFileInfo>
#include <QFileOpenEvent>

TEApplication::TEApplication(int& argc, char** argv)
    : QApplication(argc, argv)
{
    const QStringList given = arguments().mid(1);
    const auto file = std::find_if(given.begin(), given.end(), [](const QString& argument) {
        return !argument.isEmpty() && !argument.startsWith('-');
    });
    if (file != given.end()) m_pendingFile = QFileInfo(*file).absoluteFilePath();
}

void TEApplication::setMainWindow(MainWindow* window)
{
    m_mainWindow = window;
}

QString TEApplication::takePendingFile()
{
    return std::exchange(m_pendingFile, QString());
}

bool TEApplication::event(QEvent* event)
{
    if (event->type() != QEvent::FileOpen) return QApplication::event(event);
    const QString fileName = static_cast<QFileOpenEvent*>(event)->file();
    if (m_mainWindow) {
        m_mainWindow->openAndSetupProject(fileName);
    } else {
        m_pendingFile = fileName;
    }
    return true;
}

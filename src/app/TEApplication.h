#pragma once

#include <QApplication>
#include <QPointer>

class MainWindow;

/// The application object. It opens the files that the system asks for; those that come before
/// there is a main window wait for it.
class TEApplication : public QApplication
{
    Q_OBJECT

public:
    /// Files named on the command line count as some that the system asks to open.
    TEApplication(int& argc, char** argv);

    void setMainWindow(MainWindow* window);
    /// The waiting files, which then wait no more.
    QStringList takePendingFiles();

protected:
    bool event(QEvent* event) override;

private:
    QStringList m_pendingFiles;
    QPointer<MainWindow> m_mainWindow;
};

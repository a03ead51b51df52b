#pragma once

#include <QApplication>
#include <QPointer>

class MainWindow;

/// The application object. It opens the files that the system asks for; those that come before
/// there is a main window wait for it, the last one only.
class TEApplication : public QApplication
{
    Q_OBJECT

public:
    /// A file named on the command line counts as one that the system asks to open.
    TEApplication(int& argc, char** argv);

    void setMainWindow(MainWindow* window);
    /// The waiting file, which then waits no more.
    QString takePendingFile();

protected:
    bool event(QEvent* event) override;

private:
    QString m_pendingFile;
    QPointer<MainWindow> m_mainWindow;
};

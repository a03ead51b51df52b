#pragma once

#include <QApplication>
#include <QPointer>

class MainWindow;

/// The application object. It opens the files that the system asks for; those that come before
/// there is a main window wait for it.
///
/// It lets every move of the pointer through, since a stroke has the shape of its way. Only of a
/// drag beside the canvas, as on a slider, the newest place is enough, and the system may leave out
/// those that nobody has had time for.
class TEApplication : public QApplication
{
    Q_OBJECT

public:
    /// Files named on the command line count as some that the system asks to open.
    TEApplication(int& argc, char** argv);

    bool notify(QObject* receiver, QEvent* event) override;
    void setMainWindow(MainWindow* window);
    /// The waiting files, which then wait no more.
    QStringList takePendingFiles();

protected:
    bool event(QEvent* event) override;

private:
    QStringList m_pendingFiles;
    QPointer<MainWindow> m_mainWindow;
};

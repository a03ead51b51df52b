#include "app/MainWindow.h"
#include "app/Startup.h"

#include <QApplication>

int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    const Startup startup;
    if (!startup.isReady()) return 0;
    MainWindow window;
    window.show();
    const QStringList files = application.arguments().mid(1);
    for (const QString& file : files) window.onOpenFile(file);
    return application.exec();
}

// The program's window with a plain round brush in its tool box, to try the editing core by hand:
// build/dev/painting [WIDTHxHEIGHT | DRAWING]

#include "RoundBrush.h"
#include "app/MainWindow.h"
#include "app/PaintTool.h"
#include "app/Startup.h"

#include <QApplication>

int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    const Startup startup;
    if (!startup.isReady()) return 1;
    MainWindow window;
    window.skipWelcomeScreen();
    auto* brush = window.paintTool()->createTool<RoundBrush>();
    window.setupToolActions(brush);
    window.show();
    for (const QString& argument : application.arguments().mid(1)) {
        const QStringList size = argument.split('x');
        if (size.size() == 2 && size[0].toInt() > 0) {
            window.paintTool()->createNewDocument(QSize(size[0].toInt(), size[1].toInt()));
        } else {
            window.onOpenFile(argument);
        }
    }
    return application.exec();
}

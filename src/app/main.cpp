#include <QApplication>
#include <QWidget>

int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    QWidget window;
    window.setWindowTitle("Tessaro v1.5");
    window.resize(1200, 800);
    window.show();
    return application.exec();
}

#include "app/CSplashScreen.h"
#include "app/MainWindow.h"
#include "app/Startup.h"
#include "app/TEApplication.h"
#include "style/HVStyleValues.h"

int main(int argc, char** argv)
{
    TEApplication application(argc, argv);
    const Startup startup;
    if (!startup.isReady()) return 0;

    auto* splash = new CSplashScreen(HVStyleValues::pixmap("splash_screen"));
    splash->show();
    QCoreApplication::processEvents();
    MainWindow window(splash);
    application.setMainWindow(&window);
    window.show();
    return application.exec();
}

#include "app/CSplashScreen.h"
#include "app/MainWindow.h"
#include "app/Startup.h"
#include "app/TEApplication.h"
#include "style/HVStyleValues.h"

int main(int argc, char** argv)
{
    // GNOME has Qt prefer Wayland's input methods to IBus. Qt turns those on and off by windows,
    // not by widgets: they would miss the first text and then take the keys of tools.
    if (qgetenv("QT_IM_MODULES") == "wayland;ibus") qunsetenv("QT_IM_MODULES");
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

#include "widgets/X11Server.h"

#include <QGuiApplication>

xcb_connection_t* x11Server()
{
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    // Programs that run without a display have the interface, too.
    return x11 ? x11->connection() : nullptr;
}

#include "app/GnomeSession.h"

#include "app/MainWindow.h"

#include <QDBusConnection>
#include <QDBusObjectPath>
#include <QDBusPendingReply>
#include <QGuiApplication>

namespace {

constexpr const char* MANAGER = "org.gnome.SessionManager";

} // namespace

void GnomeSession::join(MainWindow* window, const QDBusConnection& bus)
{
    QDBusMessage call = QDBusMessage::createMethodCall(MANAGER, "/org/gnome/SessionManager",
                                                       MANAGER, "RegisterClient");
    // GNOME shows the name and the icon from this desktop file.
    call << QGuiApplication::desktopFileName() << QString();
    auto* joining = new QDBusPendingCallWatcher(bus.asyncCall(call), window);
    connect(joining, &QDBusPendingCallWatcher::finished, window, [=] {
        const QDBusPendingReply<QDBusObjectPath> place = *joining;
        if (place.isValid()) new GnomeSession(place.value().path(), bus, window);
        joining->deleteLater();
    });
}

/// Only the session manager is listened to, though every program may speak on the bus.
GnomeSession::GnomeSession(const QString& place, const QDBusConnection& bus, MainWindow* window)
    : QDBusAbstractInterface(MANAGER, place, "org.gnome.SessionManager.ClientPrivate", bus, window)
{
    connect(this, &GnomeSession::QueryEndSession, window,
            [this, window] { answer(!window->finishEditsAndFindWorkToLose()); });
    // The user has decided by now.
    connect(this, &GnomeSession::EndSession, this, [this] { answer(true); });
}

void GnomeSession::answer(bool mayEnd)
{
    asyncCall("EndSessionResponse", mayEnd, mayEnd ? QString() : tr("Some changes are not saved."));
}

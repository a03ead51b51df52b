#pragma once

#include <QDBusAbstractInterface>

class MainWindow;

/// The program's place in a session of GNOME, for Wayland, where Qt doesn't hear that the user logs
/// out. GNOME asks each member before, and tells the user itself who would lose something.
class GnomeSession : public QDBusAbstractInterface
{
    Q_OBJECT

public:
    /// The window is asked from now on. Where there is no such session, nothing happens.
    static void join(MainWindow* window, const QDBusConnection& bus);

signals:
    // Spelled as the session sends them.
    void QueryEndSession(uint flags);
    void EndSession(uint flags);

private:
    GnomeSession(const QString& place, const QDBusConnection& bus, MainWindow* window);
    void answer(bool mayEnd);
};

#pragma once

#include <QAbstractNativeEventFilter>
#include <QEventLoop>
#include <QTimer>
#include <QWindow>

/// Has the desktop fetch what was copied before the program ends, where programs for X11 must ask
/// for that. Qt asks, too, but so late that it can give no more than 16 MB, and most photos are
/// larger. Other desktops fetch it at once, and are left the time for that.
class ClipboardHandover : public QAbstractNativeEventFilter
{
public:
    /// Comes back when the desktop has it, or nobody wants it.
    static void run();

    bool nativeEventFilter(const QByteArray& type, void* message, qintptr* result) override;

private:
    ClipboardHandover();

    QEventLoop m_loop;
    /// Since the last part was fetched.
    QTimer m_pause;
    /// Gets the answer.
    QWindow m_window;
};

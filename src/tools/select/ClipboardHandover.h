#pragma once

#include <QAbstractNativeEventFilter>
#include <QDeadlineTimer>
#include <QWindow>

struct xcb_connection_t;

/// What was copied stays there after the program has ended, if somebody else has it by then: the
/// desktop, or a clipboard history. Most of them read it at once. Where programs for X11 must ask
/// the desktop for that, this does: Qt asks so late that it can give no more than 16 MB, and most
/// photos are larger.
class ClipboardHandover : public QAbstractNativeEventFilter
{
public:
    /// Something is on the clipboard now.
    static void onCopied();
    /// Somebody has got it, or a part of it.
    static void onRead();
    /// When the program ends: comes back once nobody is expected any more. Where nobody has read
    /// what was copied a while ago, that is at once.
    static void run();

    bool nativeEventFilter(const QByteArray& type, void* message, qintptr* result) override;

private:
    ClipboardHandover() = default;
    void askDesktop(xcb_connection_t* server);

    /// Until then somebody may come for it.
    static inline QDeadlineTimer m_expected;
    /// Gets the desktop's answer.
    QWindow m_window;
    bool m_isAnswered = false;
};

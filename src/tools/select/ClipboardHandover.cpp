#include "tools/select/ClipboardHandover.h"

#include <QGuiApplication>
#include <QTimer>

#include <cstdlib>
#include <memory>

#include <xcb/xcb.h>

namespace {

// In milliseconds.
constexpr int LONGEST = 20'000;
/// Who watches the clipboard has asked after 15.
constexpr int UNTIL_FIRST = 500;
/// Some clipboard histories unpack a large photo for two seconds, and lose it when they can't read
/// it once more then.
constexpr int UNTIL_NEXT = 4'000;

template <class T>
using Reply = std::unique_ptr<T, decltype(&std::free)>;

xcb_atom_t atom(xcb_connection_t* server, const QByteArray& name)
{
    const auto request = xcb_intern_atom(server, 0, quint16(name.size()), name.constData());
    const Reply<xcb_intern_atom_reply_t> reply(xcb_intern_atom_reply(server, request, nullptr),
                                               &std::free);
    return reply ? reply->atom : xcb_atom_t(XCB_NONE);
}

bool hasOwner(xcb_connection_t* server, xcb_atom_t selection)
{
    const auto request = xcb_get_selection_owner(server, selection);
    const Reply<xcb_get_selection_owner_reply_t> reply(
        xcb_get_selection_owner_reply(server, request, nullptr), &std::free);
    return reply && reply->owner != XCB_NONE;
}

} // namespace

void ClipboardHandover::onCopied()
{
    m_expected = QDeadlineTimer(UNTIL_FIRST);
}

void ClipboardHandover::onRead()
{
    m_expected = QDeadlineTimer(UNTIL_NEXT);
}

void ClipboardHandover::run()
{
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    // Programs that run without a display have the interface, too.
    xcb_connection_t* const server = x11 ? x11->connection() : nullptr;
    if (!server && !QGuiApplication::platformName().startsWith("wayland")) return;
    ClipboardHandover handover;
    if (server) handover.askDesktop(server);
    const QDeadlineTimer end(LONGEST);
    QTimer clock;
    clock.start(50);
    while (!handover.m_isAnswered && !m_expected.hasExpired() && !end.hasExpired())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

void ClipboardHandover::askDesktop(xcb_connection_t* server)
{
    m_window.create();
    qApp->installNativeEventFilter(this);
    const xcb_atom_t keeper = atom(server, "CLIPBOARD_MANAGER");
    if (!hasOwner(server, keeper)) return;
    xcb_convert_selection(server, xcb_window_t(m_window.winId()), keeper,
                          atom(server, "SAVE_TARGETS"), XCB_NONE, XCB_CURRENT_TIME);
    xcb_flush(server);
    m_expected = std::max(m_expected, QDeadlineTimer(UNTIL_FIRST));
}

bool ClipboardHandover::nativeEventFilter(const QByteArray&, void* message, qintptr*)
{
    constexpr int SENT_BY_OTHERS = 0x80;
    const auto* event = static_cast<const xcb_generic_event_t*>(message);
    const int kind = event->response_type & ~SENT_BY_OTHERS;
    if (kind == XCB_SELECTION_NOTIFY) {
        const auto* answer = reinterpret_cast<const xcb_selection_notify_event_t*>(event);
        if (answer->requestor == m_window.winId()) m_isAnswered = true;
    }
    // Large pictures go in parts, and whoever has read one deletes it. When nobody has begun to
    // read, it is only a window that closes.
    if (kind == XCB_PROPERTY_NOTIFY && m_expected.remainingTime() > UNTIL_FIRST) onRead();
    return false;
}

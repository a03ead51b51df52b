#include "tools/select/ClipboardHandover.h"

#include <QGuiApplication>

#include <cstdlib>
#include <memory>

#include <xcb/xcb.h>

namespace {

constexpr int LONGEST = 20'000;
constexpr int LONGEST_PAUSE = 300;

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

ClipboardHandover::ClipboardHandover()
{
    m_window.create();
    m_pause.setInterval(LONGEST_PAUSE);
    QObject::connect(&m_pause, &QTimer::timeout, &m_loop, &QEventLoop::quit);
    qApp->installNativeEventFilter(this);
}

void ClipboardHandover::run()
{
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!x11) return;
    xcb_connection_t* const server = x11->connection();
    ClipboardHandover handover;
    if (const xcb_atom_t keeper = atom(server, "CLIPBOARD_MANAGER"); hasOwner(server, keeper)) {
        xcb_convert_selection(server, xcb_window_t(handover.m_window.winId()), keeper,
                              atom(server, "SAVE_TARGETS"), XCB_NONE, XCB_CURRENT_TIME);
        xcb_flush(server);
    } else {
        handover.m_pause.start();
    }
    QTimer::singleShot(LONGEST, &handover.m_loop, &QEventLoop::quit);
    handover.m_loop.exec();
}

bool ClipboardHandover::nativeEventFilter(const QByteArray&, void* message, qintptr*)
{
    constexpr int SENT_BY_OTHERS = 0x80;
    const auto* event = static_cast<const xcb_generic_event_t*>(message);
    const int kind = event->response_type & ~SENT_BY_OTHERS;
    if (kind == XCB_SELECTION_NOTIFY) {
        const auto* answer = reinterpret_cast<const xcb_selection_notify_event_t*>(event);
        if (answer->requestor == m_window.winId()) m_loop.quit();
    }
    // Large pictures go in parts, and whoever has read one deletes it.
    if (kind == XCB_PROPERTY_NOTIFY && m_pause.isActive()) m_pause.start();
    return false;
}

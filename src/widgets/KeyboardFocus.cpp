#include "widgets/KeyboardFocus.h"

#include "widgets/X11Server.h"

#include <QEvent>
#include <QGuiApplication>
#include <QWindow>

#include <cstdlib>
#include <memory>

#include <xcb/xcb.h>

namespace {

/// Sends a window that has the keyboard the server's message about it again.
void remind(const QWindow* window)
{
    xcb_connection_t* const server = x11Server();
    if (!server) return;
    // The answer holds until the message is in line with those about later changes.
    xcb_grab_server(server);
    const std::unique_ptr<xcb_get_input_focus_reply_t, decltype(&std::free)> keyboard(
        xcb_get_input_focus_reply(server, xcb_get_input_focus(server), nullptr), &std::free);
    if (keyboard && keyboard->focus == window->winId()) {
        union {
            xcb_generic_event_t whole;
            xcb_focus_in_event_t focus;
        } message{};
        message.focus.response_type = XCB_FOCUS_IN;
        message.focus.event = keyboard->focus;
        xcb_send_event(server, false, keyboard->focus, XCB_EVENT_MASK_NO_EVENT,
                       reinterpret_cast<const char*>(&message));
    }
    xcb_ungrab_server(server);
    xcb_flush(server);
}

class KeyboardFocus : public QObject
{
public:
    using QObject::QObject;

    bool eventFilter(QObject* receiver, QEvent* event) override
    {
        if (event->type() == QEvent::WindowUnblocked && receiver->isWindowType())
            if (const auto* window = static_cast<QWindow*>(receiver); window->isVisible())
                remind(window);
        return false;
    }
};

} // namespace

void installKeyboardFocus()
{
    qApp->installEventFilter(new KeyboardFocus(qApp));
}

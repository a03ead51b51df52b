#include "widgets/PopupPress.h"

#include <QAbstractButton>
#include <QApplication>
#include <QMouseEvent>
#include <QWindow>

namespace {

class PressFilter : public QObject
{
public:
    using QObject::QObject;

    bool eventFilter(QObject* watched, QEvent* event) override
    {
        auto* popup = static_cast<QWidget*>(watched);
        if (event->type() != QEvent::MouseButtonPress || popup->windowType() != Qt::Popup)
            return false;
        const auto& press = *static_cast<QMouseEvent*>(event);
        if (popup->rect().contains(press.position().toPoint())) return false;
        popup->close();
        passOn(press);
        return true;
    }

private:
    static void passOn(const QMouseEvent& press)
    {
        const QWidget* below = QApplication::widgetAt(press.globalPosition().toPoint());
        if (!below || qobject_cast<const QAbstractButton*>(below)) return;
        // By way of the window, so that the moves that follow arrive there, too, and at once: the
        // release may be waiting already.
        QWindow* window = below->window()->windowHandle();
        const QPointF place = window->mapFromGlobal(press.globalPosition());
        QMouseEvent copy(press.type(), place, place, press.globalPosition(), press.button(),
                         press.buttons(), press.modifiers());
        QCoreApplication::sendEvent(window, &copy);
    }
};

} // namespace

void passPressesOn(QWidget* popup)
{
    // Where the system does it, nothing is to come twice.
    popup->setAttribute(Qt::WA_NoMouseReplay);
    popup->installEventFilter(new PressFilter(popup));
}

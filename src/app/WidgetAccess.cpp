#include "app/WidgetAccess.h"

#include <QAccessibleWidget>
#include <QToolButton>

namespace {

class ToolButtonAccess : public QAccessibleWidget
{
public:
    explicit ToolButtonAccess(QToolButton* button)
        : QAccessibleWidget(button)
    {
    }

    QAccessible::Role role() const override
    {
        if (button()->isCheckable()) return QAccessible::CheckBox;
        return button()->menu() ? QAccessible::ButtonMenu : QAccessible::Button;
    }

    QAccessible::State state() const override
    {
        QAccessible::State state = QAccessibleWidget::state();
        state.checkable = button()->isCheckable();
        state.checked = button()->isChecked();
        state.pressed = button()->isDown();
        state.hasPopup = button()->menu() != nullptr;
        return state;
    }

    QString text(QAccessible::Text kind) const override
    {
        const QString given = QAccessibleWidget::text(kind);
        if (kind != QAccessible::Name || !given.isEmpty()) return given;
        const QString shown = button()->text();
        return shown.isEmpty() ? button()->toolTip() : QString(shown).remove('&');
    }

    QStringList actionNames() const override
    {
        if (!button()->isEnabled()) return {};
        return button()->menu() ? QStringList{pressAction(), showMenuAction()}
                                : QStringList{pressAction()};
    }

    void doAction(const QString& name) override
    {
        // Queued, or the reader waits until a menu or dialog that opens is closed.
        const bool isMenu =
            name == showMenuAction() ||
            (button()->menu() && button()->popupMode() == QToolButton::InstantPopup);
        if (isMenu) {
            QMetaObject::invokeMethod(button(), &QToolButton::showMenu, Qt::QueuedConnection);
        } else if (name == pressAction()) {
            QMetaObject::invokeMethod(button(), &QToolButton::click, Qt::QueuedConnection);
        }
    }

private:
    QToolButton* button() const { return static_cast<QToolButton*>(object()); }
};

/// Newer versions of Qt leave out the titles of widgets that are no windows.
class ToolBarAccess : public QAccessibleWidget
{
public:
    explicit ToolBarAccess(QWidget* bar)
        : QAccessibleWidget(bar, QAccessible::ToolBar)
    {
    }

    QString text(QAccessible::Text kind) const override
    {
        const QString given = QAccessibleWidget::text(kind);
        return kind == QAccessible::Name && given.isEmpty() ? widget()->windowTitle() : given;
    }
};

QAccessibleInterface* create(const QString& className, QObject* object)
{
    if (className == "QToolBar") return new ToolBarAccess(static_cast<QWidget*>(object));
    if (className == "QScrollArea" || className == "QAbstractScrollArea")
        return new QAccessibleWidget(static_cast<QWidget*>(object), QAccessible::Client);
    // Readers announce it, though the focus stays where it was.
    if (className == "WaitPanel")
        return new QAccessibleWidget(static_cast<QWidget*>(object), QAccessible::Notification);
    auto* button = qobject_cast<QToolButton*>(object);
    return button ? new ToolButtonAccess(button) : nullptr;
}

} // namespace

void installWidgetAccess()
{
    QAccessible::installFactory(create);
}

#include "app/FieldKeys.h"

#include <QAbstractItemView>
#include <QAbstractSpinBox>
#include <QComboBox>
#include <QDockWidget>
#include <QGuiApplication>
#include <QInputMethod>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPointer>
#include <QTextEdit>

namespace {

constexpr auto COMMAND_MODIFIERS = Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier;

bool isTextField(const QWidget* widget)
{
    const auto* comboBox = qobject_cast<const QComboBox*>(widget);
    return (comboBox && comboBox->isEditable()) || qobject_cast<const QLineEdit*>(widget) ||
           qobject_cast<const QAbstractSpinBox*>(widget) ||
           qobject_cast<const QTextEdit*>(widget) || qobject_cast<const QPlainTextEdit*>(widget);
}

bool isFunctionKey(int key)
{
    return key >= Qt::Key_F1 && key <= Qt::Key_F35;
}

bool isTextKey(const QKeyEvent& event)
{
    if (!(event.modifiers() & COMMAND_MODIFIERS)) return !isFunctionKey(event.key());
    switch (event.key()) {
    case Qt::Key_Backspace:
    case Qt::Key_Delete:
    case Qt::Key_Left:
    case Qt::Key_Right:
    case Qt::Key_Home:
    case Qt::Key_End:
        return true;
    default:
        return false; // Fields ask for Copy, Undo and the like themselves.
    }
}

/// Lists are searched by typing.
bool isListKey(const QKeyEvent& event)
{
    if (event.modifiers() & COMMAND_MODIFIERS) return false;
    switch (event.key()) {
    case Qt::Key_Tab:
    case Qt::Key_Backtab:
    case Qt::Key_Escape:
    case Qt::Key_Delete:
    case Qt::Key_Backspace:
        return false;
    default:
        return !isFunctionKey(event.key());
    }
}

/// A closed list of choices keeps the focus long after a choice: letters are for the tools then.
bool isChoiceKey(const QKeyEvent& event)
{
    static constexpr int KEYS[] = {Qt::Key_Up,  Qt::Key_Down,   Qt::Key_Home,
                                   Qt::Key_End, Qt::Key_PageUp, Qt::Key_PageDown};
    return !(event.modifiers() & COMMAND_MODIFIERS) &&
           std::find(std::begin(KEYS), std::end(KEYS), event.key()) != std::end(KEYS);
}

/// The page or bar that the widget is part of.
const QWidget* surroundings(const QWidget* widget)
{
    while (widget->parentWidget() && !widget->parentWidget()->isWindow() &&
           !qobject_cast<const QDockWidget*>(widget))
        widget = widget->parentWidget();
    return widget;
}

} // namespace

bool isKeyOfField(const QKeyEvent& key, const QWidget* focus)
{
    // No number has a blank: it calls the hand.
    if (key.key() == Qt::Key_Space && qobject_cast<const QAbstractSpinBox*>(focus)) return false;
    if (isTextField(focus)) return isTextKey(key);
    if (qobject_cast<const QComboBox*>(focus)) return isChoiceKey(key);
    return qobject_cast<const QAbstractItemView*>(focus) && isListKey(key);
}

bool endsInput(const QKeyEvent& key, const QWidget* focus)
{
    const bool isEnd =
        key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter || key.key() == Qt::Key_Escape;
    return isEnd && isTextField(focus);
}

void takeTypedValue(QWidget* focus)
{
    if (!isTextField(focus)) return;
    QGuiApplication::inputMethod()->commit();
    const QPointer<QWidget> field = focus;
    const QPointer<QLineEdit> line = qobject_cast<QLineEdit*>(focus);
    const int caret = line ? line->cursorPosition() : 0;
    // Sent by hand, since a window that is not active has a field, but nothing to take from it.
    const auto send = [&](QEvent::Type type) {
        QFocusEvent event(type, Qt::OtherFocusReason);
        if (field) QCoreApplication::sendEvent(field, &event);
    };
    send(QEvent::FocusOut);
    if (field && field->hasFocus()) send(QEvent::FocusIn);
    if (line) line->setCursorPosition(caret);
}

QWidget* neighbourField(QWidget* field, bool next)
{
    // Whatever else has the focus, such as a canvas that is hidden, hands it to no field.
    if (!isTextField(field)) return field;
    const auto step = [next](const QWidget* widget) {
        return next ? widget->nextInFocusChain() : widget->previousInFocusChain();
    };
    const auto takesText = [field](const QWidget* widget) {
        return isTextField(widget) && widget->focusPolicy() & Qt::TabFocus &&
               !widget->focusProxy() && widget->isVisible() && widget->isEnabled() &&
               surroundings(widget) == surroundings(field);
    };
    QWidget* found = step(field);
    while (found != field && !takesText(found)) found = step(found);
    return found;
}

/*
 * Keeps the typed text apart from the value last shown, and decides when one gives way to the
 * other. showValue stores a new value and revert puts it into the field; keys and loss of focus
 * call revert for text that the validator refuses. Nothing is written to the value's owner here,
 * who listens for the end of editing.
 */
#include "graphui/ValueField.h"

#include "graphui/HVFloatValidator.h"
#include "graphui/HVIntValidator.h"

#include <QKeyEvent>
#include <QSignalBlocker>

QString ValueField::toText(float value)
{
    return QString::number(double(value), 'f', 3);
}

void ValueField::showValue(const QString& value)
{
    if (value == m_value) return;
    // Must precede revert, which compares the text with it and copies it.
    m_value = value;
    revert();
}

void ValueField::revert()
{
    if (!isEdited()) return;
    // Going back to the value is no edit, so listeners to the text hear nothing.
    const QSignalBlocker blocker(this);
    setText(m_value);
}

/// The number one step further, as text; empty for other texts and past the end of the range.
QString ValueField::stepped(int direction, bool isLarge) const
{
    QString next;
    if (qobject_cast<const HVIntValidator*>(validator()))
        next = QString::number(qRound64(text().toDouble()) + direction * (isLarge ? 10 : 1));
    else if (qobject_cast<const HVFloatValidator*>(validator()))
        next = toText(text().toFloat() + float(direction) * (isLarge ? 1.0f : 0.1f));
    int pos = 0;
    // A step is refused, not shortened: in a range up to 1, 0.950 stays, as 1.050 lies outside.
    const bool fits = validator() && validator()->validate(next, pos) == QValidator::Acceptable;
    return fits ? next : QString();
}

/// What was typed and applied is taken back by whoever keeps the steps, not here.
bool ValueField::event(QEvent* event)
{
    if (event->type() == QEvent::ShortcutOverride && !isEdited()) {
        // Left unaccepted, the key can reach the window's undo shortcut; the line edit would claim
        // it.
        const auto* key = static_cast<QKeyEvent*>(event);
        if (key->matches(QKeySequence::Undo) || key->matches(QKeySequence::Redo)) return false;
    }
    return QLineEdit::event(event);
}

void ValueField::keyPressEvent(QKeyEvent* event)
{
    const int key = event->key();
    if (validator() && !isReadOnly() && (key == Qt::Key_Up || key == Qt::Key_Down)) {
        const bool isLarge = event->modifiers() & Qt::ShiftModifier;
        const QString next = stepped(key == Qt::Key_Up ? 1 : -1, isLarge);
        if (next.isEmpty()) return;
        setText(next);
        selectAll();
        return;
    }
    // Where people write 0,9 the comma would be dropped, and 9 stay.
    if (event->text() == "," && qobject_cast<const HVFloatValidator*>(validator())) {
        insert(".");
        return;
    }
    // Comes before the base class, which finishes editing on acceptable text.
    if ((key == Qt::Key_Return || key == Qt::Key_Enter) && !hasAcceptableInput()) revert();
    QLineEdit::keyPressEvent(event);
}

void ValueField::focusOutEvent(QFocusEvent* event)
{
    // A context menu or a switch to another window does not end editing, so unfinished text
    // survives it.
    const bool isLeft =
        event->reason() != Qt::ActiveWindowFocusReason && event->reason() != Qt::PopupFocusReason;
    if (isLeft && !hasAcceptableInput()) revert();
    QLineEdit::focusOutEvent(event);
}

#pragma once

class QKeyEvent;
class QWidget;

/// Whether the widget with the focus is a field or a list that uses the key itself. The window's
/// shortcuts, many of them plain keys, must leave it such a key.
bool isKeyOfField(const QKeyEvent& key, const QWidget* focus);

/// Whether the key, which the field with the focus has passed on, says that its text is finished.
bool endsInput(const QKeyEvent& key, const QWidget* focus);

/// Has a field take the value that is still being typed in it, as if the focus left it for a
/// moment. Typing goes on where it was.
void takeTypedValue(QWidget* focus);

/// The next field of the same page or bar that takes typed text, or the one before; `field` when
/// there is no other.
QWidget* neighbourField(QWidget* field, bool next);

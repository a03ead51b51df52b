#pragma once

class QString;

/// Shows a text in the active window's status bar until the next one; an empty text clears it.
void showStatusTip(const QString& text);

/// Clears the status bar if it still shows this text.
void hideStatusTip(const QString& text);

/// Says beside the pointer why a click did nothing: the status bar tells the position there.
void showPointerTip(const QString& text);

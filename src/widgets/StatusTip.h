#pragma once

class QString;

/// Shows a text in the active window's status bar until the next one; an empty text clears it.
void showStatusTip(const QString& text);

#pragma once

class QString;

/// Tells the user in a box of its own what can't be done and why; waits for the answer.
void showInformation(const QString& text);

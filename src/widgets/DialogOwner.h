#pragma once

class QWidget;

/// The window that a new dialog belongs to. None is active at the start, right after another dialog
/// or for a screen reader, and some desktops give a dialog without a window half of the screen, or
/// lay it below the others.
QWidget* dialogOwner();

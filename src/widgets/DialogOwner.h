#pragma once

class QWidget;

/// The window in which the user works: the modal dialog that is open, else the main window. A new
/// dialog belongs to it. Some desktops give one without a window half of the screen, or lay it
/// below the others.
QWidget* dialogOwner();

#pragma once

/// Leaves the keyboard with the window behind a modal one, however soon that closes. Qt for X11
/// overlooks that another window gets the keyboard while a modal one is open, and takes the modal
/// one for active as soon as it has asked for the keyboard. When that closes before it has it, no
/// shortcut would work until the user has been in another window.
void installKeyboardFocus();

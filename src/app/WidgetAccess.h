#pragma once

/// Gives screen readers what Qt's own widgets lack. Tool buttons are pressed as by a click: Qt only
/// toggles those that can be checked, which then look pressed, but their action does nothing.
/// Scroll areas survive a question for a child that has just gone, such as a scroll bar.
void installWidgetAccess();

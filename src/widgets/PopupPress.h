#pragma once

class QWidget;

/// A press beside a popup closes it, and on some systems that is all. With this it also does what
/// it was meant for, such as beginning a stroke. Buttons don't get it: the popup's own would open
/// it again.
void passPressesOn(QWidget* popup);

#pragma once

#include "widgets/DockWidgetTitleBar.h"

/// The title bar of the program's dock widgets: while they float it has one button, which docks
/// them again.
class TEDockWidgetTitleBar : public DockWidgetTitleBar
{
    Q_OBJECT

public:
    using DockWidgetTitleBar::DockWidgetTitleBar;

protected:
    void updateButtons() override;
};

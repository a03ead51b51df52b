#pragma once

#include <QDockWidget>

/// The main window's right panel; the style gives it no title bar.
class RightPanelDockWidget : public QDockWidget
{
    Q_OBJECT

public:
    using QDockWidget::QDockWidget;
};

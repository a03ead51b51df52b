#pragma once

#include <QToolBar>

/// A tool bar whose buttons the style paints as sunken fields.
class PressedButtonsToolBar : public QToolBar
{
    Q_OBJECT

public:
    using QToolBar::QToolBar;
};

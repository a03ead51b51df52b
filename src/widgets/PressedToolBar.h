#pragma once

#include <QToolBar>

/// A tool bar that the style paints as one sunken field.
class PressedToolBar : public QToolBar
{
    Q_OBJECT

public:
    using QToolBar::QToolBar;
};

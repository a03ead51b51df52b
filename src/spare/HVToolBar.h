#pragma once

#include <QToolBar>

/// A plain tool bar under a name of its own, for style rules.
class HVToolBar : public QToolBar
{
    Q_OBJECT

public:
    using QToolBar::QToolBar;
};

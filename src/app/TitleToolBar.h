#pragma once

#include <QToolBar>

/// A tool bar without a ground of its own.
class TitleToolBar : public QToolBar
{
    Q_OBJECT

public:
    using QToolBar::QToolBar;

protected:
    void paintEvent(QPaintEvent*) override {}
};

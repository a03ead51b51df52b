#pragma once

#include <QWidget>

/// A plain widget under a name of its own, for style rules.
class HVRollOut : public QWidget
{
    Q_OBJECT

public:
    using QWidget::QWidget;
};

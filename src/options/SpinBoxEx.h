#pragma once

#include <QSpinBox>

/// A spin box that can keep its changes to itself and then tell where it stands.
class SpinBoxEx : public QSpinBox
{
    Q_OBJECT

public:
    using QSpinBox::QSpinBox;

public slots:
    void blockOutSignals(bool block)
    {
        blockSignals(block);
        emit valueChanged(value());
    }
};

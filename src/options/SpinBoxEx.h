#pragma once

#include "widgets/LimitedSpinBox.h"

/// A spin box that can keep its changes to itself and then tell where it stands.
class SpinBoxEx : public LimitedSpinBox<QSpinBox>
{
    Q_OBJECT

public:
    using LimitedSpinBox::LimitedSpinBox;

public slots:
    void blockOutSignals(bool block)
    {
        blockSignals(block);
        emit valueChanged(value());
    }
};

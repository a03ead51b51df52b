#pragma once

#include "options/SpinBoxEx.h"

/// A spin box for zoom percentages: its arrows follow the ZoomSteps, one at a time.
class SpinBoxMutableStep : public SpinBoxEx
{
    Q_OBJECT

public:
    using SpinBoxEx::SpinBoxEx;

    void stepBy(int steps) override;
};

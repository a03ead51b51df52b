#pragma once

#include "options/SpinBoxEx.h"

/// A spin box for zoom percentages: 12, 16, 25, 33, 50, 66, 100, then by hundreds.
class SpinBoxMutableStep : public SpinBoxEx
{
    Q_OBJECT

public:
    using SpinBoxEx::SpinBoxEx;

    void stepBy(int steps) override;
};

#include "tools/view/SpinBoxMutableStep.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr int STEPS[] = {12, 16, 25, 33, 50, 66, 100};

int stepAbove(int value)
{
    return value < 100 ? *std::upper_bound(std::begin(STEPS), std::end(STEPS), value)
                       : value - value % 100 + 100;
}

int stepBelow(int value)
{
    if (value > 100) return value % 100 ? value - value % 100 : value - 100;
    // A value between two steps counts as the upper one.
    const int* step = std::lower_bound(std::begin(STEPS), std::end(STEPS), value);
    return step == std::begin(STEPS) ? *step : step[-1];
}

} // namespace

void SpinBoxMutableStep::stepBy(int steps)
{
    setValue(steps < 1 ? stepBelow(value()) : stepAbove(value()));
    emit valueChanged(value());
}

#include "tools/view/ZoomSteps.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr int LOW_STEPS[] = {12, 16, 25, 33, 50, 66, 100};

} // namespace

int ZoomSteps::above(int scale)
{
    return scale < 100 ? *std::upper_bound(std::begin(LOW_STEPS), std::end(LOW_STEPS), scale)
                       : scale - scale % 100 + 100;
}

int ZoomSteps::below(int scale)
{
    if (scale > 100) return scale % 100 ? scale - scale % 100 : scale - 100;
    const int* step = std::lower_bound(std::begin(LOW_STEPS), std::end(LOW_STEPS), scale);
    return step == std::begin(LOW_STEPS) ? *step : step[-1];
}

#include "tools/view/SpinBoxMutableStep.h"

#include "tools/view/ZoomSteps.h"

void SpinBoxMutableStep::stepBy(int steps)
{
    // A touchpad turns by less than a step at a time.
    if (steps == 0) return;
    setValue(steps < 0 ? ZoomSteps::below(value()) : ZoomSteps::above(value()));
    emit valueChanged(value());
}

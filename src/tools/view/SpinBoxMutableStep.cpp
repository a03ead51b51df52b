#include "tools/view/SpinBoxMutableStep.h"

#include "tools/view/ZoomSteps.h"

void SpinBoxMutableStep::stepBy(int steps)
{
    setValue(steps < 1 ? ZoomSteps::below(value()) : ZoomSteps::above(value()));
    emit valueChanged(value());
}

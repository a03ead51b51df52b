/*
 * Evaluates a field's text as a double and turns the result into an int.
 */
#include "graphui/HVIntValidator.h"

#include "graphui/RelativeNumber.h"

#include <algorithm>
#include <cmath>
#include <limits>

static constexpr int DECIMALS = 3;

HVIntValidator::HVIntValidator(int minimum, int maximum, QObject* parent)
    : HVFloatValidator(minimum, maximum, DECIMALS, parent)
{
}

int HVIntValidator::perform(int current, const QString& text) const
{
    using Limits = std::numeric_limits<int>;
    const RelativeNumber relative(text);
    // Rounded first, as the conversion cuts fractions off: 5 with ":*1.5" gives 7.5, hence 8.
    const double result = std::round(relative.appliedTo(current, relative.number().toDouble()));
    // Converting a double beyond the int range is undefined.
    return int(std::clamp(result, double(Limits::min()), double(Limits::max())));
}

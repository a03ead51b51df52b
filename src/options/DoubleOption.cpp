#include "options/DoubleOption.h"

DoubleOption::DoubleOption(double value, const QString& name, QObject* parent)
    : Option(name, parent)
    , TemplateOption(name, 0.1)
{
    setValue(value);
    updateSlider();
    connectSignals(this);
}

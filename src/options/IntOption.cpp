#include "options/IntOption.h"

IntOption::IntOption(int value, const QString& name, QObject* parent)
    : Option(name, parent)
    , TemplateOption(name, 1)
{
    setValue(value);
    updateSlider();
    connectSignals(this);
}

/*
 * Connects the signals first, then sets the starting value.
 */
#include "options/DoubleOption.h"

DoubleOption::DoubleOption(double value, const QString& name, QObject* parent)
    : Option(name, parent)
    , TemplateOption(name, 0.1)
{
    connectSignals(this);
    setValue(value);
}

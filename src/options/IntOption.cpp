/*
 * Connects the signals first, then sets the starting value.
 */
#include "options/IntOption.h"

IntOption::IntOption(int value, const QString& name, QObject* parent)
    : Option(name, parent)
    , TemplateOption(name, 1)
{
    connectSignals(this);
    setValue(value);
}

#include "options/DoubleOption.h"

#include <QDataStream>

DoubleOption::DoubleOption(double value, const QString& name, QObject* parent)
    : Option(name, parent)
    , TemplateOption(name, 0.1)
{
    setValue(value);
    updateSlider();
    connectSignals(this);
}

void DoubleOption::setEnabled(bool enabled)
{
    if (row()) row()->setEnabled(enabled);
}

void DoubleOption::serialize(QDataStream* stream) const
{
    if (row()) *stream << value();
}

void DoubleOption::deserialize(QDataStream* stream)
{
    if (!row()) return;
    double stored = 0;
    *stream >> stored;
    if (stream->status() == QDataStream::Ok) setValue(stored);
}

#include "options/IntOption.h"

#include <QDataStream>

IntOption::IntOption(int value, const QString& name, QObject* parent)
    : Option(name, parent)
    , TemplateOption(name, 1)
{
    setValue(value);
    updateSlider();
    connectSignals(this);
}

void IntOption::setEnabled(bool enabled)
{
    if (row()) row()->setEnabled(enabled);
}

void IntOption::serialize(QDataStream* stream) const
{
    if (row()) *stream << qint32(value());
}

void IntOption::deserialize(QDataStream* stream)
{
    if (!row()) return;
    qint32 stored = 0;
    *stream >> stored;
    if (stream->status() == QDataStream::Ok) setValue(stored);
}

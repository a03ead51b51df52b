#include "adjustments/ColorSpinBox.h"

#include <QSignalBlocker>

ColorSpinBox::ColorSpinBox(Filters::TYPE_CHANGE type, QWidget* parent)
    : LimitedSpinBox(parent)
    , m_type(type)
{
    setSettings();
}

void ColorSpinBox::setSettings()
{
    const bool adds = m_type == Filters::Add;
    setRange(adds ? -255 : 0, adds ? 255 : 20);
    setSingleStep(adds ? 1 : 0.01);
    setValue(adds ? m_addValue : m_multiplyValue);
}

void ColorSpinBox::setTypeFactor(int typeFactor)
{
    const QSignalBlocker blocker(this);
    (m_type == Filters::Add ? m_addValue : m_multiplyValue) = value();
    m_type = typeFactor ? Filters::Add : Filters::Multiply;
    setSettings();
}

void ColorSpinBox::setDefaultValues()
{
    m_addValue = 0;
    m_multiplyValue = 1;
    setSettings();
}

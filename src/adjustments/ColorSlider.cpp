#include "adjustments/ColorSlider.h"

#include "hv_utils/hvu_rounding.h"

#include <QSignalBlocker>

namespace {

/// Here a factor is 1. Each step below takes off a hundredth, each step above adds a fifth.
constexpr int NEUTRAL = 100;
constexpr double STEPS_ABOVE = 5;

} // namespace

ColorSlider::ColorSlider(Filters::TYPE_CHANGE type, QWidget* parent)
    : QSlider(Qt::Horizontal, parent)
    , m_type(type)
{
    connect(this, &QSlider::valueChanged, this, &ColorSlider::valueScaled);
    setSettings();
}

void ColorSlider::setSettings()
{
    const bool adds = m_type == Filters::Add;
    setRange(adds ? -255 : 0, adds ? 255 : 2 * NEUTRAL);
    setValue(adds ? m_addPosition : m_multiplyPosition);
}

void ColorSlider::setTypeFactor(int typeFactor)
{
    const QSignalBlocker blocker(this);
    (m_type == Filters::Add ? m_addPosition : m_multiplyPosition) = value();
    m_type = typeFactor ? Filters::Add : Filters::Multiply;
    setSettings();
}

void ColorSlider::setDefaultValues()
{
    m_addPosition = 0;
    m_multiplyPosition = NEUTRAL;
    setSettings();
}

void ColorSlider::valueScaled(int position)
{
    const int above = position - NEUTRAL;
    emit scaleValueChanged(m_type == Filters::Add ? position
                           : above > 0            ? above / STEPS_ABOVE + 1
                                                  : position / double(NEUTRAL));
}

void ColorSlider::setValueDouble(double value)
{
    const QSignalBlocker blocker(this);
    setValue(m_type == Filters::Add
                 ? int(value)
                 : HVUtils::roundHalfUp(value > 1 ? (value - 1) * STEPS_ABOVE + NEUTRAL
                                                  : value * NEUTRAL));
}

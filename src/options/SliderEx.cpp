#include "options/SliderEx.h"

#include <QSignalBlocker>

SliderEx::SliderEx(QWidget* parent)
    : QSlider(Qt::Horizontal, parent)
{
    connect(this, &QSlider::valueChanged, this, &SliderEx::setValuePrivate);
    updateRange();
}

void SliderEx::setLimits(int minimum, int middle, int maximum)
{
    m_minimum = minimum;
    m_middle = middle;
    m_maximum = maximum;
    updateRange();
}

/// The range reaches as far below the middle as above it, so the middle stays at the centre.
void SliderEx::updateRange()
{
    const QSignalBlocker blocker(this);
    if (m_upperHalf) {
        setRange(2 * m_middle - m_maximum, m_maximum);
    } else {
        setRange(m_minimum, 2 * m_middle - m_minimum);
    }
}

void SliderEx::setValuePrivate(int value)
{
    if (value != m_middle) m_upperHalf = value > m_middle;
    updateRange();
}

void SliderEx::setCustomValue(int value)
{
    const QSignalBlocker blocker(this);
    setValuePrivate(value);
    setValue(value);
}

void SliderEx::mousePressEvent(QMouseEvent* event)
{
    m_dragging = true;
    emit beginChange();
    emit blockOutSignals(true);
    QSlider::mousePressEvent(event);
}

void SliderEx::mouseReleaseEvent(QMouseEvent* event)
{
    QSlider::mouseReleaseEvent(event);
    finishDrag();
}

void SliderEx::hideEvent(QHideEvent* event)
{
    // A hidden slider gets no release.
    if (m_dragging) finishDrag();
    QSlider::hideEvent(event);
}

void SliderEx::finishDrag()
{
    m_dragging = false;
    emit blockOutSignals(false);
    emit endChange();
}

void SliderEx::wheelEvent(QWheelEvent* event)
{
    QSlider::wheelEvent(event);
    emit endChange();
}

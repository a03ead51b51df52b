#pragma once

#include "adjustments/TypeChange.h"

#include <QSlider>

/// The slider beside a ColorSpinBox. As an offset it goes from -255 to 255; as a factor its left
/// half goes from 0 to 1 and its right half on to about 20.
class ColorSlider : public QSlider
{
    Q_OBJECT

public:
    explicit ColorSlider(Filters::TYPE_CHANGE type, QWidget* parent = nullptr);

public slots:
    /// Moves the slider without a signal.
    void setValueDouble(double value);
    /// Offsets for anything but 0. Each kind keeps its own position, and nothing is announced.
    void setTypeFactor(int typeFactor);
    void setDefaultValues();

signals:
    void scaleValueChanged(double value);

private:
    void setSettings();
    void valueScaled(int position);

    Filters::TYPE_CHANGE m_type;
    int m_addPosition = 0;
    int m_multiplyPosition = 100;
};

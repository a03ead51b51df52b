#pragma once

#include "adjustments/TypeChange.h"
#include "widgets/LimitedSpinBox.h"

#include <QDoubleSpinBox>

/// The exact number of a colour adjustment: an offset from -255 to 255, or a factor up to 20.
class ColorSpinBox : public LimitedSpinBox<QDoubleSpinBox>
{
    Q_OBJECT

public:
    explicit ColorSpinBox(Filters::TYPE_CHANGE type, QWidget* parent = nullptr);

public slots:
    /// Offsets for anything but 0. Each kind keeps its own value, and nothing is announced.
    void setTypeFactor(int typeFactor);
    void setDefaultValues();

private:
    void setSettings();

    Filters::TYPE_CHANGE m_type;
    double m_addValue = 0;
    double m_multiplyValue = 1;
};

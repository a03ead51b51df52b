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

    /// Decimals only where the number has some.
    QString textFromValue(double value) const override
    {
        return locale().toString(value, 'f', QLocale::FloatingPointShortest);
    }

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

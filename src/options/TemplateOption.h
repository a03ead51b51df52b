#pragma once

#include "options/Model.h"
#include "options/SliderEx.h"
#include "options/ToolWidget.h"

#include <QAbstractSpinBox>
#include <QDataStream>
#include <QHBoxLayout>
#include <QPointer>

#include <type_traits>

/// A number edited by a slider and a spin box in one row: the common part of the number options.
/// The spin box holds the value; one slider position stands for one step. Once the row is gone,
/// reading gives 0 and setting does nothing.
template <class T, class SpinBox>
class TemplateOption : public ModelItem<T>
{
public:
    T value() const { return m_row ? m_spinBox->value() : T(); }
    T minimum() const { return m_row ? m_spinBox->minimum() : T(); }
    T maximum() const { return m_row ? m_spinBox->maximum() : T(); }
    T middle() const { return m_middle; }
    T singleStep() const { return m_row ? m_spinBox->singleStep() : T(); }

    void setValue(T value)
    {
        if (m_row) m_spinBox->setValue(value);
    }
    void setMinimum(T minimum)
    {
        if (m_row) m_spinBox->setMinimum(minimum);
        updateSlider();
    }
    void setMaximum(T maximum)
    {
        if (m_row) m_spinBox->setMaximum(maximum);
        updateSlider();
    }
    /// The value at the slider's centre.
    void setMiddle(T middle)
    {
        m_middle = middle;
        updateSlider();
    }
    void setSingleStep(T step)
    {
        if (m_row) m_spinBox->setSingleStep(step);
        updateSlider();
    }

    /// What stands behind the number, a unit for instance.
    void setSuffix(const QString& suffix)
    {
        if (m_row) m_spinBox->setSuffix(suffix);
    }
    /// Without its slider the option is only the spin box.
    void setSliderVisible(bool visible)
    {
        if (m_row) m_slider->setVisible(visible);
    }

    void updateItem(const T& value) override { setValue(value); }

protected:
    TemplateOption(const QString& name, T step)
        : m_row(new ToolWidget)
        , m_slider(new SliderEx(m_row))
        , m_spinBox(new SpinBox(m_row))
    {
        auto* layout = new QHBoxLayout(m_row);
        layout->setSpacing(6);
        layout->setContentsMargins(0, 0, 0, 0);
        layout->addWidget(m_slider);
        layout->addWidget(m_spinBox);
        m_slider->setAccessibleName(name + " slider");
        m_spinBox->setAccessibleName(name);
        m_slider->setMinimumWidth(SHORTEST_SLIDER);
        // Rows below each other get sliders of one length.
        m_spinBox->setMinimumWidth(SPIN_BOX_WIDTH);
        m_spinBox->setButtonSymbols(QAbstractSpinBox::NoButtons);
        m_spinBox->setAlignment(Qt::AlignRight);
        m_spinBox->setRange(0, 100);
        m_spinBox->setSingleStep(step);
        updateSlider();
    }
    ~TemplateOption() override
    {
        // The option that listens is half gone already.
        if (m_row) m_slider->blockSignals(true);
        delete m_row;
    }

    /// A value that is typed counts when it is complete, not with each digit.
    void waitForTyping() { m_spinBox->setKeyboardTracking(false); }
    ToolWidget* row() const { return m_row; }
    void setRowEnabled(bool enabled)
    {
        if (m_row) m_row->setEnabled(enabled);
    }
    void write(QDataStream* stream) const
    {
        if (m_row) *stream << value();
    }
    void read(QDataStream* stream)
    {
        if (!m_row) return;
        T stored = 0;
        *stream >> stored;
        if (stream->status() == QDataStream::Ok) setValue(stored);
    }
    void updateSlider()
    {
        if (!m_row) return;
        m_slider->setLimits(int(minimum() / step()), int(m_middle / step()),
                            int(maximum() / step()));
        m_slider->setCustomValue(position());
    }

    /// Joins slider and spin box, and both to the signals of the option that they belong to.
    template <class Owner>
    void connectSignals(Owner* owner)
    {
        QObject::connect(m_spinBox, qOverload<T>(&SpinBox::valueChanged), owner, [this, owner] {
            emit owner->beginChange();
            m_slider->setCustomValue(position());
            if (this->model()) this->model()->setValue(value(), this);
            if constexpr (std::is_same_v<T, int>) {
                emit owner->changed(position());
            } else {
                emit owner->changed(value());
            }
            emit owner->endChange();
        });
        QObject::connect(m_slider, &QSlider::valueChanged, m_spinBox,
                         [this](int position) { setValue(T(position * step())); });
        QObject::connect(m_slider, &SliderEx::beginChange, owner, &Owner::beginChange);
        QObject::connect(m_slider, &SliderEx::endChange, owner, &Owner::endChange);
        if constexpr (std::is_same_v<T, int>)
            QObject::connect(m_slider, &SliderEx::blockOutSignals, m_spinBox,
                             &SpinBox::blockOutSignals);
    }

private:
    static constexpr int SPIN_BOX_WIDTH = 44;
    static constexpr int SHORTEST_SLIDER = 50;

    double step() const { return m_spinBox->singleStep() > 0 ? m_spinBox->singleStep() : 1; }
    int position() const { return qRound(value() / step()); }

    QPointer<ToolWidget> m_row;
    SliderEx* m_slider;
    SpinBox* m_spinBox;
    T m_middle = 50;
};

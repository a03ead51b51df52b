#pragma once

#include "options/Option.h"
#include "options/TemplateOption.h"
#include "tools/view/SpinBoxMutableStep.h"

/// A zoom percentage: slider and spin box, and a button each to go 10 up or down.
class ScaleIntOption : public Option, public TemplateOption<int, SpinBoxMutableStep>
{
    Q_OBJECT

public:
    ScaleIntOption(int value, const QString& name, QObject* parent = nullptr);
    ~ScaleIntOption() override;

    QWidget* widget() const override { return m_outerRow; }
    void serialize(QDataStream* stream) const override { write(stream); }
    void deserialize(QDataStream* stream) override { read(stream); }

public slots:
    void increaseByStep() { setValue(value() + BUTTON_STEP); }
    void reduceByStep() { setValue(value() - BUTTON_STEP); }
    void setEnabled(bool enabled) override { setRowEnabled(enabled); }
    void setDisabled(bool disabled) override { setEnabled(!disabled); }

signals:
    void beginChange();
    void changed(int position);
    void endChange();

private:
    static constexpr int BUTTON_STEP = 10;

    void addButton(const QString& picture, const QString& text, void (ScaleIntOption::*slot)());

    QPointer<QWidget> m_outerRow;
};

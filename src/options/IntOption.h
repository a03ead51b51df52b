#pragma once

#include "options/Option.h"
#include "options/SpinBoxEx.h"
#include "options/TemplateOption.h"

/// A whole number from 0 to 100, or another range set afterwards; then set the value again.
class IntOption : public Option, public TemplateOption<int, SpinBoxEx>
{
    Q_OBJECT

public:
    IntOption(int value, const QString& name, QObject* parent = nullptr);

    QWidget* widget() const override { return row(); }
    void serialize(QDataStream* stream) const override { write(stream); }
    void deserialize(QDataStream* stream) override { read(stream); }

public slots:
    void setEnabled(bool enabled) override { setRowEnabled(enabled); }
    void setDisabled(bool disabled) override { setEnabled(!disabled); }

signals:
    void beginChange();
    /// The slider's position, which is the value only while the step is 1: read value().
    void changed(int position);
    void endChange();
};

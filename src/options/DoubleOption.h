/*
 * Joins the row built by TemplateOption to the Option interface by forwarding each override to it.
 * The signals are declared here because Qt's moc does not accept Q_OBJECT in a class template;
 * connectSignals() is handed this object for them.
 */
#pragma once

#include "options/Option.h"
#include "options/TemplateOption.h"
#include "widgets/LimitedSpinBox.h"

/// A fractional number from 0 to 100 in steps of 0.1, or another range set afterwards.
class DoubleOption : public Option, public TemplateOption<double, LimitedSpinBox<QDoubleSpinBox>>
{
    Q_OBJECT

public:
    DoubleOption(double value, const QString& name, QObject* parent = nullptr);

    QWidget* widget() const override { return row(); }
    void serialize(QDataStream* stream) const override { write(stream); }
    void deserialize(QDataStream* stream) override { read(stream); }

public slots:
    void setEnabled(bool enabled) override { setRowEnabled(enabled); }
    void setDisabled(bool disabled) override { setEnabled(!disabled); }

signals:
    void beginChange();
    void changed(double value);
    void endChange();
};

/*
 * Ties an on/off setting to a check box and to a bool that a model may share with other views.
 * Model values arrive through updateItem() and go to setValue(). Option::addSuboption() listens to
 * changed() to enable or disable other options.
 */
#pragma once

#include "options/Model.h"
#include "options/Option.h"

class QCheckBox;

/// A switch, shown as a check box.
class BoolOption : public Option, public ModelItem<bool>
{
    Q_OBJECT

public:
    BoolOption(bool checked, const QString& name, QObject* parent = nullptr);
    ~BoolOption() override;

    bool value() const;

    QWidget* widget() const override;
    void serialize(QDataStream* stream) const override;
    void deserialize(QDataStream* stream) override;
    void updateItem(const bool& value) override { setValue(value); }

public slots:
    void setValue(bool checked);
    void setEnabled(bool enabled) override;
    void setDisabled(bool disabled) override { setEnabled(!disabled); }

signals:
    void changed(bool checked);

private:
    void modelItemChanged(bool checked);

    // Turns null when the panel that shows the box deletes it first.
    QPointer<QCheckBox> m_checkBox;
};

#pragma once

#include "options/Option.h"

class QGroupBox;

/// Another option in a titled frame. Its stream is that of the other one.
class GroupBoxOption : public Option
{
    Q_OBJECT

public:
    GroupBoxOption(Option* option, const QString& title, QObject* parent = nullptr);
    ~GroupBoxOption() override;

    QWidget* widget() const override;
    void serialize(QDataStream* stream) const override;
    void deserialize(QDataStream* stream) override;

public slots:
    void setEnabled(bool enabled) override;
    void setDisabled(bool disabled) override { setEnabled(!disabled); }

private:
    QPointer<Option> m_option;
    QPointer<QGroupBox> m_groupBox;
};

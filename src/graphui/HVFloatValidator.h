#pragma once

#include <QDoubleValidator>

/// Accepts numbers of a range, also relative ones such as ":*2", in the form in which fields show
/// them: with a decimal point, whatever the system's language.
class HVFloatValidator : public QDoubleValidator
{
    Q_OBJECT

public:
    HVFloatValidator(double minimum, double maximum, int decimals, QObject* parent);

    State validate(QString& text, int& pos) const override;
    /// The value that the text makes of the present one.
    float perform(float current, const QString& text) const;
};

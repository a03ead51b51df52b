/*
 * Checks and evaluates the text of number fields, leaving it to RelativeNumber to separate the
 * number from its operator.
 */
#include "graphui/HVFloatValidator.h"

#include "graphui/RelativeNumber.h"

HVFloatValidator::HVFloatValidator(double minimum, double maximum, int decimals, QObject* parent)
    : QDoubleValidator(minimum, maximum, decimals, parent)
{
    QLocale plain = QLocale::c();
    // Otherwise 1,500 could pass as 1500.
    plain.setNumberOptions(QLocale::RejectGroupSeparator);
    setLocale(plain);
}

QValidator::State HVFloatValidator::validate(QString& text, int& pos) const
{
    // The base class gets the bare number as a copy, so the user's text keeps its operator.
    QString number = RelativeNumber(text).number();
    return QDoubleValidator::validate(number, pos);
}

float HVFloatValidator::perform(float current, const QString& text) const
{
    const RelativeNumber relative(text);
    return float(relative.appliedTo(current, relative.number().toFloat()));
}

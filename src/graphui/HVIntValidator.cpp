#include "graphui/HVIntValidator.h"

#include "graphui/RelativeNumber.h"

#include <algorithm>
#include <limits>

HVIntValidator::HVIntValidator(int minimum, int maximum, QObject* parent)
    : QIntValidator(minimum, maximum, parent)
{
    QLocale plain = QLocale::c();
    plain.setNumberOptions(QLocale::RejectGroupSeparator);
    setLocale(plain);
}

QValidator::State HVIntValidator::validate(QString& text, int& pos) const
{
    QString number = RelativeNumber(text).number();
    return QIntValidator::validate(number, pos);
}

int HVIntValidator::perform(int current, const QString& text) const
{
    using Limits = std::numeric_limits<int>;
    const RelativeNumber relative(text);
    const double result = relative.appliedTo(current, relative.number().toInt());
    return int(std::clamp(result, double(Limits::min()), double(Limits::max())));
}

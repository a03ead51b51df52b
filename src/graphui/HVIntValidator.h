#pragma once

#include "graphui/HVFloatValidator.h"

/// For fields of whole numbers: it accepts what fields with fractions do, so that ":*1.5" works
/// too, and rounds the result.
class HVIntValidator : public HVFloatValidator
{
    Q_OBJECT

public:
    HVIntValidator(int minimum, int maximum, QObject* parent);

    /// The value that the text makes of the present one.
    int perform(int current, const QString& text) const;
};

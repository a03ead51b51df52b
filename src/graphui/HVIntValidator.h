#pragma once

#include <QIntValidator>

/// Accepts whole numbers of a range, also relative ones such as ":+5", in the form in which fields
/// show them, whatever the system's language.
class HVIntValidator : public QIntValidator
{
    Q_OBJECT

public:
    HVIntValidator(int minimum, int maximum, QObject* parent);

    State validate(QString& text, int& pos) const override;
    /// The value that the text makes of the present one.
    int perform(int current, const QString& text) const;
};

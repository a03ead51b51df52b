#pragma once

#include <QString>

/// A number as people type it into a field. After ":*", ":+" or ":-" it changes the present value
/// instead of replacing it.
class RelativeNumber
{
public:
    explicit RelativeNumber(const QString& text)
        : m_number(text)
    {
        if (!m_number.startsWith(u':')) return;
        m_number.remove(0, 1);
        if (m_number.isEmpty() || !QStringLiteral("*+-").contains(m_number[0])) return;
        m_operation = m_number[0];
        m_number.remove(0, 1);
    }

    const QString& number() const { return m_number; }
    double appliedTo(double current, double number) const
    {
        if (m_operation == u'*') return current * number;
        if (m_operation == u'+') return current + number;
        if (m_operation == u'-') return current - number;
        return number;
    }

private:
    QString m_number;
    QChar m_operation;
};

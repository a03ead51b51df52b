#pragma once

#include "options/ComboBoxOption.h"

/// A choice from a few whole numbers, shown as a combo box. Its model holds the number itself; one
/// that is not in the list shows as "Custom".
class DiscretValueComboBoxOption : public ComboBoxOption
{
    Q_OBJECT

public:
    static inline const QString CUSTOM_VALUE = "Custom";

    DiscretValueComboBoxOption(const QString& name, QObject* parent, const QList<int>& values);

    /// Adds an entry for each value, behind those that there are.
    void setDiscretValues(const QList<int>& values);
    bool isDiscretValuesInit() const { return !m_values.isEmpty(); }

    void updateItem(const int& value) override;

protected:
    void announceIndex(int index) override;

private:
    QList<int> m_values;
};

/*
 * Lets a combo box stand for a number instead of an index. Numbers become entry texts, and
 * announceIndex() turns the chosen text back into a number for the model.
 */
#include "options/DiscretValueComboBoxOption.h"

#include <QComboBox>

DiscretValueComboBoxOption::DiscretValueComboBoxOption(const QString& name, QObject* parent,
                                                       const QList<int>& values)
    : ComboBoxOption(name, parent)
    , m_values(values)
{
    addValue(CUSTOM_VALUE);
}

void DiscretValueComboBoxOption::setDiscretValues(const QList<int>& values)
{
    m_values = values;
    for (int value : values) addValue(QString::number(value));
}

void DiscretValueComboBoxOption::updateItem(const int& value)
{
    setCurrentValue(m_values.contains(value) ? QString::number(value) : CUSTOM_VALUE);
}

void DiscretValueComboBoxOption::announceIndex(int index)
{
    const QString text = comboBox()->itemText(index);
    // The index is -1 while the list is cleared. "Custom" is not a number: toInt() would give 0
    // and overwrite the model's value.
    if (index < 0 || text == CUSTOM_VALUE) return;
    if (model()) model()->setValue(text.toInt(), this);
    emit valueChanged(text);
}

/*
 * Shows a boolean option as a check box and keeps the model in step: each change is emitted as
 * changed(), which leads to modelItemChanged() and from there to the model.
 */
#include "options/BoolOption.h"

#include <QCheckBox>
#include <QDataStream>

BoolOption::BoolOption(bool checked, const QString& name, QObject* parent)
    : Option(name, parent)
    , m_checkBox(new QCheckBox)
{
    m_checkBox->setAccessibleName(name);
    m_checkBox->setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Maximum);
    m_checkBox->setChecked(checked);
    // clicked() comes from the user and not from setChecked(), so the setters below emit changed()
    // themselves.
    connect(m_checkBox, &QCheckBox::clicked, this, &BoolOption::changed);
    connect(this, &BoolOption::changed, this, &BoolOption::modelItemChanged);
}

BoolOption::~BoolOption()
{
    if (m_checkBox) m_checkBox->deleteLater();
}

QWidget* BoolOption::widget() const
{
    return m_checkBox;
}

bool BoolOption::value() const
{
    return m_checkBox && m_checkBox->isChecked();
}

void BoolOption::setValue(bool checked)
{
    // An equal value ends here, which stops the loop of changed(), modelItemChanged() and
    // setValue().
    if (!m_checkBox || m_checkBox->isChecked() == checked) return;
    m_checkBox->setChecked(checked);
    emit changed(checked);
}

void BoolOption::modelItemChanged(bool checked)
{
    setValue(checked);
    if (model()) model()->setValue(value(), this);
}

void BoolOption::setEnabled(bool enabled)
{
    if (m_checkBox) m_checkBox->setEnabled(enabled);
}

void BoolOption::serialize(QDataStream* stream) const
{
    if (m_checkBox) *stream << m_checkBox->isChecked();
}

void BoolOption::deserialize(QDataStream* stream)
{
    if (!m_checkBox) return;
    bool checked = false;
    *stream >> checked;
    // A failed read leaves the box as it was.
    if (stream->status() != QDataStream::Ok) return;
    m_checkBox->setChecked(checked);
    emit changed(checked);
}

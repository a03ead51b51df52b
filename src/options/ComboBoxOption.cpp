/*
 * Keeps a combo box, its listeners and a shared index in step. A change of the selection, by the
 * user or by code, runs through announceIndex() to the listeners and the model; a change in the
 * model comes back through updateItem(). The stream holds the whole list as well as the selection,
 * so reading it replaces the entries.
 */
#include "options/ComboBoxOption.h"

#include <QComboBox>
#include <QDataStream>

ComboBoxOption::ComboBoxOption(const QString& name, QObject* parent)
    : Option(name, parent)
    , m_comboBox(new QComboBox)
{
    m_comboBox->setAccessibleName(name);
    // Qt emits activated() for a choice by the user, even of the entry already selected, but not
    // for setCurrentIndex().
    connect(m_comboBox, &QComboBox::activated, this, [this](int index) {
        emit valueChangedByUser(index);
        emit valueChangedByUser(m_comboBox->itemText(index));
    });
    // The call is virtual, so a subclass decides what is announced.
    connect(m_comboBox, &QComboBox::currentIndexChanged, this,
            [this](int index) { announceIndex(index); });
}

ComboBoxOption::~ComboBoxOption()
{
    if (!m_comboBox) return;
    // The box lives on until the event loop deletes it, so its signals are cut off here. Deleting
    // it later also lets an option die inside a signal of its own box.
    m_comboBox->disconnect(this);
    m_comboBox->deleteLater();
}

void ComboBoxOption::announceIndex(int index)
{
    // Listeners to the index run before the model has the new value, listeners to the text after
    // it.
    emit valueChanged(index);
    if (model()) model()->setValue(index, this);
    emit valueChanged(m_comboBox->itemText(index));
}

QWidget* ComboBoxOption::widget() const
{
    return m_comboBox;
}

int ComboBoxOption::addValue(const QString& text, const QVariant& data, bool makeCurrent)
{
    if (!m_comboBox) return -1;
    m_comboBox->addItem(text, data);
    const int last = m_comboBox->count() - 1;
    if (makeCurrent) m_comboBox->setCurrentIndex(last);
    return last;
}

QVariant ComboBoxOption::itemData(int index) const
{
    return m_comboBox ? m_comboBox->itemData(index) : QVariant();
}

QVariant ComboBoxOption::currentItemData() const
{
    return m_comboBox ? m_comboBox->currentData() : QVariant();
}

void ComboBoxOption::setCurrentValue(const QString& text)
{
    const int index =
        m_comboBox ? m_comboBox->findText(text, Qt::MatchExactly | Qt::MatchCaseSensitive) : -1;
    if (index >= 0) m_comboBox->setCurrentIndex(index);
}

ComboBoxOption* ComboBoxOption::duplicate() const
{
    auto* copy = new ComboBoxOption(name());
    if (!m_comboBox) return copy;
    for (int i = 0; i < m_comboBox->count(); ++i)
        copy->addValue(m_comboBox->itemText(i), m_comboBox->itemData(i));
    // Adding the first entry has selected it, so the selection is copied last, even when it is -1.
    copy->m_comboBox->setCurrentIndex(m_comboBox->currentIndex());
    copy->setEnabled(m_comboBox->isEnabled());
    return copy;
}

void ComboBoxOption::updateItem(const int& index)
{
    // Ends the echo between views: if A picks 2, the model updates B, whose announceIndex() sets 2
    // again and so calls A, which already shows 2 and stops here.
    if (!m_comboBox || index == m_comboBox->currentIndex()) return;
    m_comboBox->setCurrentIndex(index);
    emit valueChangedByUser(index);
}

void ComboBoxOption::setEnabled(bool enabled)
{
    if (m_comboBox) m_comboBox->setEnabled(enabled);
}

void ComboBoxOption::serialize(QDataStream* stream) const
{
    if (!m_comboBox) return;
    *stream << qint32(m_comboBox->count());
    for (int i = 0; i < m_comboBox->count(); ++i)
        *stream << m_comboBox->itemText(i) << m_comboBox->itemData(i);
    *stream << qint32(m_comboBox->currentIndex());
}

void ComboBoxOption::deserialize(QDataStream* stream)
{
    if (!m_comboBox) return;
    qint32 count = 0;
    *stream >> count;
    // Collected apart from the box, so that nothing is changed before the whole record has been
    // read.
    QList<QPair<QString, QVariant>> entries;
    // The status check ends the loop where the data ends, however large a damaged count is.
    for (qint32 i = 0; i < count && stream->status() == QDataStream::Ok; ++i) {
        QPair<QString, QVariant> entry;
        *stream >> entry.first >> entry.second;
        entries.append(entry);
    }
    qint32 index = -1;
    *stream >> index;
    // A damaged stream leaves the list as it is.
    if (stream->status() != QDataStream::Ok) return;
    m_comboBox->clear();
    for (const auto& [text, data] : std::as_const(entries)) addValue(text, data);
    m_comboBox->setCurrentIndex(index);
}

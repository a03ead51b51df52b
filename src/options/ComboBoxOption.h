#pragma once

#include "options/Model.h"
#include "options/Option.h"

#include <QComboBox>
#include <QVariant>

/// A choice from a list of texts with data, shown as a combo box. Its model holds the index; while
/// the list is read from a stream, that passes through -1 and 0.
class ComboBoxOption : public Option, public ModelItem<int>
{
    Q_OBJECT

public:
    explicit ComboBoxOption(const QString& name, QObject* parent = nullptr);
    ~ComboBoxOption() override;

    QComboBox* comboBox() const { return m_comboBox; }
    /// The new entry's index, -1 when the combo box is gone.
    int addValue(const QString& text, const QVariant& data = QVariant(), bool makeCurrent = false);
    QVariant itemData(int index) const;
    QVariant currentItemData() const;
    /// Selects the first entry with exactly this text, if there is one.
    void setCurrentValue(const QString& text);
    /// A new option with the same entries that the caller owns.
    ComboBoxOption* duplicate() const;

    QWidget* widget() const override;
    void serialize(QDataStream* stream) const override;
    void deserialize(QDataStream* stream) override;
    void updateItem(const int& index) override;

public slots:
    void setEnabled(bool enabled) override;
    void setDisabled(bool disabled) override { setEnabled(!disabled); }

signals:
    void valueChanged(int index);
    void valueChanged(QString text);
    /// Also when the model has changed the choice.
    void valueChangedByUser(int index);
    void valueChangedByUser(QString text);

protected:
    /// Tells listeners and the model what is selected now.
    virtual void announceIndex(int index);

private:
    QPointer<QComboBox> m_comboBox;
};

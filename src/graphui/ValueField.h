#pragma once

#include <QLineEdit>

/// A line edit over a value that is held elsewhere. It keeps what is typed until editing finishes,
/// also when the value is shown again meanwhile; text that its validator refuses gives way to the
/// value. In fields with an HVIntValidator or HVFloatValidator the arrow keys step the number.
class ValueField : public QLineEdit
{
    Q_OBJECT

public:
    explicit ValueField(QWidget* parent = nullptr)
        : QLineEdit(parent)
    {
    }

    /// A float as fields show it.
    static QString toText(float value);
    static QString toText(int value) { return QString::number(value); }

    /// Replaces what is typed only if the value has changed.
    void showValue(const QString& value);
    /// Drops what is typed.
    void revert();
    /// Whether the text is another one than that of the value.
    bool isEdited() const { return text() != m_value; }

protected:
    bool event(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

private:
    QString stepped(int direction, bool isLarge) const;

    QString m_value;
};

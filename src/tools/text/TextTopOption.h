#pragma once

#include <QFont>
#include <QWidget>

class HVColorField;
class QFontComboBox;
class QHBoxLayout;
class QPushButton;
class QSpinBox;

/// The text tool's row in the settings bar: a new text layer, font, size, alignment and colour. The
/// buttons of what is chosen look pressed.
class TextTopOption : public QWidget
{
    Q_OBJECT

public:
    explicit TextTopOption(QWidget* parent = nullptr);

public slots:
    /// Shows these values and tells nobody.
    void setFont(const QFont& font, Qt::Alignment alignment, const QColor& color);

signals:
    void fontChanged(const QFont& font, Qt::Alignment alignment, const QColor& color);
    void addText();

private slots:
    void alignLeft() { align(Qt::AlignLeft); }
    void alignCenter() { align(Qt::AlignCenter); }
    void alignRight() { align(Qt::AlignRight); }
    void fontNameChanged(const QString& name);
    void fontSizeChanged(int size);
    void boldChange();
    void italicChange();
    void underlineChange();

private:
    QPushButton* addButton(const QString& objectName, const QString& name, const char* icon,
                           void (TextTopOption::*slot)());
    void addSeparator(const QString& objectName);
    void align(Qt::Alignment alignment);
    void showChoices();
    void takeTypedSize();
    void announce();

    QHBoxLayout* m_layout;
    QFontComboBox* m_family;
    QPushButton* m_bold;
    QPushButton* m_italic;
    QPushButton* m_underline;
    QSpinBox* m_size;
    QPushButton* m_left;
    QPushButton* m_center;
    QPushButton* m_right;
    HVColorField* m_color;
    QFont m_font;
    Qt::Alignment m_alignment;
};

#pragma once

#include "options/ComboBoxOption.h"

#include <QColor>
#include <QFont>

class HVColorField;

/// Font, alignment and colour of a text.
class TextOption : public Option
{
    Q_OBJECT

public:
    TextOption(const QFont& font, const QString& name, QObject* parent = nullptr);

    QFont font() const { return m_font; }
    void setFont(const QFont& font) { m_font = font; }
    Qt::Alignment alignment() const { return m_alignment; }
    void setAlignment(Qt::Alignment alignment);
    QColor color() const;
    void setColor(const QColor& color);

    /// Only the font is stored.
    void serialize(QDataStream* stream) const override;
    void deserialize(QDataStream* stream) override;

signals:
    void changed(const QFont& font, Qt::Alignment alignment, const QColor& color);

private:
    void onOpenDialog();
    void onChangeAlignment();

    QFont m_font;
    Qt::Alignment m_alignment;
    ComboBoxOption* m_alignmentOption;
    QPointer<HVColorField> m_colorField;
};

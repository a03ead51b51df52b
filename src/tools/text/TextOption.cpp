#include "tools/text/TextOption.h"

#include "widgets/DialogOwner.h"
#include "widgets/HVColorField.h"

#include <QComboBox>
#include <QDataStream>
#include <QFontDialog>
#include <QFontInfo>
#include <QPushButton>

namespace {

/// What a text layer keeps of a font.
QFont reduced(const QFont& font)
{
    QFont result(font.family(), font.pointSize());
    result.setWeight(font.weight() > QFont::Normal ? QFont::Bold : QFont::Normal);
    result.setStyle(font.style() != QFont::StyleNormal ? QFont::StyleItalic : QFont::StyleNormal);
    result.setUnderline(font.underline());
    return result;
}

} // namespace

TextOption::TextOption(const QFont& font, const QString& name, QObject* parent)
    : Option(name, parent)
    , m_font(font)
    , m_alignmentOption(new ComboBoxOption("Alignment", this))
    , m_colorField(new HVColorField)
{
    auto* button = new QPushButton("Select Font");
    m_colorField->setAccessibleName(tr("Text color"));
    connect(button, &QPushButton::clicked, this, &TextOption::onOpenDialog);
    connect(m_alignmentOption, qOverload<int>(&ComboBoxOption::valueChanged), this,
            &TextOption::onChangeAlignment);
    connect(m_colorField, &HVColorField::colorChanged, this,
            [this] { emit changed(m_font, m_alignment, color()); });

    m_alignmentOption->addValue(tr("Align Left"), int(Qt::AlignLeft));
    m_alignmentOption->addValue(tr("Align Center"), int(Qt::AlignCenter));
    m_alignmentOption->addValue(tr("Align Right"), int(Qt::AlignRight));
    addWidget(button);
    addWidget(m_alignmentOption->comboBox());
    addWidget(m_colorField);
}

QColor TextOption::color() const
{
    return m_colorField ? m_colorField->color() : QColor(Qt::black);
}

void TextOption::setColor(const QColor& color)
{
    if (m_colorField) m_colorField->setColor(color);
}

void TextOption::setAlignment(Qt::Alignment alignment)
{
    m_alignment = alignment;
    QComboBox* list = m_alignmentOption->comboBox();
    if (!list) return;
    const QSignalBlocker blocker(list);
    list->setCurrentIndex(list->findData(int(alignment)));
}

void TextOption::onOpenDialog()
{
    // The dialog lists the fonts that there are, and this one may stand for another.
    QFont shown = m_font;
    shown.setFamily(QFontInfo(m_font).family());
    bool isChosen = false;
    const QFont chosen = QFontDialog::getFont(&isChosen, shown, dialogOwner());
    if (!isChosen) return;
    m_font = reduced(chosen);
    emit changed(m_font, m_alignment, color());
}

void TextOption::onChangeAlignment()
{
    m_alignment = Qt::Alignment(m_alignmentOption->currentItemData().toInt());
    emit changed(m_font, m_alignment, color());
}

void TextOption::serialize(QDataStream* stream) const
{
    *stream << m_font;
}

void TextOption::deserialize(QDataStream* stream)
{
    QFont font;
    *stream >> font;
    if (stream->status() == QDataStream::Ok) m_font = font;
}

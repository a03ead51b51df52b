#include "tools/text/TextTopOption.h"

#include "hv_utils/hvu_characters.h"
#include "style/HVStyleValues.h"
#include "widgets/HVColorField.h"
#include "widgets/LimitedSpinBox.h"

#include <QAbstractItemView>
#include <QFontComboBox>
#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>

namespace {

constexpr QSize BUTTON_SIZE(28, 28);

/// All families, each in its own letters.
class FamilyList : public QFontComboBox
{
public:
    FamilyList()
    {
        // While a name is typed it would name other fonts.
        setEditable(false);
        QStringList names;
        for (const QString& family : QFontDatabase::families()) {
            names.append(HVUtils::withoutMaker(family));
            // In symbols nobody could read it.
            if (QFontDatabase::writingSystems(family).contains(QFontDatabase::Symbol))
                setDisplayFont(names.last(), font());
        }
        names.removeDuplicates();
        clear();
        addItems(names);
    }

    void showPopup() override
    {
        constexpr int LONG_NAMES = 300;
        view()->window()->setFixedWidth(LONG_NAMES);
        QFontComboBox::showPopup();
    }
};

} // namespace

TextTopOption::TextTopOption(QWidget* parent)
    : QWidget(parent)
    , m_layout(new QHBoxLayout(this))
{
    setObjectName("TextTopOption");
    setWindowTitle(tr("Select Font"));
    m_layout->setSpacing(1);
    m_layout->setContentsMargins(3, 0, 3, 0);

    addSeparator("frame_2");
    addButton("btnAddText", tr("New Text Layer"), "new_text_layer", &TextTopOption::addText);
    addSeparator("frame");
    m_family = new FamilyList;
    m_family->setObjectName("fontComboBox");
    m_family->setAccessibleName(tr("Font"));
    m_family->setToolTip(tr("Font"));
    m_family->setMaximumWidth(120);
    m_layout->addWidget(m_family);
    addSeparator("frame_3");
    m_bold = addButton("btnBold", tr("Bold"), "text_bold", &TextTopOption::boldChange);
    m_italic = addButton("btnItalic", tr("Italic"), "text_italic", &TextTopOption::italicChange);
    m_underline = addButton("btnUnderline", tr("Underline"), "text_underline",
                            &TextTopOption::underlineChange);
    addSeparator("frame_7");

    auto* sizeMark = new QLabel;
    sizeMark->setObjectName("lblSize");
    sizeMark->setFixedSize(BUTTON_SIZE);
    sizeMark->setPixmap(HVStyleValues::pixmap("text_size"));
    m_layout->addWidget(sizeMark);
    m_size = new LimitedSpinBox<QSpinBox>;
    m_size->setObjectName("sbSize");
    m_size->setAccessibleName(tr("Font Size"));
    m_size->setToolTip(tr("Font Size"));
    m_size->setRange(1, 1000);
    // Each change is drawn and can be undone.
    m_size->setKeyboardTracking(false);
    m_layout->addWidget(m_size);
    addSeparator("frame_4");

    m_left =
        addButton("btnAlignLeft", tr("Align Left"), "text_align_left", &TextTopOption::alignLeft);
    m_center = addButton("btnAlignCenter", tr("Align Center"), "text_align_center",
                         &TextTopOption::alignCenter);
    m_right = addButton("btnAlignRight", tr("Align Right"), "text_align_right",
                        &TextTopOption::alignRight);
    addSeparator("frame_6");
    m_color = new HVColorField;
    m_color->setObjectName("wColor");
    m_color->setAccessibleName(tr("Text Color"));
    m_color->setToolTip(tr("Text Color"));
    m_layout->addWidget(m_color);
    m_layout->addStretch();

    connect(m_family, &QComboBox::currentTextChanged, this, &TextTopOption::fontNameChanged);
    connect(m_size, &QSpinBox::valueChanged, this, &TextTopOption::fontSizeChanged);
    connect(m_color, &HVColorField::colorChanged, this, &TextTopOption::announce);
}

QPushButton* TextTopOption::addButton(const QString& objectName, const QString& name,
                                      const char* icon, void (TextTopOption::*slot)())
{
    auto* button = new QPushButton;
    button->setObjectName(objectName);
    button->setAccessibleName(name);
    button->setToolTip(name);
    button->setFixedSize(BUTTON_SIZE);
    button->setIcon(HVStyleValues::pixmap(icon));
    button->setIconSize(BUTTON_SIZE);
    button->setAutoDefault(false);
    // The keys stay with the text.
    button->setFocusPolicy(Qt::NoFocus);
    connect(button, &QPushButton::clicked, this, slot);
    m_layout->addWidget(button);
    return button;
}

void TextTopOption::addSeparator(const QString& objectName)
{
    auto* line = new QFrame;
    line->setObjectName(objectName);
    line->setFrameShape(QFrame::VLine);
    line->setFrameShadow(QFrame::Sunken);
    line->setMaximumWidth(3);
    m_layout->addWidget(line);
}

void TextTopOption::setFont(const QFont& font, Qt::Alignment alignment, const QColor& color)
{
    m_font = font;
    m_alignment = alignment;
    const QSignalBlocker familyBlocker(m_family);
    const QSignalBlocker sizeBlocker(m_size);
    const QSignalBlocker colorBlocker(m_color);
    // Another font may stand for one that is missing here.
    m_family->setCurrentIndex(m_family->findText(HVUtils::withoutMaker(QFontInfo(font).family())));
    m_size->setValue(font.pointSize());
    m_color->setColor(color);
    showChoices();
}

void TextTopOption::showChoices()
{
    m_left->setDefault(m_alignment == Qt::AlignLeft);
    m_center->setDefault(m_alignment == Qt::AlignCenter);
    m_right->setDefault(m_alignment == Qt::AlignRight);
    m_bold->setDefault(m_font.weight() > QFont::Normal);
    m_italic->setDefault(m_font.style() != QFont::StyleNormal);
    m_underline->setDefault(m_font.underline());
}

void TextTopOption::announce()
{
    takeTypedSize();
    showChoices();
    emit fontChanged(m_font, m_alignment, m_color->color());
}

/// A size that was typed counts without Return, too.
void TextTopOption::takeTypedSize()
{
    const QSignalBlocker blocker(m_size);
    const int shown = m_size->value();
    m_size->interpretText();
    if (m_size->value() != shown) m_font.setPointSize(m_size->value());
}

void TextTopOption::align(Qt::Alignment alignment)
{
    m_alignment = alignment;
    announce();
}

void TextTopOption::fontNameChanged(const QString& name)
{
    m_font.setFamily(name);
    announce();
}

void TextTopOption::fontSizeChanged(int size)
{
    m_font.setPointSize(size);
    announce();
}

void TextTopOption::boldChange()
{
    m_font.setWeight(m_font.weight() > QFont::Normal ? QFont::Normal : QFont::Bold);
    announce();
}

void TextTopOption::italicChange()
{
    m_font.setStyle(m_font.style() == QFont::StyleNormal ? QFont::StyleItalic : QFont::StyleNormal);
    announce();
}

void TextTopOption::underlineChange()
{
    m_font.setUnderline(!m_font.underline());
    announce();
}

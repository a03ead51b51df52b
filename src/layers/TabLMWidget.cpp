#include "layers/TabLMWidget.h"

#include <QBoxLayout>
#include <QButtonGroup>
#include <QGroupBox>
#include <QRadioButton>

TabLMWidget::TabLMWidget(QWidget* parent)
    : QWidget(parent)
    , m_choices(new QButtonGroup(this))
{
    // The preferences are stored under this title.
    setWindowTitle("Image");
    auto* box = new QGroupBox(tr("New Image Contents"));
    auto* column = new QVBoxLayout(box);
    for (const char* text : {"Transparent", "White", "Black"}) {
        auto* choice = new QRadioButton(tr(text));
        m_choices->addButton(choice, int(m_choices->buttons().size()));
        column->addWidget(choice);
    }
    column->addStretch();
    m_choices->button(0)->setChecked(true);
    connect(m_choices, &QButtonGroup::idClicked, this, &TabLMWidget::backgroundChanged);
    (new QVBoxLayout(this))->addWidget(box);
}

int TabLMWidget::background() const
{
    return m_choices->checkedId();
}

void TabLMWidget::setBackground(int background)
{
    QAbstractButton* choice = m_choices->button(background);
    (choice ? choice : m_choices->button(0))->setChecked(true);
    emit backgroundChanged(this->background());
}

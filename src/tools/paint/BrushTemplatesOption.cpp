#include "tools/paint/BrushTemplatesOption.h"

#include "tools/paint/BrushTemplatesWidget.h"
#include "tools/paint/ButtonContainer.h"

BrushTemplatesOption::BrushTemplatesOption(const QString& name, QObject* parent)
    : Option(name, parent)
    , m_button(new ButtonContainer(nullptr))
{
    m_button->setText(tr("Presets"));
    const BrushTemplatesWidget* list = m_button->innerWidget();
    connect(list, &BrushTemplatesWidget::selectedTemplate, this,
            &BrushTemplatesOption::selectedTemplate);
    connect(list, &BrushTemplatesWidget::saveCurrentBrush, this,
            &BrushTemplatesOption::saveCurrentBrush);
}

BrushTemplatesOption::~BrushTemplatesOption()
{
    delete m_button;
}

QWidget* BrushTemplatesOption::widget() const
{
    return m_button;
}

#include "tools/shapes/ArrowToolSettings.h"

#include "options/ComboBoxOption.h"

#include <QComboBox>
#include <QGridLayout>
#include <QPushButton>

ArrowToolSettings::ArrowToolSettings(QWidget* parent)
    : ToolWidget(parent)
    , m_tools(new ComboBoxOption(tr("Tools"), this))
{
    setObjectName("ArrowToolSettings");
    setWindowTitle(tr("ArrowToolSettings"));
    auto* outer = new QGridLayout(this);
    auto* layout = new QVBoxLayout;
    outer->addLayout(layout, 0, 0);
    outer->setRowStretch(1, 1);

    m_tools->addValue(tr("No Tool"), QString(), true);
    layout->addWidget(m_tools->widget());
    auto* apply = new QPushButton(tr("Apply"));
    connect(apply, &QPushButton::clicked, this, &ArrowToolSettings::onApply);
    layout->addWidget(apply);
}

void ArrowToolSettings::addTool(const QString& name, const QString& uuid)
{
    m_tools->addValue(name, uuid);
}

void ArrowToolSettings::onApply()
{
    toolChanged(m_tools->comboBox()->currentIndex());
}

void ArrowToolSettings::toolChanged(int index)
{
    const QString uuid = m_tools->itemData(index).toString();
    if (!uuid.isEmpty()) emit applyPath(uuid);
}

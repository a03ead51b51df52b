#include "tools/shapes/ArrowToolTopSettings.h"

#include "options/ComboBoxOption.h"

#include <QComboBox>
#include <QHBoxLayout>
#include <QPushButton>

ArrowToolTopSettings::ArrowToolTopSettings(QWidget* parent)
    : QWidget(parent)
    , m_tools(new ComboBoxOption(tr("Tools"), this))
{
    setObjectName("ArrowToolTopSettings");
    setWindowTitle(tr("Form"));
    setMinimumSize(270, 33);
    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins(3, 3, 3, 3);
    layout->setSpacing(3);

    m_tools->addValue(tr("No Tool"), QString(), true);
    layout->addWidget(m_tools->widget());
    auto* apply = new QPushButton(tr("Apply"));
    connect(apply, &QPushButton::clicked, this, &ArrowToolTopSettings::onApplyClicked);
    layout->addWidget(apply);
    layout->addStretch();
}

void ArrowToolTopSettings::addTool(const QString& name, const QString& uuid)
{
    m_tools->addValue(name, uuid);
}

void ArrowToolTopSettings::onApplyClicked()
{
    toolChanged(m_tools->comboBox()->currentIndex());
}

void ArrowToolTopSettings::toolChanged(int index)
{
    const QString uuid = m_tools->itemData(index).toString();
    if (!uuid.isEmpty()) emit applyPath(uuid);
}

/*
 * Wraps an option's widget in a titled frame and hands streaming and enabling on to that option.
 * Having no suboptions, the wrapper is its own leaf, so a group that adds it shows the frame too.
 */
#include "options/GroupBoxOption.h"

#include <QGroupBox>
#include <QVBoxLayout>

GroupBoxOption::GroupBoxOption(Option* option, const QString& title, QObject* parent)
    : Option(parent)
    , m_option(option)
    , m_groupBox(new QGroupBox(title))
{
    auto* layout = new QVBoxLayout(m_groupBox);
    // A group must already hold something here, or it has no panel to show.
    layout->addWidget(option->widget());
    option->setLayoutMargins({});
}

GroupBoxOption::~GroupBoxOption()
{
    // Takes the inner option's widget along, as its child.
    delete m_groupBox;
}

QWidget* GroupBoxOption::widget() const
{
    return m_groupBox;
}

void GroupBoxOption::serialize(QDataStream* stream) const
{
    if (m_option) m_option->serialize(stream);
}

void GroupBoxOption::deserialize(QDataStream* stream)
{
    if (m_option) m_option->deserialize(stream);
}

void GroupBoxOption::setEnabled(bool enabled)
{
    if (m_groupBox) m_groupBox->setEnabled(enabled);
    if (m_option) m_option->setEnabled(enabled);
}

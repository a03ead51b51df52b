#include "spare/SettingsPanel.h"

#include <QLayout>
#include <QToolBox>

SettingsPanel::SettingsPanel(QWidget* parent)
    : QDockWidget(parent)
    , m_toolBox(new QToolBox)
{
    m_toolBox->layout()->setSpacing(0);
    setWidget(m_toolBox);
}

void SettingsPanel::addItem(QWidget* widget, const QIcon& icon, const QString& title)
{
    m_toolBox->addItem(widget, icon, title);
}

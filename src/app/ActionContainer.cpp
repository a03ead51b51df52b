#include "app/ActionContainer.h"

#include <QAction>

ActionContainer::ActionContainer(QObject* parent)
    : QObject(parent)
{
}

void ActionContainer::makeContainerAction(const QAction* action)
{
    m_containerAction = new QAction(action->text(), this);
    m_containerAction->setIcon(action->icon());
    m_containerAction->setToolTip(action->toolTip());
    m_containerAction->setStatusTip(action->statusTip());
    m_containerAction->setWhatsThis(action->whatsThis());
    m_containerAction->setShortcuts(action->shortcuts());
    m_containerAction->setCheckable(action->isCheckable());
    m_containerAction->setChecked(action->isChecked());
}

void ActionContainer::addAction(const QString& uuid, QAction* action)
{
    if (!m_containerAction) makeContainerAction(action);
    m_actions.insert(uuid, action);
    if (m_containerAction->isCheckable()) {
        action->setChecked(m_containerAction->isChecked());
        connect(action, &QAction::toggled, m_containerAction, &QAction::setChecked);
        connect(m_containerAction, &QAction::toggled, action, &QAction::setChecked);
    } else if (m_defaultUuid.isEmpty()) {
        setDefaultUuid(uuid);
    }
}

void ActionContainer::setDefaultUuid(const QString& uuid)
{
    if (!m_containerAction || m_containerAction->isCheckable()) return;
    m_defaultUuid = uuid;
    connectTo(uuid);
}

void ActionContainer::activateTool(const QString& uuid)
{
    if (!m_containerAction || m_containerAction->isCheckable()) return;
    connectTo(m_actions.contains(uuid) ? uuid : m_defaultUuid);
}

void ActionContainer::connectTo(const QString& uuid)
{
    disconnect(m_containerAction, &QAction::triggered, nullptr, nullptr);
    if (QAction* action = m_actions.value(uuid))
        connect(m_containerAction, &QAction::triggered, action, &QAction::trigger);
}

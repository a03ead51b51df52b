#include "tools/Tool.h"

#include "tools/Command.h"
#include "tools/TippedAction.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolWidgetFlags.h"

Tool::Tool(QObject* parent)
    : QObject(parent)
{
}

QWidget* Tool::toolSettings()
{
    return nullptr;
}

WidgetList Tool::toolWidgets()
{
    if (QWidget* settings = toolSettings()) return {{ToolWidgetFlags::ToolWidgetPage, settings}};
    return {};
}

ActionList Tool::toolActions()
{
    if (!m_toolboxAction) createToolboxAction(toolName(), toolName());
    return {{ToolActionFlags::ToolBoxButton, m_toolboxAction}};
}

QAction* Tool::createToolboxAction(const QString& text, const QString& tip,
                                   const QKeySequence& shortcut, void (Tool::*slot)())
{
    const QString key = shortcut.toString(QKeySequence::PortableText);
    const QString fullTip = key.isEmpty() ? tip : QString("%1 (%2)").arg(tip, key);
    m_toolboxAction = createTippedAction(text, fullTip, this);
    m_toolboxAction->setIcon(toolIcon());
    m_toolboxAction->setCheckable(true);
    m_toolboxAction->setShortcut(shortcut);
    connectCommand(m_toolboxAction, this, slot);
    return m_toolboxAction;
}

void Tool::onActivate() {}

void Tool::onResume()
{
    onActivate();
}

void Tool::onDeactivate() {}

void Tool::finishEdit() {}

void Tool::activate()
{
    if (m_toolboxAction) m_toolboxAction->setChecked(true);
    emit activated(uuid());
    onActivate();
}

void Tool::resume()
{
    if (m_toolboxAction) m_toolboxAction->setChecked(true);
    emit activated(uuid());
    onResume();
}

void Tool::activateInStack()
{
    if (m_toolboxAction) m_toolboxAction->setChecked(true);
    emit activatedInStack(uuid());
    onActivate();
}

void Tool::deactivate()
{
    if (m_toolboxAction) m_toolboxAction->setChecked(false);
    onDeactivate();
    emit deactivated(uuid());
}

void Tool::deactivateInStack()
{
    deactivate();
}

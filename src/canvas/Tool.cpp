#include "canvas/Tool.h"

#include "style/ToolActionFlags.h"
#include "style/ToolWidgetFlags.h"

#include <QAction>
#include <QIcon>

Tool::Tool(QObject* parent)
    : QObject(parent)
{
}

QWidget* Tool::toolSettings()
{
    return nullptr;
}

QList<QPair<unsigned int, QWidget*>> Tool::toolWidgets()
{
    if (QWidget* settings = toolSettings()) return {{ToolWidgetFlags::ToolWidgetPage, settings}};
    return {};
}

ActionList Tool::toolActions()
{
    if (!m_toolboxAction) {
        m_toolboxAction = new QAction(toolName(), this);
        m_toolboxAction->setIcon(QIcon(toolIcon()));
        m_toolboxAction->setCheckable(true);
        m_toolboxAction->setToolTip(toolName());
        m_toolboxAction->setStatusTip(toolName());
        connect(m_toolboxAction, &QAction::triggered, this, &Tool::activate);
    }
    return {{ToolActionFlags::ToolBoxButton, m_toolboxAction}};
}

void Tool::onActivate() {}

void Tool::onDeactivate() {}

void Tool::activate()
{
    if (m_toolboxAction) m_toolboxAction->setChecked(true);
    emit activated(uuid());
    onActivate();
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

void Tool::changeCursor(CursorBuilder* cursor)
{
    emit cursorChanged(cursor);
}

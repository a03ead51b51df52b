/*
 * Builds a new menu whenever the tool changes and hands it to the canvas, which must be set
 * beforehand.
 */
#include "subsystems/ContextMenuSubsystem.h"

#include "canvas/InnerPaintCanvas.h"

#include <QAction>
#include <QMenu>

void ContextMenuSubsystem::fill(QMenu* menu, const Actions& actions)
{
    for (QAction* action : actions)
        if (action) menu->addAction(action);
}

void ContextMenuSubsystem::activateTool(const QString& uuid)
{
    m_activeTool = uuid;
    auto menu = std::make_unique<QMenu>();
    fill(menu.get(), m_alwaysAccessibleActions);
    if (!menu->isEmpty()) menu->addSeparator();
    fill(menu.get(), m_contextActions.values(uuid));
    // An empty menu is not released, so it is deleted here and the canvas gets null.
    m_canvas->setContextMenu(menu->isEmpty() ? nullptr : menu.release());
}

void ContextMenuSubsystem::deactivateTool(const QString& uuid)
{
    // A tool that is no longer the active one must not replace its successor's menu.
    if (m_activeTool != uuid || m_alwaysAccessibleActions.isEmpty()) return;
    auto* menu = new QMenu;
    fill(menu, m_alwaysAccessibleActions);
    m_canvas->setContextMenu(menu);
}

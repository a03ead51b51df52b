#include "canvas/ShortcutBlockSubsystem.h"

#include <QAction>

namespace {

bool isPlainKey(const QKeySequence& sequence)
{
    return sequence.count() == 1 && !(sequence[0].keyboardModifiers() &
                                      (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier));
}

} // namespace

void ShortcutBlockSubsystem::addActionToBlock(QAction* action)
{
    const QList<QKeySequence> shortcuts = action->shortcuts();
    if (std::any_of(shortcuts.begin(), shortcuts.end(), isPlainKey))
        m_blockedActions.append({action, shortcuts});
}

void ShortcutBlockSubsystem::activateTool(const QString& uuid)
{
    if (!m_blockingTools.contains(uuid)) return;
    for (const BlockedAction& blocked : std::as_const(m_blockedActions))
        if (blocked.action) blocked.action->setShortcuts(QList<QKeySequence>());
}

void ShortcutBlockSubsystem::deactivateTool(const QString&)
{
    for (const BlockedAction& blocked : std::as_const(m_blockedActions))
        if (blocked.action) blocked.action->setShortcuts(blocked.shortcuts);
}

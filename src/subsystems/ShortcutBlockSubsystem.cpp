#include "subsystems/ShortcutBlockSubsystem.h"

#include <QAction>

namespace {

/// A key that somebody who types a text may mean for it: any without Ctrl, Alt or Meta, and the
/// ways to delete a word.
bool isTypingKey(const QKeySequence& sequence)
{
    constexpr auto COMMAND_MODIFIERS = Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier;
    return sequence.count() == 1 && (!(sequence[0].keyboardModifiers() & COMMAND_MODIFIERS) ||
                                     sequence[0].key() == Qt::Key_Backspace);
}

} // namespace

void ShortcutBlockSubsystem::addActionToBlock(QAction* action)
{
    const QList<QKeySequence> shortcuts = action->shortcuts();
    if (std::any_of(shortcuts.begin(), shortcuts.end(), isTypingKey))
        m_blockedActions.append({action, shortcuts});
}

void ShortcutBlockSubsystem::setBlocked(bool blocked)
{
    if (m_canvas) m_canvas->setTyping(blocked);
    for (const auto& [action, shortcuts] : std::as_const(m_blockedActions))
        if (action) action->setShortcuts(blocked ? QList<QKeySequence>() : shortcuts);
}

void ShortcutBlockSubsystem::activateTool(const QString& uuid)
{
    if (m_blockingTools.contains(uuid)) setBlocked(true);
}

void ShortcutBlockSubsystem::deactivateTool(const QString&)
{
    setBlocked(false);
}

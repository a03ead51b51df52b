#pragma once

#include "canvas/InnerPaintCanvas.h"
#include "subsystems/GenericSubsystem.h"

#include <QKeySequence>
#include <QList>
#include <QPointer>
#include <QSet>

class QAction;

/// Takes the shortcuts from all actions that react to a plain key while a tool needs the keys for
/// itself, and gives them back at the next deactivation. Meanwhile one can write on the canvas.
class ShortcutBlockSubsystem final : public GenericSubsystem
{
public:
    void setCanvas(InnerPaintCanvas* canvas) { m_canvas = canvas; }
    void registerTool(const QString& uuid) { m_blockingTools.insert(uuid); }
    /// Remembers the shortcuts that the action has now.
    void addActionToBlock(QAction* action);
    /// For a tool that does not need the keys all the time.
    void setBlocked(bool blocked);

    void activateTool(const QString& uuid) override;
    void deactivateTool(const QString& uuid) override;

private:
    struct BlockedAction
    {
        QPointer<QAction> action;
        QList<QKeySequence> shortcuts;
    };

    QList<BlockedAction> m_blockedActions;
    QSet<QString> m_blockingTools;
    QPointer<InnerPaintCanvas> m_canvas;
};

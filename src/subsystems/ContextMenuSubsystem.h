#pragma once

#include "subsystems/GenericSubsystem.h"

#include <QAction>
#include <QList>
#include <QMultiHash>
#include <QPointer>

class InnerPaintCanvas;
class QMenu;

/// Makes the canvas's context menu: the actions that are always in it, then the active tool's own,
/// the last registered first.
class ContextMenuSubsystem final : public GenericSubsystem
{
public:
    void setCanvas(InnerPaintCanvas* canvas) { m_canvas = canvas; }
    void addAlwaysAcessibleAction(QAction* action) { m_alwaysAccessibleActions.append(action); }
    void addContextAction(const QString& uuid, QAction* action)
    {
        m_contextActions.insert(uuid, action);
    }

    void activateTool(const QString& uuid) override;
    void deactivateTool(const QString& uuid) override;

private:
    using Actions = QList<QPointer<QAction>>;
    static void fill(QMenu* menu, const Actions& actions);

    /// Guarded, since the main window becomes their parent and may die first.
    QMultiHash<QString, QPointer<QAction>> m_contextActions;
    Actions m_alwaysAccessibleActions;
    InnerPaintCanvas* m_canvas = nullptr;
    QString m_activeTool;
};

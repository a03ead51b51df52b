#pragma once

#include "subsystems/GenericSubsystem.h"
#include "widgets/DefaultCursor.h"

#include <QHash>
#include <QList>

class CursorReceiver;

/// Shows the active tool's cursor on the canvas widgets, or the arrow when the tool has none.
class CursorsSubsystem final : public GenericSubsystem
{
public:
    void addReceiver(CursorReceiver* receiver) { m_cursorReceivers.append(receiver); }
    void registerCursor(const QString& uuid, CursorBuilder* cursor)
    {
        m_builders.insert(uuid, cursor);
    }

    /// Shows this tool's cursor above that of the active one; that of none when empty.
    void lendPointer(const QString& uuid);

    void activateTool(const QString& uuid) override;
    void deactivateTool(const QString& uuid) override;

private:
    void show(CursorBuilder* builder);

    QHash<QString, CursorBuilder*> m_builders;
    DefaultCursor m_defaultCursor{nullptr};
    /// Null while the arrow is shown.
    CursorBuilder* m_currentBuilder = nullptr;
    CursorBuilder* m_borrower = nullptr;
    QList<CursorReceiver*> m_cursorReceivers;
};

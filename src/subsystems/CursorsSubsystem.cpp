/*
 * Shows every receiver the active tool's cursor, unless another tool's is lent in its place; the
 * default fills in when there is neither.
 */
#include "subsystems/CursorsSubsystem.h"

#include "tools/CursorReceiver.h"

void CursorsSubsystem::show(CursorBuilder* builder)
{
    // Remembered even during a loan, so lendPointer() with an unregistered uuid brings it back.
    m_currentBuilder = builder;
    if (m_borrower) builder = m_borrower;
    for (CursorReceiver* receiver : std::as_const(m_cursorReceivers))
        receiver->setCursorBuilder(builder ? builder : &m_defaultCursor);
}

void CursorsSubsystem::lendPointer(const QString& uuid)
{
    m_borrower = m_builders.value(uuid);
    show(m_currentBuilder);
}

void CursorsSubsystem::activateTool(const QString& uuid)
{
    show(m_builders.value(uuid));
}

void CursorsSubsystem::deactivateTool(const QString& uuid)
{
    if (m_currentBuilder && m_builders.value(uuid) == m_currentBuilder) show(nullptr);
}

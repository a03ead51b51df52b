#include "subsystems/EventSubsystem.h"

void EventSubsystem::activateTool(const QString& uuid)
{
    AbstractEventListener* listener = m_listeners.value(uuid);
    if (!listener) return;
    m_chain.setEventEndPoint(listener);
    m_activeUuid = uuid;
}

void EventSubsystem::deactivateTool(const QString& uuid)
{
    if (uuid != m_activeUuid || !m_listeners.contains(uuid)) return;
    m_chain.setEventEndPoint(nullptr);
    m_activeUuid.clear();
}

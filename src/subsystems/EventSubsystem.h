#pragma once

#include "subsystems/EventChain.h"
#include "subsystems/GenericSubsystem.h"

#include <QHash>

/// Sends the canvas's events to the active tool. A tool without a listener leaves the last one in
/// place.
class EventSubsystem final : public GenericSubsystem
{
public:
    void setEventSource(AbstractEventSource* source) { m_chain.setEventSource(source); }
    void registerEventListener(const QString& uuid, AbstractEventListener* listener)
    {
        m_listeners.insert(uuid, listener);
    }
    /// The link sees all events from now on, whatever tool is active.
    void registerEventLink(AbstractMouseEventLink* link) { m_chain.addEventLink(link); }

    void activateTool(const QString& uuid) override;
    void deactivateTool(const QString& uuid) override;

private:
    EventChain m_chain;
    QHash<QString, AbstractEventListener*> m_listeners;
    QString m_activeUuid;
};

#pragma once

#include <QList>

class AbstractEventListener;
class AbstractEventSource;
class AbstractMouseEventLink;

/// The way of an event: from the source through the links, in the order they were added, to the end
/// point. Nothing is owned.
class EventChain
{
public:
    void setEventSource(AbstractEventSource* source);
    void addEventLink(AbstractMouseEventLink* link);
    void removeEventLink(AbstractMouseEventLink* link);
    /// Null for none.
    void setEventEndPoint(AbstractEventListener* listener);

private:
    void rewire();

    AbstractEventSource* m_source = nullptr;
    QList<AbstractMouseEventLink*> m_links;
    AbstractEventListener* m_endPoint = nullptr;
};

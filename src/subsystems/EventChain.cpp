#include "subsystems/EventChain.h"

#include "tools/AbstractMouseEventLink.h"

void EventChain::rewire()
{
    AbstractEventSource* from = m_source;
    for (AbstractMouseEventLink* link : std::as_const(m_links)) {
        if (from) from->setMouseEventListener(link);
        from = link;
    }
    if (from) from->setMouseEventListener(m_endPoint);
}

void EventChain::setEventSource(AbstractEventSource* source)
{
    m_source = source;
    rewire();
}

void EventChain::addEventLink(AbstractMouseEventLink* link)
{
    m_links.append(link);
    rewire();
}

void EventChain::removeEventLink(AbstractMouseEventLink* link)
{
    m_links.removeOne(link);
    rewire();
}

void EventChain::setEventEndPoint(AbstractEventListener* listener)
{
    m_endPoint = listener;
    rewire();
}

#include "nodes/hvn_events.h"

#include "nodes/hvn_node.h"

namespace HVNodes {

NodeSubscriber::~NodeSubscriber()
{
    for (NodePublisher* publisher : m_nodes.keys()) publisher->m_subscribers.removeAll(this);
}

void NodeSubscriber::subscribe(Node* node)
{
    if (!node) return;
    NodePublisher* publisher = node;
    m_nodes.insert(publisher, node);
    publisher->m_subscribers.append(this);
}

void NodeSubscriber::unsubscribe(Node* node)
{
    unsubscribe(static_cast<NodePublisher*>(node));
}

void NodeSubscriber::unsubscribe(NodePublisher* publisher)
{
    if (!publisher) return;
    publisher->m_subscribers.removeAll(this);
    m_nodes.remove(publisher);
}

void NodeSubscriber::notify_(NodePublisher* publisher, Event event)
{
    notify(m_nodes.value(publisher, publisher->ownerNode()), event);
}

NodePublisher::~NodePublisher()
{
    for (NodeSubscriber* subscriber : std::as_const(m_subscribers))
        subscriber->m_nodes.remove(this);
}

void NodePublisher::sendNotification(NodeSubscriber::Event event, NodePublisher* sender)
{
    const QList<NodeSubscriber*> subscribers = m_subscribers;
    for (NodeSubscriber* subscriber : subscribers) {
        // One that was told before may have ended this subscription, or the subscriber.
        if (m_subscribers.contains(subscriber)) subscriber->notify_(sender ? sender : this, event);
    }
}

} // namespace HVNodes

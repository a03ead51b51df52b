#pragma once

#include <QList>
#include <QMap>

namespace HVNodes {

class Node;
class NodePublisher;

/// Hears what happens to the nodes it subscribed to. A graph passes on what its nodes say, so a
/// subscriber of the outermost graph hears of all nodes in it. It unsubscribes when it is
/// destroyed.
class NodeSubscriber
{
public:
    enum Event {
        NodeDestroyed = 0,        ///< by now the node is no more than its address
        NodeRemoved = 1,          ///< it leaves its graph and is about to be deleted
        NodeAdded = 2,            ///< sent by the graph that took it in
        ParentGraphChanged = 3,   ///< it is about to leave the graph it was in
        TerminalConnected = 4,    ///< sent by both nodes
        TerminalDisconnected = 5, ///< sent by both nodes
        ParametersChanged = 6
    };

    NodeSubscriber() = default;
    virtual ~NodeSubscriber();
    NodeSubscriber(const NodeSubscriber&) = delete;
    NodeSubscriber& operator=(const NodeSubscriber&) = delete;

    virtual void notify(Node* node, Event event) = 0;

    /// Subscribing twice delivers every event twice; unsubscribing once ends both.
    void subscribe(Node* node);
    void unsubscribe(Node* node);
    void unsubscribe(NodePublisher* publisher);
    void notify_(NodePublisher* publisher, Event event);

private:
    friend class NodePublisher;

    QMap<NodePublisher*, Node*> m_nodes;
};

/// The part of a node that keeps its subscribers.
class NodePublisher
{
public:
    NodePublisher() = default;
    virtual ~NodePublisher();
    NodePublisher(const NodePublisher&) = delete;
    NodePublisher& operator=(const NodePublisher&) = delete;

    Node* ownerNode() const { return m_owner; }
    const QList<NodeSubscriber*>& subscribers() const { return m_subscribers; }
    /// Tells all subscribers, in the name of another publisher if one is given.
    void sendNotification(NodeSubscriber::Event event, NodePublisher* sender = nullptr);

protected:
    void setOwnerNode(Node* owner) { m_owner = owner; }

private:
    friend class NodeSubscriber;

    Node* m_owner = nullptr;
    QList<NodeSubscriber*> m_subscribers;
};

} // namespace HVNodes

#pragma once

#include "hv_utils/hvu_help.h"
#include "hv_utils/hvu_paramcontainer.h"
#include "nodes/hvn_events.h"

#include <QSet>
#include <QUuid>

class QDomDocument;
class QDomElement;

namespace HVNodes {

class Node;
class NodeGraph;

/// A type of nodes: what graph files and menus call it, and how one is made. There is one record a
/// type, alive as long as the program.
struct NodeDescriptor
{
    QString typeId;
    QUuid uuid;
    QString displayName;
    QString extra; ///< no reader
    Node* (*create)(int uid) = nullptr;
};

/// The uuid that a text names, with or without braces; null when it is none, digit for digit.
QUuid uuidFromText(const QString& text);

/// A named end of connections. It belongs to the node that hosts it, which adds it to its list and
/// deletes it. A connection needs a kind bit that one end offers and the other accepts.
class Terminal
{
public:
    /// The one kind bit with a meaning here: the terminal may hold more than one connection.
    static constexpr unsigned int MANY = 1;

    Terminal(Node* host, const QString& name, unsigned int inputKinds, unsigned int outputKinds,
             const HVUtils::HelpItem& help);
    virtual ~Terminal() = default;
    Terminal(const Terminal&) = delete;
    Terminal& operator=(const Terminal&) = delete;

    /// 0, or -1 when the kinds don't fit, the connection exists, it would close a cycle, or a node
    /// refuses. An end that holds one connection at most gives up the old one.
    virtual int connect(Terminal* other);
    virtual int connect(Node* other, const QString& terminal);
    virtual void disconnect(Terminal* peer);
    virtual void disconnectAll();
    virtual Node* hostNode() const { return m_host; }
    /// Null beyond the last peer.
    virtual Node* connectedToHost(int index) const;
    virtual Terminal* connectedTo(int index) const;

    QString name() const { return m_name; }
    const HVUtils::HelpItem& helpItem() const { return m_help; }
    int numPeers() const { return int(m_peers.size()); }
    const QList<Terminal*>& peers() const { return m_peers; }

    unsigned int inputKinds() const { return m_inputKinds; }
    void setInputKinds(unsigned int kinds) { m_inputKinds = kinds; }
    bool isInput() const { return m_inputKinds != 0; }
    unsigned int outputKinds() const { return m_outputKinds; }
    void setOutputKinds(unsigned int kinds) { m_outputKinds = kinds; }
    bool isOutput() const { return m_outputKinds != 0; }
    bool holdsMany() const { return (m_inputKinds | m_outputKinds) & MANY; }

private:
    bool isConnectedTo(const Terminal* other) const;

    QString m_name;
    HVUtils::HelpItem m_help;
    Node* m_host;
    QList<Terminal*> m_peers;
    unsigned int m_inputKinds;
    unsigned int m_outputKinds;
};

/// The nodes that are being stored: those of a list and all that lies inside them.
class StoredNodes
{
public:
    StoredNodes(const QList<Node*>& nodes);

    bool contains(const Node* node) const;

private:
    QSet<const Node*> m_nodes;
};

/// A step of processing with parameters and with terminals through which other nodes feed it. It
/// lives in a graph, which deletes it. Nodes, terminals and graphs belong to one thread.
///
/// It is a virtual base: the most derived class calls its constructor. Classes between may call
/// setIdentity() in their own constructors instead. A concrete type must call
/// removeAllTerminals() in its destructor, so that the nodes at the other ends meet it alive.
class Node : public virtual HVUtils::ParameterContainerInstance, public virtual NodePublisher
{
public:
    explicit Node(int uid = -1, const QString& name = QString(), NodeGraph* parent = nullptr);
    ~Node() override;

    int uid() const { return m_uid; }
    QString name() const { return m_name; }
    void setName(const QString& name) { m_name = name; }
    /// The name, or that of the node's type when it has none: what people read.
    QString displayName() const;
    NodeGraph* parentGraph() const { return m_parentGraph; }
    /// The graph editor's item that shows the node. The editor alone uses it.
    void* viewItem() const { return m_viewItem; }
    void setViewItem(void* item) { m_viewItem = item; }

    virtual int numTerminals() const;
    virtual Terminal* terminal(int index) const;
    virtual Terminal* getTerminal(const QString& name) const;
    /// All terminals, in order.
    QList<Terminal*> terminals() const;

    virtual int connect(const QString& myTerminal, Node* other, const QString& otherTerminal);
    /// Connects the first output of this node with the first input of the other that takes it.
    virtual int connect(Node* other);
    virtual int disconnect(Node* other);
    virtual bool isConnectedTo(const Node* other) const;

    /// Hook: a parameter changed, all of them when it is null.
    virtual void paramChanged(HVUtils::Parameter* parameter);
    virtual void update();
    virtual NodeGraph* toNodeGraph() { return nullptr; }
    virtual const NodeGraph* toNodeGraph() const { return nullptr; }
    virtual void* objectPtr() = 0;
    /// Draws the node's preview; -1 when it has none.
    virtual int getPreview(QImage* preview) const;

    /// Hooks before a connection is recorded and before it is removed. A negative result of
    /// onConnect refuses the connection. Overrides call the base.
    virtual int onConnect(const Terminal* own, const Terminal* peer);
    virtual int onDisconnect(const Terminal* own, const Terminal* peer);

    /// The length of the longest chain of nodes that feeds this one: all of them, or only those of
    /// its own graph and the graphs inside it.
    virtual int getLevel(bool global) const;
    /// A node is inside itself, at depth 0, and in its parent graph at depth 1; -1 when outside.
    virtual int howDeepIn(const NodeGraph* graph) const;
    virtual bool isInsideOf(const NodeGraph* graph) const { return howDeepIn(graph) != -1; }

    virtual int storeState(QDomDocument& document, QDomElement& parent, bool callbacks,
                           bool embed) const;
    virtual int loadState(const QDomElement& element);
    /// Hooks for what a node type stores of its own.
    virtual int storeStateSpecific(QDomDocument& document, QDomElement& element, bool embed) const;
    virtual int loadStateSpecific(const QDomElement& element);
    /// Adds the node's connections with nodes of higher uid, as far as they concern the listed
    /// nodes: with one end among them, or only with both.
    virtual int storeConnections(QDomDocument& document, QDomElement& connections,
                                 const StoredNodes& nodes, bool innerOnly) const;
    virtual int loadConnection(Node* other, const QString& myTerminal,
                               const QString& otherTerminal);

    /// Survives the emptying of its graph.
    virtual bool isStatic() const { return false; }
    virtual const NodeDescriptor* descriptor() const = 0;
    virtual void setParentGraph(NodeGraph* graph);
    /// The outermost graph around the node; null for a free node.
    virtual NodeGraph* topLevelGraph() const;

    /// Takes ownership. Names are unique within a node.
    int addTerminal(Terminal* terminal);
    int removeTerminal(const QString& name);
    /// Disconnects all terminals of the node's own, then deletes them.
    void removeAllTerminals();

    bool isInList(const QList<Node*>& nodes) const;
    /// Moves the node into another graph.
    int move(NodeGraph* target, bool keepUid);
    /// The hosts of all peers of the terminals with such kinds, repeated as often as they occur.
    QList<Node*> connectedNodes(unsigned int inputMask, unsigned int outputMask) const;
    /// Upstream, the first node of a type on every path.
    QList<Node*> getNearestNode(const QString& type) const;
    /// Upstream, the first node on every path whose output has such a kind.
    QList<Node*> getNearestNode(int kindMask) const;
    /// The nodes that feed this one directly; recursive: also theirs, repeated as often as paths
    /// lead to them, which doubles with every fork. Use upstreamNodes() instead.
    QList<Node*> getSubNodes(bool recursive) const;
    /// All nodes that feed this one, each once.
    QList<Node*> upstreamNodes() const;
    /// The upstream nodes that feed nothing but this node.
    QList<Node*> getSubTree() const;
    /// Puts the other node in this node's place; returns what only this node needed, and the node.
    QList<Node*> swap(Node* other, bool inputsToo);

protected:
    void setIdentity(int uid, const QString& name, NodeGraph* parent);
    /// The nodes that must come before this one, repeats allowed.
    virtual QList<const Node*> levelFeeders(bool global) const;
    /// Only the terminals that this node hosts and owns.
    const QList<Terminal*>& ownTerminals() const { return m_terminals; }
    /// Grows with every node and connection that comes or goes, in any graph.
    static quint64 structureRevision();

private:
    friend class CycleSearch;
    friend class NodeGraph;
    friend class Terminal;

    struct Level
    {
        int value = -1;
        quint64 revision = 0; ///< of all structure; the value holds as long as nothing changed
    };

    static void structureChanged();
    void computeLevel(bool global, quint64 revision) const;

    int m_uid;
    NodeGraph* m_parentGraph;
    QList<Terminal*> m_terminals;
    mutable Level m_levels[2];
    mutable quint64 m_marks[2] = {}; ///< of the last search for cycles that came by
    QString m_name;
    void* m_viewItem = nullptr;
};

} // namespace HVNodes

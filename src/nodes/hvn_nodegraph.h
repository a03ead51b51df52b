#pragma once

#include "nodes/hvn_node.h"
#include "nodes/hvn_nodeparams.h"

#include <QMap>

#include <limits>
#include <memory>

class HVNGObject;
class QUndoStack;

namespace HVNodes {

class NodeGraph;

/// Which connections NodeGraph::store() writes.
enum storeConnFlag {
    StoreNoConnections = 0,
    StoreAllConnections = 1,  ///< with at least one end among the stored nodes
    StoreInnerConnections = 2 ///< with both ends among them
};

/// Which connections NodeGraph::load() makes.
enum loadConnFlag {
    LoadNoConnections = 0,
    LoadNewConnections = 1, ///< only between nodes that this call made
    LoadAllConnections = 2
};

/// While it lives, its function is called for everything that the graph and the graphs inside it
/// load: with a null node when a graph begins, then with every node after its state is loaded. A
/// graph has one such hook.
class NodeGraphLoadCallback
{
public:
    using Function = void (*)(NodeGraph*, Node*, const QDomElement&, void*);

    NodeGraphLoadCallback(NodeGraph* graph, Function function, void* userData);
    virtual ~NodeGraphLoadCallback();
    NodeGraphLoadCallback(const NodeGraphLoadCallback&) = delete;
    NodeGraphLoadCallback& operator=(const NodeGraphLoadCallback&) = delete;

private:
    friend class NodeGraph;

    NodeGraph* m_graph;
    Function m_function;
    void* m_userData;
};

/// The same for storing: called with every node and its section, and at the end with a null node
/// and the parent of all sections.
class NodeGraphStoreCallback
{
public:
    using Function = void (*)(const NodeGraph*, const Node*, QDomDocument&, QDomElement&, void*);

    NodeGraphStoreCallback(NodeGraph* graph, Function function, void* userData);
    virtual ~NodeGraphStoreCallback();
    NodeGraphStoreCallback(const NodeGraphStoreCallback&) = delete;
    NodeGraphStoreCallback& operator=(const NodeGraphStoreCallback&) = delete;

private:
    friend class NodeGraph;

    NodeGraph* m_graph;
    Function m_function;
    void* m_userData;
};

/// Orders nodes by their global level. Compute the levels before sorting with it.
bool nodeLessThan(Node* first, Node* second);

/// A graph of nodes that is itself a node, so that graphs nest. It owns its nodes. Nodes of
/// different graphs connect like any others: the terminals that a graph shows are those of its
/// inner nodes at its border, unless a derived graph gives it terminals of its own.
class NodeGraph : public NodeSubscriber, public virtual Node
{
public:
    /// Files with graphs nested deeper than this are refused.
    static constexpr int MAXIMUM_DEPTH = 100;
    /// The count past it is still an int; files must stay below it.
    static constexpr int LAST_UID = std::numeric_limits<int>::max() - 1;

    explicit NodeGraph(NodeGraph* parent = nullptr);
    ~NodeGraph() override;

    void notify(Node* node, Event event) override;
    NodeGraph* toNodeGraph() override { return this; }
    const NodeGraph* toNodeGraph() const override { return this; }
    void* objectPtr() override { return this; }

    /// In the order of addition, or of levels after sortNodes().
    const QList<Node*>& nodes() const { return m_nodes; }

    /// Takes the node in, under the next free uid when the given one is negative.
    virtual Node* addNode(Node* node, int uid = -1);
    /// Makes a node of the type with this id or uuid; null for an unknown one.
    Node* addNode(const QString& type, int uid = -1);
    /// Makes a node or sub-graph from its section; null on failure.
    Node* addNode(const QDomElement& element, bool keepUids, QMap<int, int>* uidMap,
                  QList<Node*>* loaded);
    virtual NodeGraph* addSubGraph(int uid = -1);
    virtual int removeNode(Node* node);
    /// Without `all`, static nodes stay, and the sub-graphs that hold one.
    virtual void removeNodes(bool all);
    /// Takes a node out without deleting it. It keeps its connections.
    void dropNode(Node* node);
    void unload();

    /// Puts a node into a new sub-graph of its own.
    NodeGraph* collapse(Node* node, int uid = -1);
    /// Replaces a sub-graph by its nodes. Static ones are its own, and go with it.
    int expand(NodeGraph* graph);
    int attach(Node* node, NodeGraph* target);
    int attach(const QList<Node*>& nodes, NodeGraph* target);

    /// The next uid of the outermost graph.
    int getUid();
    void setUid(int uid);

    virtual int enumerateNodes(const QString& folder);
    virtual const NodeDescriptor* availableNode(int index) const;
    const QList<const NodeDescriptor*>* descriptors() const { return m_descriptors.get(); }

    bool containsNode(Node* node, bool recursive) const;
    Node* findNode(int uid, bool recursive) const;
    bool findNodes(int uid1, int uid2, Node** node1, Node** node2, bool recursive) const;
    int findNode(const QString& uuid, QList<Node*>* found, bool recursive) const;
    Node* findFirstNode(const QUuid& uuid, bool recursive) const;
    int totalNumNodes() const;

    void update() override;
    /// Orders the nodes by level, so that each comes after those that feed it, and returns the
    /// last.
    Node* sortNodes() const;
    /// To be called after every change of nodes or connections that does not go through this class.
    void setDirty();
    virtual void resetLevel() const;
    /// Brings the graph's terminals up to date when something changed.
    virtual void renew() const;
    virtual void fillTerminals() const;

    int numTerminals() const override;
    Terminal* terminal(int index) const override;
    Terminal* getTerminal(const QString& name) const override;

    HVUtils::IParameterContainer* paramContainer() override { return &m_params; }
    const HVUtils::IParameterContainer* paramContainer() const override { return &m_params; }
    NodeGraph* topLevelGraph() const override;

    /// These three reach every node's container and ignore what it answers.
    virtual int setKeyframeAt(int frame);
    virtual int deleteKeyframe(int frame);
    virtual int moveKeyframe(int from, int to);
    int setCurrentFrame(int frame);

    /// A document with the given nodes and their connections; the caller deletes it.
    QDomDocument* store(const QList<Node*>& nodes, bool callbacks, bool embed,
                        bool innerOnly) const;
    int store(const QList<Node*>& nodes, QDomDocument& document, QDomElement& parent,
              storeConnFlag connections, bool callbacks, bool embed) const;
    int storeConnections(const QList<Node*>& nodes, QDomDocument& document, QDomElement& parent,
                         bool innerOnly) const;
    int storeConnections(QDomDocument& document, QDomElement& connections, const StoredNodes& nodes,
                         bool innerOnly) const override;
    /// Adds the nodes of a graph element. -1 at the first failure, which leaves the nodes made so
    /// far in the graph: remove those of `loaded` for all or nothing. `uidMap` receives every
    /// stored uid with the one its node got.
    int load(const QDomElement& element, bool keepUids, loadConnFlag connections,
             QList<Node*>* loaded = nullptr, QMap<int, int>* uidMap = nullptr);

    /// Used by the graph's object in the interface and by editors; null until they set them.
    HVNGObject* graphObject() const { return m_graphObject; }
    void setGraphObject(HVNGObject* object) { m_graphObject = object; }
    QUndoStack* undoStack() const { return m_undoStack; }
    void setUndoStack(QUndoStack* stack) { m_undoStack = stack; }

    /// The folder of node plug-ins; empty when it does not exist.
    static QString m_nodes_path;
    static void setNodesPath(const QString& path);

protected:
    QList<const Node*> levelFeeders(bool global) const override;

    /// The types that the graph can make. Derived graphs set it; sub-graphs may share it.
    std::shared_ptr<const QList<const NodeDescriptor*>> m_descriptors;

private:
    friend class CycleSearch;
    friend class NodeGraphLoadCallback;
    friend class NodeGraphStoreCallback;

    void destroyNode(Node* node);
    int depth() const;
    int loadContent(const QDomElement& element, bool keepUids, loadConnFlag connections,
                    QList<Node*>* loaded, QMap<int, int>* uidMap);
    int loadConnections(const QDomElement& connections, const QMap<int, int>& uidMap,
                        const QSet<const Node*>* among);
    void collectNodes(QHash<int, Node*>* nodes) const;
    Node* loadSubGraph(const QDomElement& element, int uid, bool keepUids, QMap<int, int>* uidMap,
                       QList<Node*>* loaded);
    Node* loadNode(const QDomElement& element, int uid);
    void callLoadHooks(Node* node, const QDomElement& element);
    void callStoreHooks(const Node* node, QDomDocument& document, QDomElement& element) const;

    NodeGraphParameterContainer m_params;
    mutable QList<Node*> m_nodes;
    /// Terminals of inner nodes that the graph shows as its own.
    mutable QList<Terminal*> m_border;
    mutable quint64 m_renewed = 0;
    int m_nextUid = 1;
    bool m_uidsUsedUp = false;
    NodeGraphStoreCallback* m_storeCallback = nullptr;
    NodeGraphLoadCallback* m_loadCallback = nullptr;
    HVNGObject* m_graphObject = nullptr;
    QUndoStack* m_undoStack = nullptr;
};

} // namespace HVNodes

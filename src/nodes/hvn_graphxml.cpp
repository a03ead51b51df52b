/*
 * Writes graphs of nodes as XML and reads them back. Storing writes a list of nodes and then one
 * of connections, whose ends are given by uid and terminal name. Loading keeps that order, since a
 * connection needs both of its nodes; nodes that got a new uid are found through a map from stored
 * to present uid. Nested graphs load by recursion and share this map and the list of loaded nodes
 * with the graph around them.
 */
#include "hv_utils/hvu_base64.h"
#include "hv_utils/hvu_xml.h"
#include "nodes/hvn_nodegraph.h"

#include <QDebug>
#include <QDomDocument>
#include <QHash>

namespace HVNodes {

// A graph has room for one load callback. The newcomer cuts the previous one off from the graph,
// so that the later destruction of that object doesn't empty a slot it no longer holds.
NodeGraphLoadCallback::NodeGraphLoadCallback(NodeGraph* graph, Function function, void* userData)
    : m_graph(graph)
    , m_function(function)
    , m_userData(userData)
{
    if (!graph) return;
    if (graph->m_loadCallback) graph->m_loadCallback->m_graph = nullptr;
    graph->m_loadCallback = this;
}

NodeGraphLoadCallback::~NodeGraphLoadCallback()
{
    if (m_graph) m_graph->m_loadCallback = nullptr;
}

NodeGraphStoreCallback::NodeGraphStoreCallback(NodeGraph* graph, Function function, void* userData)
    : m_graph(graph)
    , m_function(function)
    , m_userData(userData)
{
    if (!graph) return;
    if (graph->m_storeCallback) graph->m_storeCallback->m_graph = nullptr;
    graph->m_storeCallback = this;
}

NodeGraphStoreCallback::~NodeGraphStoreCallback()
{
    if (m_graph) m_graph->m_storeCallback = nullptr;
}

void NodeGraph::callLoadHooks(Node* node, const QDomElement& element)
{
    // Goes from this graph outwards, so a callback on an outer graph hears of nodes in nested
    // graphs too. The first argument stays the graph that is loading, not the one that holds the
    // callback.
    for (NodeGraph* graph = this; graph; graph = graph->parentGraph()) {
        const NodeGraphLoadCallback* hook = graph->m_loadCallback;
        if (hook && hook->m_function) hook->m_function(this, node, element, hook->m_userData);
    }
}

void NodeGraph::callStoreHooks(const Node* node, QDomDocument& document, QDomElement& element) const
{
    for (const NodeGraph* graph = this; graph; graph = graph->parentGraph()) {
        const NodeGraphStoreCallback* hook = graph->m_storeCallback;
        if (hook && hook->m_function)
            hook->m_function(this, node, document, element, hook->m_userData);
    }
}

QDomDocument* NodeGraph::store(const QList<Node*>& nodes, bool callbacks, bool embed,
                               bool innerOnly) const
{
    auto document = std::make_unique<QDomDocument>("HalvornGraphNode");
    QDomElement root = document->createElement("graph");
    document->appendChild(root);
    if (!parentGraph()) root.setAttribute("num_nodes", totalNumNodes());
    store(nodes, *document, root, innerOnly ? StoreInnerConnections : StoreAllConnections,
          callbacks, embed);
    return document.release();
}

int NodeGraph::store(const QList<Node*>& nodes, QDomDocument& document, QDomElement& parent,
                     storeConnFlag connections, bool callbacks, bool embed) const
{
    QDomElement list = document.createElement("nodes");
    parent.appendChild(list);
    for (const Node* node : nodes) {
        node->storeState(document, list, callbacks, embed);
        QDomElement section = list.lastChildElement();
        if (callbacks) callStoreHooks(node, document, section);
    }
    // The null node stands for the graph as a whole. Its node list is filled by now, and the
    // connections are still to come.
    if (callbacks) callStoreHooks(nullptr, document, parent);
    if (connections != StoreNoConnections)
        storeConnections(nodes, document, parent, connections == StoreInnerConnections);
    return 0;
}

int NodeGraph::storeConnections(const QList<Node*>& nodes, QDomDocument& document,
                                QDomElement& parent, bool innerOnly) const
{
    QDomElement connections = document.createElement("connections");
    parent.appendChild(connections);
    const StoredNodes stored(nodes);
    // All nodes of the graph are asked, not just the listed ones, because a connection is written
    // by the end with the lower uid. With node 7 listed and node 3 not, StoreAllConnections needs
    // node 3 to write their connection.
    for (const Node* node : std::as_const(m_nodes))
        node->storeConnections(document, connections, stored, innerOnly);
    return 0;
}

/// Those of the graph's own terminals, if it has any, and those of the nodes inside.
int NodeGraph::storeConnections(QDomDocument& document, QDomElement& connections,
                                const StoredNodes& nodes, bool innerOnly) const
{
    Node::storeConnections(document, connections, nodes, innerOnly);
    for (const Node* node : std::as_const(m_nodes))
        node->storeConnections(document, connections, nodes, innerOnly);
    return 0;
}

/// How many graph elements lie within one another below the element.
static int nestedGraphs(const QDomElement& top)
{
    // Walks the tree without recursion, so a deep document costs no stack. `depth` counts the
    // graph elements that are open at the moment: a graph that holds nodes that hold a graph takes
    // it to 1 and then 2, and the result is 2. The top itself doesn't count.
    int depth = 0;
    int deepest = 0;
    QDomElement element = top.firstChildElement();
    while (!element.isNull()) {
        if (element.tagName() == "graph") deepest = std::max(deepest, ++depth);
        if (const QDomElement child = element.firstChildElement(); !child.isNull()) {
            element = child;
            continue;
        }
        while (true) {
            if (element.tagName() == "graph") --depth;
            if (const QDomElement next = element.nextSiblingElement(); !next.isNull()) {
                element = next;
                break;
            }
            element = element.parentNode().toElement();
            if (element == top) return deepest;
        }
    }
    return deepest;
}

int NodeGraph::depth() const
{
    int depth = 0;
    for (const NodeGraph* graph = parentGraph(); graph; graph = graph->parentGraph()) ++depth;
    return depth;
}

int NodeGraph::load(const QDomElement& element, bool keepUids, loadConnFlag connections,
                    QList<Node*>* loaded, QMap<int, int>* uidMap)
{
    // Measured before anything is changed, so a document that is too deep leaves the graph as it
    // was. At depth 2, an element with 3 nested levels needs a maximum of at least 5.
    if (depth() + nestedGraphs(element) > MAXIMUM_DEPTH) {
        qDebug() << "Graph loading error: graphs are nested too deeply";
        return -1;
    }
    QList<Node*> ownList;
    QMap<int, int> ownMap;
    return loadContent(element, keepUids, connections, loaded ? loaded : &ownList,
                       uidMap ? uidMap : &ownMap);
}

int NodeGraph::loadContent(const QDomElement& element, bool keepUids, loadConnFlag connections,
                           QList<Node*>* loaded, QMap<int, int>* uidMap)
{
    if (const QString name = element.attribute("name"); !name.isEmpty())
        setName(HVUtils::fromBase64(name));
    callLoadHooks(nullptr, element);
    if (paramContainer()) paramContainer()->loadState(element);

    const QDomElement nodes = HVUtils::firstDescendant(element, "nodes");
    if (nodes.isNull()) return 0;
    // The list may already hold nodes of the caller or of an enclosing graph. If it held 3 and
    // holds 5 after the loop, `fresh` takes the last 2. Nodes of nested graphs are among them, as
    // they go into the same list.
    const qsizetype loadedBefore = loaded->size();
    for (QDomNode child = nodes.firstChild(); !child.isNull(); child = child.nextSibling()) {
        Node* node =
            child.isElement() ? addNode(child.toElement(), keepUids, uidMap, loaded) : nullptr;
        if (!node) return -1;
        loaded->append(node);
        node->update();
    }
    if (connections != LoadNoConnections) {
        const QDomElement list = HVUtils::firstDescendant(element, "connections");
        const QSet<const Node*> fresh(loaded->begin() + loadedBefore, loaded->end());
        const bool onlyFresh = connections == LoadNewConnections;
        if (loadConnections(list, *uidMap, onlyFresh ? &fresh : nullptr) < 0) return -1;
    }
    update();
    return 0;
}

int NodeGraph::loadConnections(const QDomElement& connections, const QMap<int, int>& uidMap,
                               const QSet<const Node*>* among)
{
    QHash<int, Node*> nodes;
    if (!connections.firstChildElement("connection").isNull()) collectNodes(&nodes);
    const auto nodeOf = [&](const QDomElement& connection, const char* attribute) {
        const int uid = connection.attribute(attribute).toInt();
        // A uid missing in the map stands for itself. If stored uid 4 became 12, 4 leads to node
        // 12, whereas 7, which was not loaded here, leads to a node 7 that the graph had before.
        return nodes.value(uidMap.value(uid, uid));
    };
    QDomElement connection = connections.firstChildElement("connection");
    for (; !connection.isNull(); connection = connection.nextSiblingElement("connection")) {
        for (const char* name : {"node_uid1", "node_uid2", "terminal1", "terminal2"})
            if (!connection.hasAttribute(name)) return -1;
        Node* node1 = nodeOf(connection, "node_uid1");
        Node* node2 = nodeOf(connection, "node_uid2");
        if (!node1 || !node2 || node1 == node2) return -1;
        if (among && !(among->contains(node1) && among->contains(node2))) continue;
        // The result is not looked at: when a terminal is missing or the connection is refused,
        // the others are still loaded.
        node1->loadConnection(node2, connection.attribute("terminal1"),
                              connection.attribute("terminal2"));
    }
    return 0;
}

void NodeGraph::collectNodes(QHash<int, Node*>* nodes) const
{
    for (Node* node : std::as_const(m_nodes)) {
        if (!nodes->contains(node->uid())) nodes->insert(node->uid(), node);
        if (const NodeGraph* graph = node->toNodeGraph()) graph->collectNodes(nodes);
    }
}

/// The uid that an element names; -1 without one.
static int storedUid(const QDomElement& element)
{
    if (!element.hasAttribute("uid")) return -1;
    const int uid = element.attribute("uid").toInt();
    // Out of range counts as no uid. That way uid + 1, to which addNode() may set the counter,
    // doesn't go beyond LAST_UID.
    return uid < NodeGraph::LAST_UID ? uid : -1;
}

Node* NodeGraph::addNode(const QDomElement& element, bool keepUids, QMap<int, int>* uidMap,
                         QList<Node*>* loaded)
{
    const int stored = storedUid(element);
    const int uid = keepUids && stored >= 0 ? stored : getUid();
    Node* node = element.tagName() == "graph" ? loadSubGraph(element, uid, keepUids, uidMap, loaded)
                                              : loadNode(element, uid);
    if (!node) return nullptr;
    node->setName(HVUtils::fromBase64(element.attribute("name")));
    if (uidMap) uidMap->insert(stored, node->uid());
    if (getUid() < node->uid()) setUid(node->uid() + 1);
    return node;
}

Node* NodeGraph::loadSubGraph(const QDomElement& element, int uid, bool keepUids,
                              QMap<int, int>* uidMap, QList<Node*>* loaded)
{
    // load() has measured the whole document, but addNode() leads here without that test. A new
    // graph would lie one level deeper than this one, hence the >=.
    if (depth() >= MAXIMUM_DEPTH) return nullptr;
    NodeGraph* graph = addSubGraph(uid);
    if (!graph) return nullptr;
    QList<Node*> ownList;
    QMap<int, int> ownMap;
    // Everything in a new graph is new, so all its connections are wanted, whatever the outer call
    // asked for. Sharing the map lets the outer connection list name nodes inside.
    graph->loadContent(element, keepUids, LoadAllConnections, loaded ? loaded : &ownList,
                       uidMap ? uidMap : &ownMap);
    return graph;
}

Node* NodeGraph::loadNode(const QDomElement& element, int uid)
{
    const QString type = element.attribute("uuid");
    if (type.isEmpty()) {
        qDebug() << "Graph loading error: no uuid on node" << element.tagName();
        return nullptr;
    }
    Node* node = addNode(type, uid);
    if (!node) {
        qDebug() << "Graph loading error: unknown node \"" << element.tagName() << "\"\n";
        return nullptr;
    }
    // The state comes before the hooks, so that loadState() can't overwrite what a callback sets.
    // For a graph itself the order is the other way round, see loadContent().
    node->loadState(element);
    callLoadHooks(node, element);
    return node;
}

} // namespace HVNodes

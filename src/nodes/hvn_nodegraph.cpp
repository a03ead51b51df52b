/*
 * Keeps a graph of nodes that is itself a node: it takes nodes in, moves them between graphs,
 * deletes them, finds them and orders them by level. Structural changes end in setDirty(), which
 * only reports the change. The terminals at the border are rebuilt later, when renew() sees that
 * the structure revision differs from the one it last handled. Uids come from one counter in the
 * outermost graph, so nested graphs draw from the same numbers. Frame operations pass from a graph
 * to the containers of its direct nodes, and a sub-graph's container carries them further down.
 */
#include "nodes/hvn_nodegraph.h"

#include <QDir>

namespace HVNodes {

QString NodeGraph::m_nodes_path;

bool nodeLessThan(Node* first, Node* second)
{
    return first->getLevel(true) < second->getLevel(true);
}

NodeGraph::NodeGraph(NodeGraph* parent)
    : Node(0, "Graph", parent)
    , m_params(this, "graph", QString())
{
    setIdentity(0, "Graph", parent);
}

NodeGraph::~NodeGraph()
{
    removeAllTerminals();
    NodeGraph::removeNodes(true);
    m_border.clear();
    // A nested graph is announced by destroyNode() of its parent, so only a graph without a parent
    // reports its own end here.
    if (!parentGraph()) {
        sendNotification(NodeRemoved);
        sendNotification(NodeDestroyed);
    }
    // A hook object can outlive the graph, so its pointer back is cleared.
    if (m_loadCallback) m_loadCallback->m_graph = nullptr;
    if (m_storeCallback) m_storeCallback->m_graph = nullptr;
}

void NodeGraph::notify(Node* node, Event event)
{
    sendNotification(event, node);
}

Node* NodeGraph::addNode(Node* node, int uid)
{
    if (!node) return nullptr;
    // A uid that is given is taken as it is: it is not compared with those in use, and the counter
    // does not move past it.
    node->m_uid = uid < 0 ? getUid() : uid;
    node->setParentGraph(this);
    m_nodes.append(node);
    subscribe(node);
    setDirty();
    node->paramChanged(nullptr);
    sendNotification(NodeAdded, node);
    return node;
}

Node* NodeGraph::addNode(const QString& type, int uid)
{
    // Drawn before the lookup, so a type that is not found still uses up a number.
    if (uid < 0) uid = getUid();
    if (!m_descriptors) return nullptr;
    const QUuid uuid = uuidFromText(type);
    for (const NodeDescriptor* descriptor : *m_descriptors) {
        // The null check keeps text that yields no uuid from matching a descriptor whose own uuid
        // is null.
        const bool fits =
            descriptor->typeId == type || (!uuid.isNull() && descriptor->uuid == uuid);
        if (fits && descriptor->create) return addNode(descriptor->create(uid), uid);
    }
    return nullptr;
}

// Makes the sub-graph from this graph's own descriptor, so it has the same type as its parent. It
// is created with uid 0 and gets its real one in addNode(). A product that is not a graph is
// deleted and null returned.
NodeGraph* NodeGraph::addSubGraph(int uid)
{
    const NodeDescriptor* type = descriptor();
    Node* node = type && type->create ? type->create(0) : nullptr;
    NodeGraph* graph = node ? node->toNodeGraph() : nullptr;
    if (graph)
        addNode(graph, uid);
    else
        delete node;
    return graph;
}

/// Disconnects the node while all of it is still there, since the nodes at the other ends ask it
/// questions.
void NodeGraph::destroyNode(Node* node)
{
    node->sendNotification(NodeRemoved);
    node->removeAllTerminals();
    delete node;
}

int NodeGraph::removeNode(Node* node)
{
    // Out of the list before it is destroyed, so whoever reacts to NodeRemoved no longer finds it
    // here.
    if (!m_nodes.removeOne(node)) return -1;
    destroyNode(node);
    setDirty();
    return 0;
}

void NodeGraph::removeNodes(bool all)
{
    setDirty();
    QList<Node*> kept;
    // The loop owns the old list while m_nodes is empty, so handlers that change m_nodes do not
    // disturb it.
    for (Node* node : std::exchange(m_nodes, {})) {
        NodeGraph* graph = node->toNodeGraph();
        if (graph) graph->removeNodes(all);
        // A sub-graph is judged by what is left inside, not by its own static flag. Without `all`,
        // one holding a static and two ordinary nodes loses the two and stays; with `all` it ends
        // up empty and goes.
        const bool stays = graph ? !graph->nodes().isEmpty() : !all && node->isStatic();
        if (stays)
            kept.append(node);
        else
            destroyNode(node);
    }
    // Nodes that were added during the loop follow the kept ones.
    m_nodes = kept + m_nodes;
}

void NodeGraph::dropNode(Node* node)
{
    m_nodes.removeAll(node);
    node->setParentGraph(nullptr);
    unsubscribe(node);
    setDirty();
}

// Deletes static nodes too, without the NodeRemoved that destroyNode() sends, and starts the uid
// count again at 1.
void NodeGraph::unload()
{
    for (Node* node : std::exchange(m_nodes, {})) {
        node->removeAllTerminals();
        delete node;
    }
    m_nextUid = 1;
}

NodeGraph* NodeGraph::collapse(Node* node, int uid)
{
    if (!m_nodes.contains(node)) return nullptr;
    // Made before the node is dropped, so a failure leaves the node where it was. The node keeps
    // its uid and connections; those now cross the border of the new graph.
    NodeGraph* graph = addSubGraph(uid);
    if (!graph) return nullptr;
    dropNode(node);
    graph->addNode(node, node->uid());
    return graph;
}

int NodeGraph::expand(NodeGraph* graph)
{
    if (!m_nodes.removeOne(graph)) return -1;
    graph->removeAllTerminals(); // what they feed inside has to hear of it there
    // Iterates over a copy, because each step takes a node out of the original list.
    for (Node* node : QList(graph->m_nodes)) {
        if (node->isStatic()) continue;
        graph->m_nodes.removeOne(node);
        graph->unsubscribe(node);
        addNode(node, node->uid());
    }
    // Static nodes are still inside and are deleted by the graph's destructor.
    destroyNode(graph);
    setDirty();
    return 0;
}

int NodeGraph::attach(Node* node, NodeGraph* target)
{
    if (!target || !m_nodes.contains(node) || node->parentGraph() == target) return -1;
    // A graph must not move into one nested in it: the parents would form a ring, and
    // topLevelGraph() would never end.
    if (node->toNodeGraph() && target->isInsideOf(node->toNodeGraph())) return -1;
    dropNode(node);
    target->addNode(node, node->uid());
    setDirty();
    return 0;
}

// Goes on after a failure. -1 means that at least one node stayed behind; the others have moved.
int NodeGraph::attach(const QList<Node*>& nodes, NodeGraph* target)
{
    int result = 0;
    for (Node* node : nodes)
        if (attach(node, target) < 0) result = -1;
    return result;
}

int NodeGraph::getUid()
{
    NodeGraph* top = topLevelGraph();
    // After LAST_UID is handed out, the counter stands one past it, and the next call starts again
    // at 1. From then on every candidate is looked up first: with 1 and 2 in use, the call returns
    // 3 and leaves the counter at 4. Until then no search is needed.
    if (top->m_nextUid > LAST_UID) {
        top->m_nextUid = 1;
        top->m_uidsUsedUp = true;
    }
    // Only a file with absurd uids gets here.
    while (top->m_uidsUsedUp && top->findNode(top->m_nextUid, true))
        top->m_nextUid = top->m_nextUid < LAST_UID ? top->m_nextUid + 1 : 1;
    return top->m_nextUid++;
}

// Sets the counter from which the next getUid() starts, not the uid of this graph.
void NodeGraph::setUid(int uid)
{
    topLevelGraph()->m_nextUid = uid;
}

int NodeGraph::enumerateNodes(const QString&)
{
    return 0;
}

const NodeDescriptor* NodeGraph::availableNode(int index) const
{
    return m_descriptors ? m_descriptors->value(index) : nullptr;
}

bool NodeGraph::containsNode(Node* node, bool recursive) const
{
    if (!recursive) return m_nodes.contains(node);
    return node && node->howDeepIn(this) > 0;
}

/// Visits nodes in list order, the content of a sub-graph right after it, until the visitor returns
/// true.
template <class Visitor>
static bool visitNodes(const QList<Node*>& nodes, bool recursive, Visitor visit)
{
    for (Node* node : nodes) {
        if (visit(node)) return true;
        const NodeGraph* graph = recursive ? node->toNodeGraph() : nullptr;
        if (graph && visitNodes(graph->nodes(), true, visit)) return true;
    }
    return false;
}

Node* NodeGraph::findNode(int uid, bool recursive) const
{
    Q_ASSERT(uid >= 0);
    // Uid 0 means the outermost graph itself; a nested graph looks for it among its nodes like any
    // other.
    if (uid == 0 && !parentGraph()) return const_cast<NodeGraph*>(this);
    Node* found = nullptr;
    visitNodes(m_nodes, recursive, [&](Node* node) {
        if (node->uid() == uid) found = node;
        return found != nullptr;
    });
    return found;
}

// Both pointers must be null on entry, since the search ends as soon as both are set. With equal
// uids only the first is filled and the result is false.
bool NodeGraph::findNodes(int uid1, int uid2, Node** node1, Node** node2, bool recursive) const
{
    return visitNodes(m_nodes, recursive, [&](Node* node) {
        if (node->uid() == uid1)
            *node1 = node;
        else if (node->uid() == uid2)
            *node2 = node;
        return *node1 && *node2;
    });
}

// Returns the number of matches and appends them to `found` without clearing it. A graph that
// matches counts once, and its content is not searched.
int NodeGraph::findNode(const QString& uuidText, QList<Node*>* found, bool recursive) const
{
    const QUuid uuid = uuidFromText(uuidText);
    if (uuid.isNull()) return 0;
    int count = 0;
    for (Node* node : std::as_const(m_nodes)) {
        if (node->descriptor()->uuid == uuid) {
            ++count;
            if (found) found->append(node);
        } else if (recursive && node->toNodeGraph()) {
            count += node->toNodeGraph()->findNode(uuidText, found, true);
        }
    }
    return count;
}

Node* NodeGraph::findFirstNode(const QUuid& uuid, bool recursive) const
{
    Node* found = nullptr;
    visitNodes(m_nodes, recursive, [&](Node* node) {
        if (node->descriptor()->uuid == uuid) found = node;
        return found != nullptr;
    });
    return found;
}

// Sub-graphs count along with their content, this graph does not: two plain nodes and a sub-graph
// of three give 6.
int NodeGraph::totalNumNodes() const
{
    int count = 0;
    visitNodes(m_nodes, true, [&](Node*) {
        ++count;
        return false;
    });
    return count;
}

void NodeGraph::update()
{
    sortNodes();
    // A copy, so that a node's update may change the list without breaking the loop.
    const QList<Node*> nodes = m_nodes;
    for (Node* node : nodes) node->update();
}

Node* NodeGraph::sortNodes() const
{
    if (m_nodes.isEmpty()) return nullptr;
    std::vector<std::pair<int, Node*>> levels;
    levels.reserve(m_nodes.size());
    // Each level is asked for once, before sorting. The sort is stable: A, B, C, D with levels 2,
    // 0, 1, 0 become B, D, C, A, and A is returned.
    for (Node* node : std::as_const(m_nodes)) levels.emplace_back(node->getLevel(true), node);
    std::stable_sort(levels.begin(), levels.end(),
                     [](const auto& a, const auto& b) { return a.first < b.first; });
    std::transform(levels.begin(), levels.end(), m_nodes.begin(),
                   [](const auto& level) { return level.second; });
    return m_nodes.last();
}

void NodeGraph::setDirty()
{
    structureChanged();
}

// Reaches this graph and its direct nodes, but not the content of sub-graphs.
void NodeGraph::resetLevel() const
{
    const auto reset = [](const Node* node) {
        for (Level& level : node->m_levels) level = {};
    };
    reset(this);
    for (const Node* node : std::as_const(m_nodes)) reset(node);
}

void NodeGraph::renew() const
{
    const quint64 revision = structureRevision();
    if (m_renewed == revision) return;
    // Noted before filling, so a call that comes back here meanwhile returns instead of recursing.
    m_renewed = revision;
    fillTerminals();
}

/// The free outputs of the last nodes, and what links the inside with the outside.
void NodeGraph::fillTerminals() const
{
    m_border.clear();
    int last = 0;
    for (const Node* node : std::as_const(m_nodes)) last = std::max(last, node->getLevel(true));
    for (const Node* node : std::as_const(m_nodes)) {
        for (Terminal* terminal : node->terminals()) {
            const QList<Terminal*>& peers = terminal->peers();
            const bool isFreeOutput = terminal->isOutput() && peers.isEmpty();
            const bool leadsOutside =
                std::any_of(peers.begin(), peers.end(), [this](const Terminal* peer) {
                    return !peer->hostNode()->isInsideOf(this);
                });
            // An unconnected output shows only on the highest level, a connected terminal only if
            // a peer lies outside. Unconnected inputs have no peers and never show.
            if (isFreeOutput ? node->getLevel(true) == last : leadsOutside)
                m_border.append(terminal);
        }
    }
}

int NodeGraph::numTerminals() const
{
    renew();
    return int(ownTerminals().size() + m_border.size());
}

Terminal* NodeGraph::terminal(int index) const
{
    renew();
    const int own = int(ownTerminals().size());
    // Own terminals come first: with two of them, index 3 is the second border terminal. An index
    // out of range gives null.
    return index < own ? ownTerminals().value(index) : m_border.value(index - own);
}

Terminal* NodeGraph::getTerminal(const QString& name) const
{
    renew();
    if (Terminal* own = Node::getTerminal(name)) return own;
    for (Terminal* terminal : std::as_const(m_border))
        if (terminal->name() == name) return terminal;
    return nullptr;
}

NodeGraph* NodeGraph::topLevelGraph() const
{
    const NodeGraph* graph = this;
    while (graph->parentGraph()) graph = graph->parentGraph();
    return const_cast<NodeGraph*>(graph);
}

/// Everything outside that feeds the graph or any node inside it.
QList<const Node*> NodeGraph::levelFeeders(bool) const
{
    QList<const Node*> feeders;
    const auto addFeedersOf = [&](const Node* node) {
        // Uses each node's own terminals, because the visit reaches inner nodes by itself. A node
        // that feeds several inputs is listed several times.
        for (const Terminal* terminal : node->ownTerminals()) {
            if (!terminal->isInput()) continue;
            for (const Terminal* peer : terminal->peers())
                if (!peer->hostNode()->isInsideOf(this)) feeders.append(peer->hostNode());
        }
        return false;
    };
    addFeedersOf(this);
    visitNodes(m_nodes, true, addFeedersOf);
    return feeders;
}

// Leaves this graph's own key list alone; its parameter container keeps that and calls this method
// after updating it.
int NodeGraph::setKeyframeAt(int frame)
{
    for (Node* node : std::as_const(m_nodes)) node->paramContainer()->setKeyframeAt(frame);
    return 0;
}

int NodeGraph::deleteKeyframe(int frame)
{
    for (Node* node : std::as_const(m_nodes)) node->paramContainer()->deleteKeyframe(frame);
    return 0;
}

int NodeGraph::moveKeyframe(int from, int to)
{
    for (Node* node : std::as_const(m_nodes)) node->paramContainer()->moveKeyframe(from, to);
    return 0;
}

int NodeGraph::setCurrentFrame(int frame)
{
    for (Node* node : std::as_const(m_nodes))
        if (node->paramContainer()->setCurrentFrame(frame) < 0) return -1;
    return 0;
}

void NodeGraph::setNodesPath(const QString& path)
{
    m_nodes_path = QDir(path).exists() ? path : QString();
}

} // namespace HVNodes

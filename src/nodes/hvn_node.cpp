/*
 * Joins nodes into a network through their terminals and answers what feeds what.
 * Terminal::connect() and disconnect() enter or remove a connection in the peer lists of both
 * ends, call the hooks of both nodes and notify subscribers. Changes to the network raise one
 * revision number shared by all graphs, and a cached level holds as long as that number stands
 * still. The walks upstream, for levels, nearest nodes and subtrees, follow the peer lists, and so
 * does the storing of connections.
 */
#include "nodes/hvn_node.h"

#include "nodes/hvn_cyclesearch.h"
#include "nodes/hvn_nodegraph.h"

#include <QDebug>
#include <QDomElement>

#include <atomic>

namespace HVNodes {

// Writes the parsed uuid out again and compares the texts, so leftovers after the last digit give
// null however lenient the parser is. Braces are taken off only as a pair.
QUuid uuidFromText(const QString& text)
{
    const QUuid uuid(text);
    QStringView digits(text);
    if (digits.startsWith('{') && digits.endsWith('}')) digits = digits.mid(1, digits.size() - 2);
    const bool isExact =
        digits.compare(uuid.toString(QUuid::WithoutBraces), Qt::CaseInsensitive) == 0;
    return isExact ? uuid : QUuid();
}

Terminal::Terminal(Node* host, const QString& name, unsigned int inputKinds,
                   unsigned int outputKinds, const HVUtils::HelpItem& help)
    : m_name(name)
    , m_help(help)
    , m_host(host)
    , m_inputKinds(inputKinds)
    , m_outputKinds(outputKinds)
{
}

bool Terminal::isConnectedTo(const Terminal* other) const
{
    // One end may have thousands of peers, the other mostly has one.
    const bool fewer = m_peers.size() < other->m_peers.size();
    return fewer ? m_peers.contains(other) : other->m_peers.contains(this);
}

int Terminal::connect(Terminal* other)
{
    if (!other || other == this) return -1;
    // Kinds are bit masks: an output of 6 fits an input of 4, as 6 & 4 is 4, but not one of 1.
    // When this end gives, its host is the upstream node in the search for cycles.
    const bool gives = m_outputKinds & other->m_inputKinds;
    const bool takes = m_inputKinds & other->m_outputKinds;
    if ((!gives && !takes) || isConnectedTo(other)) return -1;
    Node* const host = hostNode();
    Node* const otherHost = other->hostNode();
    if (CycleSearch::closesCycle(gives ? host : otherHost, gives ? otherHost : host)) return -1;

    // Old connections are given up only after the checks above, so a misfit, a repeat or a cycle
    // costs nothing.
    if (!m_peers.isEmpty() && !holdsMany()) disconnectAll();
    if (!other->m_peers.isEmpty() && !other->holdsMany()) other->disconnectAll();
    if (host->onConnect(this, other) < 0 || otherHost->onConnect(other, this) < 0) return -1;
    m_peers.append(other);
    other->m_peers.append(this);
    // The base onConnect() has raised the revision already, but before the lists changed. Without
    // this second step, a level computed in between would pass as valid for the new structure.
    Node::structureChanged();
    host->sendNotification(NodeSubscriber::TerminalConnected);
    otherHost->sendNotification(NodeSubscriber::TerminalConnected);
    return 0;
}

int Terminal::connect(Node* other, const QString& terminal)
{
    Terminal* named = other ? other->getTerminal(terminal) : nullptr;
    return named ? named->connect(this) : -1;
}

void Terminal::disconnect(Terminal* peer)
{
    if (!peer) return;
    const bool listed = m_peers.contains(peer);
    if (listed) {
        // This hook still finds the connection in both lists. By the time the peer's hook runs,
        // this side has dropped it and only the peer's list has it.
        hostNode()->onDisconnect(this, peer);
        m_peers.removeOne(peer);
    }
    const bool listedThere = peer->m_peers.contains(this);
    if (listedThere) {
        peer->hostNode()->onDisconnect(peer, this);
        peer->m_peers.removeOne(this);
    }
    Q_ASSERT(listed == listedThere);
    if (!listed) return;
    Node::structureChanged();
    hostNode()->sendNotification(NodeSubscriber::TerminalDisconnected);
    peer->hostNode()->sendNotification(NodeSubscriber::TerminalDisconnected);
}

void Terminal::disconnectAll()
{
    const QList<Terminal*> peers = m_peers;
    for (Terminal* peer : peers) disconnect(peer);
}

Node* Terminal::connectedToHost(int index) const
{
    const Terminal* peer = m_peers.value(index);
    return peer ? peer->hostNode() : nullptr;
}

Terminal* Terminal::connectedTo(int index) const
{
    return m_peers.value(index);
}

StoredNodes::StoredNodes(const QList<Node*>& nodes)
    : m_nodes(nodes.begin(), nodes.end())
{
}

// Climbs from the node through the graphs around it: a node in a graph H, itself in a listed graph
// G, is found at the third step. A null node is in no list.
bool StoredNodes::contains(const Node* node) const
{
    while (node && !m_nodes.contains(node)) node = node->parentGraph();
    return node;
}

Node::Node(int uid, const QString& name, NodeGraph* parent)
    : m_uid(uid)
    , m_parentGraph(parent)
    , m_name(name)
{
    setOwnerNode(this); // the most derived class constructs the virtual base, without owner
}

Node::~Node()
{
    removeAllTerminals();
    structureChanged();
    // The derived parts are gone by now, so subscribers can't use the node as its concrete type
    // any more.
    sendNotification(NodeSubscriber::NodeDestroyed);
}

void Node::setIdentity(int uid, const QString& name, NodeGraph* parent)
{
    m_uid = uid;
    m_name = name;
    m_parentGraph = parent;
}

// All graphs share one count: nodes of different graphs may be connected, and a level depends on
// everything upstream.
static std::atomic<quint64> revisionOfStructure{1};

quint64 Node::structureRevision()
{
    return revisionOfStructure.load(std::memory_order_relaxed);
}

void Node::structureChanged()
{
    revisionOfStructure.fetch_add(1, std::memory_order_relaxed);
}

QString Node::displayName() const
{
    return m_name.isEmpty() ? descriptor()->displayName : m_name;
}

int Node::numTerminals() const
{
    return int(m_terminals.size());
}

Terminal* Node::terminal(int index) const
{
    return m_terminals.value(index);
}

Terminal* Node::getTerminal(const QString& name) const
{
    for (Terminal* terminal : m_terminals)
        if (terminal->name() == name) return terminal;
    return nullptr;
}

// Asks the virtual numTerminals() and terminal(), so a type that overrides them can show other
// terminals than those it owns in m_terminals.
QList<Terminal*> Node::terminals() const
{
    QList<Terminal*> list;
    const int count = numTerminals();
    for (int i = 0; i < count; ++i) list.append(terminal(i));
    return list;
}

int Node::connect(const QString& myTerminal, Node* other, const QString& otherTerminal)
{
    Terminal* own = getTerminal(myTerminal);
    return own ? own->connect(other, otherTerminal) : -1;
}

int Node::connect(Node* other)
{
    if (!other) return -1;
    const QList<Terminal*> own = terminals();
    // Only the first output is tried, even if a later one would fit. An occupied input takes part
    // too: if it holds only one connection, Terminal::connect() replaces the old one.
    const auto output = std::find_if(own.begin(), own.end(),
                                     [](const Terminal* terminal) { return terminal->isOutput(); });
    if (output == own.end()) return -1;
    for (Terminal* terminal : other->terminals()) {
        if (terminal->isInput() && (*output)->connect(terminal) >= 0) return 0;
    }
    return -1;
}

int Node::disconnect(Node* other)
{
    int result = -1;
    for (Terminal* terminal : terminals()) {
        const QList<Terminal*> peers = terminal->peers();
        for (Terminal* peer : peers) {
            if (peer->hostNode() != other) continue;
            terminal->disconnect(peer);
            result = 0;
        }
    }
    return result;
}

bool Node::isConnectedTo(const Node* other) const
{
    for (const Terminal* terminal : terminals())
        for (const Terminal* peer : terminal->peers())
            if (peer->hostNode() == other) return true;
    return false;
}

void Node::paramChanged(HVUtils::Parameter*) {}

void Node::update()
{
    paramChanged(nullptr);
}

int Node::getPreview(QImage*) const
{
    return -1;
}

int Node::onConnect(const Terminal*, const Terminal*)
{
    structureChanged();
    return 0;
}

int Node::onDisconnect(const Terminal*, const Terminal*)
{
    structureChanged();
    return 0;
}

int Node::getLevel(bool global) const
{
    const quint64 revision = structureRevision();
    // The shared revision starts at 1 and a new node's entries at 0, so the first call computes.
    // Index 0 is the level within the graph, index 1 the global one.
    if (m_levels[global].revision != revision) computeLevel(global, revision);
    return m_levels[global].value;
}

/// Works without recursion, since a chain may be as long as a file wants it.
void Node::computeLevel(bool global, quint64 revision) const
{
    struct Step
    {
        const Node* node;
        QList<const Node*> feeders;
        qsizetype next = 0;
        int level = 0;
    };
    std::vector<Step> steps;
    const auto begin = [&](const Node* node) {
        // Marks the node as begun. Should the walk come back to it before it is finished, it
        // counts as -1 + 1 = 0 and isn't begun again, so the walk ends.
        node->m_levels[global] = {-1, revision};
        steps.push_back({node, node->levelFeeders(global)});
    };
    begin(this);
    while (!steps.empty()) {
        Step& step = steps.back();
        if (step.next == step.feeders.size()) {
            step.node->m_levels[global].value = step.level;
            steps.pop_back();
            continue;
        }
        const Node* feeder = step.feeders[step.next];
        if (feeder->m_levels[global].revision != revision) {
            // begin() may move the vector's storage and leave `step` invalid, so the loop fetches
            // it anew. `next` stays, and the feeder is looked at again once its level is known.
            begin(feeder);
            continue;
        }
        // Feeders of level 0 and 2 take the level to 1 and then to 3; without feeders it stays 0.
        step.level = std::max(step.level, feeder->m_levels[global].value + 1);
        ++step.next;
    }
}

QList<const Node*> Node::levelFeeders(bool global) const
{
    QList<const Node*> feeders;
    for (const Terminal* terminal : m_terminals) {
        if (!terminal->isInput()) continue;
        for (const Terminal* peer : terminal->peers()) {
            const Node* host = peer->hostNode();
            const NodeGraph* graph = host->parentGraph();
            // A feeder without a graph counts only globally. A node without a graph has the local
            // level 0, as howDeepIn() finds null nowhere.
            if (global || (graph && graph->isInsideOf(m_parentGraph))) feeders.append(host);
        }
    }
    return feeders;
}

int Node::howDeepIn(const NodeGraph* graph) const
{
    int depth = 0;
    for (const Node* node = this; node; node = node->parentGraph(), ++depth)
        if (node == graph) return depth;
    return -1;
}

int Node::storeState(QDomDocument& document, QDomElement& parent, bool callbacks, bool embed) const
{
    if (paramContainer()->storeState(document, parent, callbacks, embed) < 0) return -1;
    QDomElement section = parent.lastChildElement();
    return storeStateSpecific(document, section, embed);
}

int Node::loadState(const QDomElement& element)
{
    if (paramContainer()->loadState(element) < 0) return -1;
    return loadStateSpecific(element) < 0 ? -1 : 0;
}

int Node::storeStateSpecific(QDomDocument&, QDomElement&, bool) const
{
    return 0;
}

int Node::loadStateSpecific(const QDomElement&)
{
    return 0;
}

int Node::storeConnections(QDomDocument& document, QDomElement& connections,
                           const StoredNodes& nodes, bool innerOnly) const
{
    const bool mine = nodes.contains(this);
    for (const Terminal* terminal : m_terminals) {
        for (const Terminal* peer : terminal->peers()) {
            const Node* other = peer->hostNode();
            // Each connection turns up at both ends: between nodes 3 and 7, node 3 writes it and
            // node 7 passes. So node_uid1 says nothing about the direction, which connect() finds
            // from the kinds on loading.
            if (m_uid >= other->uid()) continue;
            const bool theirs = nodes.contains(other);
            if (innerOnly ? !(mine && theirs) : !(mine || theirs)) continue;
            QDomElement connection = document.createElement("connection");
            connection.setAttribute("node_uid1", m_uid);
            connection.setAttribute("node_uid2", other->uid());
            connection.setAttribute("terminal1", terminal->name());
            connection.setAttribute("terminal2", peer->name());
            connections.appendChild(connection);
        }
    }
    return 0;
}

int Node::loadConnection(Node* other, const QString& myTerminal, const QString& otherTerminal)
{
    Terminal* own = getTerminal(myTerminal);
    Terminal* peer = own ? other->getTerminal(otherTerminal) : nullptr;
    if (peer) return own->connect(peer);
    qDebug() << "Connection load error: terminal" << (own ? otherTerminal : myTerminal)
             << "not found (" << displayName() << ":" << myTerminal << "->" << other->displayName()
             << ":" << otherTerminal << ")";
    return -1;
}

void Node::setParentGraph(NodeGraph* graph)
{
    // Sent before the change, so subscribers can still read the old parent. The first parent a
    // node gets is not announced.
    if (m_parentGraph) sendNotification(NodeSubscriber::ParentGraphChanged);
    m_parentGraph = graph;
}

NodeGraph* Node::topLevelGraph() const
{
    return m_parentGraph ? m_parentGraph->topLevelGraph() : nullptr;
}

int Node::addTerminal(Terminal* terminal)
{
    if (!terminal) return -1;
    // Files and getTerminal() go by name alone, so a second terminal of the same name could not be
    // reached by it. Only debug builds check this.
    Q_ASSERT(!getTerminal(terminal->name()));
    m_terminals.append(terminal);
    return 0;
}

int Node::removeTerminal(const QString& name)
{
    for (Terminal* terminal : std::as_const(m_terminals)) {
        if (terminal->name() != name) continue;
        // Peers hold plain pointers to the terminal, so the connections must go before it is
        // deleted.
        terminal->disconnectAll();
        m_terminals.removeOne(terminal);
        delete terminal;
        structureChanged();
        return 0;
    }
    return -1;
}

void Node::removeAllTerminals()
{
    if (m_terminals.isEmpty()) return;
    // Disconnects all before deleting any, so the hooks called on the way still find the node's
    // list complete. A second call finds the list empty and does nothing.
    for (Terminal* terminal : std::as_const(m_terminals)) terminal->disconnectAll();
    qDeleteAll(std::exchange(m_terminals, {}));
    structureChanged();
}

bool Node::isInList(const QList<Node*>& nodes) const
{
    return StoredNodes(nodes).contains(this);
}

int Node::move(NodeGraph* target, bool keepUid)
{
    // A graph can't go into itself or into a graph within it. For other nodes toNodeGraph() is
    // null, and isInsideOf() then says no.
    if (!target || !m_parentGraph || target->isInsideOf(toNodeGraph())) return -1;
    if (target == m_parentGraph) return 0;
    m_parentGraph->dropNode(this);
    target->addNode(this, keepUid ? m_uid : -1);
    return 0;
}

// The masks choose the direction: ~0u and 0 give the nodes that feed this one, 0 and ~0u those
// that read from it.
QList<Node*> Node::connectedNodes(unsigned int inputMask, unsigned int outputMask) const
{
    QList<Node*> nodes;
    for (const Terminal* terminal : terminals()) {
        if (!(terminal->inputKinds() & inputMask) && !(terminal->outputKinds() & outputMask))
            continue;
        for (const Terminal* peer : terminal->peers()) nodes.append(peer->hostNode());
    }
    return nodes;
}

/// Collects what the walk upstream from a node's inputs meets first. `fits` looks at the terminal
/// at the other end of a connection.
template <class Fits>
static QList<Node*> nearestNodes(const Node* start, Fits fits)
{
    QList<Node*> found;
    QSet<const Node*> seen{start};
    QList<const Node*> open{start};
    while (!open.isEmpty()) {
        QList<const Node*> further;
        for (const Terminal* terminal : open.takeLast()->terminals()) {
            if (!terminal->isInput()) continue;
            for (const Terminal* peer : terminal->peers()) {
                Node* host = peer->hostNode();
                // The walk stops at what fits. The test is made per connection, so the same node
                // can be found through one output and walked past through another.
                if (fits(peer)) {
                    if (!found.contains(host)) found.append(host);
                } else if (!seen.contains(host)) {
                    seen.insert(host);
                    // Nodes are taken from the end of `open`, so the reversed order makes the
                    // first peer the next: A and B are stored as B, A, and A is taken first.
                    further.prepend(host);
                }
            }
        }
        open += further;
    }
    return found;
}

QList<Node*> Node::getNearestNode(const QString& type) const
{
    const QUuid uuid = uuidFromText(type);
    return nearestNodes(this, [&](const Terminal* peer) {
        const NodeDescriptor* descriptor = peer->hostNode()->descriptor();
        // Without the test for null, a text that is no uuid would match a type whose uuid is null.
        return descriptor->typeId == type || (!uuid.isNull() && descriptor->uuid == uuid);
    });
}

QList<Node*> Node::getNearestNode(int kindMask) const
{
    return nearestNodes(
        this, [&](const Terminal* peer) { return peer->outputKinds() & unsigned(kindMask); });
}

QList<Node*> Node::getSubNodes(bool recursive) const
{
    QList<Node*> nodes = connectedNodes(~0u, 0);
    if (!recursive) return nodes;
    // The loop needs its own list because `nodes` grows meanwhile. If a feeds b and c, and both
    // feed this node, the result is b, c, a, a.
    const QList<Node*> feeders = nodes;
    for (const Node* feeder : feeders) nodes += feeder->getSubNodes(true);
    return nodes;
}

QList<Node*> Node::upstreamNodes() const
{
    QList<Node*> nodes;
    // Two sets, since a node is listed together with the other feeders of its reader but expanded
    // only when its turn comes. Where getSubNodes(true) gives b, c, a, a, this gives b, c, a.
    QSet<const Node*> listed;
    QSet<const Node*> expanded{this};
    std::vector<QList<Node*>> open;
    const auto expand = [&](const Node* node) {
        const QList<Node*> feeders = node->connectedNodes(~0u, 0);
        for (Node* feeder : feeders) {
            if (listed.contains(feeder)) continue;
            listed.insert(feeder);
            nodes.append(feeder);
        }
        open.push_back(feeders);
    };
    expand(this);
    while (!open.empty()) {
        if (open.back().isEmpty()) {
            open.pop_back();
            continue;
        }
        const Node* feeder = open.back().takeFirst();
        if (expanded.contains(feeder)) continue;
        expanded.insert(feeder);
        expand(feeder);
    }
    return nodes;
}

QList<Node*> Node::getSubTree() const
{
    const QList<Node*> upstream = upstreamNodes();
    QSet<const Node*> inner(upstream.begin(), upstream.end());
    inner.insert(this);
    QSet<const Node*> shared;
    QList<const Node*> open;
    const auto share = [&](const Node* node) {
        if (shared.contains(node)) return;
        shared.insert(node);
        open.append(node);
    };
    // A node is shared if one of its readers is neither this node nor upstream of it. If a feeds b
    // and an outsider x, and b feeds this node, then a is shared and only b is returned.
    for (const Node* node : upstream) {
        const QList<Node*> readers = node->connectedNodes(0, ~0u);
        if (std::any_of(readers.begin(), readers.end(),
                        [&](const Node* reader) { return !inner.contains(reader); }))
            share(node);
    }
    // What feeds a shared node is shared too.
    while (!open.isEmpty())
        for (const Node* feeder : open.takeLast()->connectedNodes(~0u, 0)) share(feeder);

    QList<Node*> result;
    for (Node* node : upstream)
        if (!shared.contains(node)) result.append(node);
    return result;
}

QList<Node*> Node::swap(Node* other, bool inputsToo)
{
    for (Terminal* terminal : terminals()) {
        // Terminals pair up by name. A counterpart that is connected already keeps what it has,
        // and this node keeps its own connections there.
        Terminal* counterpart = other->getTerminal(terminal->name());
        if (!counterpart || counterpart->numPeers() || !(inputsToo || terminal->isOutput()))
            continue;
        const QList<Terminal*> peers = terminal->peers();
        for (Terminal* peer : peers) {
            terminal->disconnect(peer);
            counterpart->connect(peer);
        }
    }
    // Worked out after the connections have gone over, so what now feeds only the other node is no
    // longer counted here.
    QList<Node*> result = getSubTree();
    NodeGraph* source = other->parentGraph();
    if (source && m_parentGraph && source != m_parentGraph) {
        for (Node* node : upstreamNodes()) {
            while (node && node->parentGraph() != source) node = node->parentGraph();
            if (node) node->move(m_parentGraph, true);
        }
        if (other->parentGraph() != m_parentGraph) other->move(m_parentGraph, true);
    }
    if (!result.contains(this)) result.append(this);
    return result;
}

} // namespace HVNodes

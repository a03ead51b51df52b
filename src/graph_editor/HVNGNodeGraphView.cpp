#include "graph_editor/HVNGNodeGraphView.h"

#include "graph_editor/HVCmdNodeEdit.h"
#include "graphui/HVParamAtom.h"
#include "nodes/hvn_nodegraph.h"
#include "style/HVStyleValues.h"

#include <QAction>
#include <QBuffer>
#include <QGraphicsPixmapItem>
#include <QUndoStack>

using HVNodes::Node;
using HVNodes::NodeGraph;
using HVNodes::Terminal;

HVNGNodeGraphView::HVNGNodeGraphView(QWidget* parent)
    : QGraphicsView(parent)
{
    setScene(&m_scene);
    setAccessibleName(tr("Diagram of the graph"));
    setFrameStyle(0);
    setMouseTracking(true);
    setAcceptDrops(true);
    setViewportUpdateMode(FullViewportUpdate);
    using View = HVNGNodeGraphView;
    createAction("collapse", tr("Collapse"), &View::collapseAction_triggered);
    createAction("expand", tr("Expand"), &View::expandAction_triggered);
    createAction("delete", tr("Delete"), &View::deleteAction_triggered);
    createAction("reorder", tr("Reorder Nodes"), &View::reorderNodes);
    createAction("breakConnections", tr("Break Connections"),
                 &View::breakConnectionsAction_triggered);
}

HVNGNodeGraphView::~HVNGNodeGraphView()
{
    m_drawn.reset();
    deleteConnections();
    // The scene would delete the pictures, which belong to the nodes' items.
    for (QGraphicsItem* item : m_scene.items())
        if (HVNGNode* node = HVNGNode::of(item)) node->deallocatePixmapItem(&m_scene);
}

QAction* HVNGNodeGraphView::createAction(const QString& key, const QString& text,
                                         void (HVNGNodeGraphView::*slot)())
{
    auto* action = new QAction(text, this);
    connect(action, &QAction::triggered, this, slot);
    m_actions.insert(key, action);
    return action;
}

void HVNGNodeGraphView::setObject(NodeGraph* graph)
{
    m_graph = graph;
    updateGraph();
}

void HVNGNodeGraphView::updateGraph()
{
    m_hover = m_destination = m_menuPlace = {};
    if (m_drawn) m_drawn->hideLine(); // it outlives the others
    deleteConnections();
    for (QGraphicsItem* item : m_scene.items()) {
        HVNGNode* node = HVNGNode::of(item);
        if (!node) continue;
        node->storePixmapSettingsInNode(node->pixmapItem(&m_scene));
        disconnect(node, nullptr, this, nullptr);
        m_scene.removeItem(item);
    }
    m_scene.clear();
    if (m_drawn && m_drawn->sourceNode()) m_drawn->showLine();
    m_selected = nullptr;
    if (!m_graph) return;
    addNodeItems();
    addConnectionItems();
    HVNGNode* last = m_graph->nodes().isEmpty() ? nullptr : HVNGNode::of(m_graph->nodes().last());
    setSelectedNode(m_selected ? m_selected.data() : last);
    computeLayout();
}

void HVNGNodeGraphView::addNodeItems()
{
    bool arePlaced = true;
    for (Node* node : m_graph->nodes()) {
        HVNGNode* item = HVNGNode::of(node);
        if (!item) item = new HVNGNode(node);
        connect(item, &HVParam::addParamUndo, this,
                qOverload<HVParam*, QBuffer*>(&HVNGNodeGraphView::addNodeUndo));
        connect(item, &HVNGNode::ending, this, &HVNGNodeGraphView::forgetNode);
        item->calculateUI();
        QGraphicsPixmapItem* picture = item->pixmapItem(&m_scene);
        if (!picture) picture = item->allocatePixmapItem(&m_scene);
        arePlaced = arePlaced && item->isPositionKnown();
        if (item->isSelected()) m_selected = item;
        item->updatePixmap(picture);
        m_scene.addItem(picture);
    }
    if (!arePlaced) reorderNodes();
}

void HVNGNodeGraphView::addConnectionItems()
{
    for (Node* node : m_graph->nodes()) {
        HVNGNode* source = HVNGNode::of(node);
        for (Terminal* output : source->terminals(true)) {
            for (Terminal* peer : output->peers()) {
                HVNGNode* destination = nodeOfTerminal(peer);
                if (!destination || destination == source) continue;
                auto* connection = new HVNGNodeConnection(&m_scene, source, output);
                source->setHighlightedTerminal(nullptr);
                connection->setConnectedDestination(destination, peer);
                connection->update();
                m_connections.append(connection);
            }
        }
    }
}

void HVNGNodeGraphView::redrawNodes()
{
    if (!m_graph) return;
    for (const Node* node : m_graph->nodes())
        if (HVNGNode* item = HVNGNode::of(node)) item->updatePixmap(&m_scene);
}

HVNGNode* HVNGNodeGraphView::createNode(const QString& type, const QPoint& point)
{
    constexpr QPoint ANYWHERE(300, 300);
    Node* node = m_graph ? m_graph->addNode(type) : nullptr;
    if (!node) return nullptr;
    const QPoint position = point.x() && point.y() ? point : ANYWHERE;
    QMap<QString, QVariant>& data = node->paramContainer()->auxData();
    data["posX"] = double(position.x());
    data["posY"] = double(position.y());
    return new HVNGNode(node);
}

void HVNGNodeGraphView::setSelectedNode(HVNGNode* node)
{
    m_selected = node;
    if (node) {
        node->setSelected(true);
        node->updatePixmap();
    }
    for (const Node* other : m_graph ? m_graph->nodes() : QList<Node*>()) {
        HVNGNode* item = HVNGNode::of(other);
        if (!item || item == node || !item->isSelected()) continue;
        item->setSelected(false);
        item->updatePixmap();
    }
    emit selectedNodeChanged(node);
}

void HVNGNodeGraphView::deleteSelectedNode()
{
    if (!m_selected) return;
    emit deleteNodeFromGraphView(this, m_selected->node());
    m_hover = m_destination = m_menuPlace = {};
    setSelectedNode(nullptr);
}

void HVNGNodeGraphView::addConnection(HVNGNodeConnection* connection)
{
    if (!connection) return;
    if (!m_connections.contains(connection)) m_connections.append(connection);
    connection->showLine();
    if (connection->connect()) return removeEndedConnections();
    m_connections.removeOne(connection);
    connection->hideLine();
    connection->deleteLater();
}

/// An input gives up its old connection for a new one.
void HVNGNodeGraphView::removeEndedConnections()
{
    for (HVNGNodeConnection* connection : QList(m_connections)) {
        const Terminal* source = connection->sourceTerminal();
        if (source->peers().contains(connection->destinationTerminal())) continue;
        m_connections.removeOne(connection);
        if (HVNGNode* node = connection->sourceNode()) node->updatePixmap(&m_scene);
        delete connection;
    }
}

/// A node was deleted; the host may take its time before it calls updateGraph().
void HVNGNodeGraphView::forgetNode(const HVNGNode* node)
{
    if (m_drawn && m_drawn->sourceNode() == node) m_drawn.reset();
    for (HVNGNodeConnection* connection : QList(m_connections)) {
        if (!connection->touches(node)) continue;
        m_connections.removeOne(connection);
        delete connection;
    }
}

void HVNGNodeGraphView::removeConnection(HVNGNodeConnection* connection)
{
    if (!connection) return;
    m_connections.removeOne(connection);
    connection->hideLine();
    connection->disconnect();
}

void HVNGNodeGraphView::updateConnectionsFor(HVNGNode* node)
{
    for (HVNGNodeConnection* connection : std::as_const(m_connections))
        if (connection->touches(node)) connection->update();
}

void HVNGNodeGraphView::deleteConnections()
{
    while (!m_connections.isEmpty()) delete m_connections.takeFirst();
}

HVNGNode* HVNGNodeGraphView::nodeOfTerminal(Terminal* terminal) const
{
    for (const Node* node : m_graph->nodes())
        if (node->terminals().contains(terminal)) return HVNGNode::of(node);
    return nullptr;
}

HVNGNodeConnection* HVNGNodeGraphView::connectionOfTerminal(Terminal* terminal) const
{
    for (HVNGNodeConnection* connection : m_connections)
        if (connection->touches(terminal)) return connection;
    return nullptr;
}

bool HVNGNodeGraphView::isValidSourceTerminal(const Terminal* terminal)
{
    return terminal->isOutput() || terminal->numPeers() == 0;
}

int HVNGNodeGraphView::numberOfConnectedOutputTerminals(const Node* node)
{
    int count = 0;
    for (const Terminal* terminal : node->terminals())
        if (terminal->isOutput()) count += terminal->numPeers();
    return count;
}

void HVNGNodeGraphView::pushEdit(Node* node, QBuffer* state)
{
    std::unique_ptr<QBuffer> before(state);
    NodeGraph* top = node ? node->topLevelGraph() : nullptr;
    if (!top || !top->undoStack()) return;
    top->undoStack()->push(new HVCmdNodeEdit(this, top, node, before.release()));
}

void HVNGNodeGraphView::addNodeUndo(HVParam* panel, QBuffer* state)
{
    pushEdit(static_cast<HVNGNode*>(panel)->node(), state);
}

void HVNGNodeGraphView::addNodeUndo(HVParamAtom* atom, QBuffer* state)
{
    pushEdit(atom->node(), state);
}

void HVNGNodeGraphView::graphHasChanged()
{
    if (m_kind == TopLevelGraph) emit topLevelGraphChanged();
    if (m_kind == ObjectGraph) emit objectGraphChanged();
    if (m_kind == MaterialGraph) emit materialGraphChanged();
}

void HVNGNodeGraphView::collapseAction_triggered()
{
    if (m_selected) emit collapseNodeInGraph(this, m_selected->node());
}

void HVNGNodeGraphView::expandAction_triggered()
{
    if (m_selected) emit expandNodeInGraph(this, m_selected->node());
}

void HVNGNodeGraphView::deleteAction_triggered()
{
    deleteSelectedNode();
}

void HVNGNodeGraphView::breakConnectionsAction_triggered()
{
    const Place place = m_menuPlace;
    if (!place.isTerminal()) return;
    // The host shortens the list of peers while this goes through them.
    for (Terminal* peer : QList(place.terminal->peers())) {
        for (HVNGNodeConnection* connection : QList(m_connections)) {
            if (!connection->touches(place.terminal) || !connection->touches(peer)) continue;
            m_connections.removeOne(connection);
            connection->hideLine();
            emit nodeConnectionChangedInGraphView(this, connection, false);
            delete connection;
            break;
        }
    }
    m_hover = {};
}

void HVNGNodeGraphView::drawBackground(QPainter* painter, const QRectF& rect)
{
    constexpr int GRID = 46;
    painter->fillRect(rect, HVStyleValues::color("HVNodeGraphView.backgroundColor"));
    painter->setPen(HVStyleValues::pen("HVNodeGraphView.gridPen"));
    const QSize size = m_scene.sceneRect().size().toSize();
    for (int x = GRID; x < size.width(); x += GRID) painter->drawLine(x, 0, x, size.height());
    for (int y = GRID; y < size.height(); y += GRID) painter->drawLine(0, y, size.width(), y);
}

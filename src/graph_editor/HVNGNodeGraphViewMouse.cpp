// What the mouse and the keyboard do in a diagram.
#include "graph_editor/HVNGNodeGraphView.h"
#include "nodes/hvn_nodegraph.h"

#include <QAction>
#include <QDataStream>
#include <QGraphicsPixmapItem>
#include <QMenu>
#include <QMimeData>
#include <QMouseEvent>

#include <algorithm>

using HVNodes::Node;
using HVNodes::Terminal;

namespace {

const QString ITEMS = "application/x-qabstractitemmodeldatalist";
const QUuid SCRIPT_NODE("{c1ddf186-9bb1-4894-982d-7f137306138b}");

} // namespace

/// From top to bottom.
QList<HVNGNode*> HVNGNodeGraphView::nodesAt(const QPoint& position) const
{
    QList<HVNGNode*> nodes;
    for (const QGraphicsItem* item : items(position))
        if (HVNGNode* node = HVNGNode::of(item)) nodes.append(node);
    return nodes;
}

HVNGNodeGraphView::Place HVNGNodeGraphView::placeAt(const QPoint& position) const
{
    HVNGNode* node = nodesAt(position).value(0);
    if (!node) return {};
    auto* scene = const_cast<QGraphicsScene*>(&m_scene);
    const QPointF point = mapToScene(position);
    Terminal* input = node->terminalAtPos(scene, point, false);
    return {node, input ? input : node->terminalAtPos(scene, point, true)};
}

void HVNGNodeGraphView::mousePressEvent(QMouseEvent* event)
{
    const QPoint position = event->position().toPoint();
    if (event->button() == Qt::RightButton) showContextMenu(event);
    if (event->button() != Qt::LeftButton) return QGraphicsView::mousePressEvent(event);
    m_drawn.reset();
    m_destination = {};
    m_pressed = nullptr;
    m_hasMoved = false;
    m_pressPosition = position;
    m_hover = placeAt(position);
    if (m_hover.node) {
        if (m_hover.node != m_selected) setSelectedNode(m_hover.node);
        const QPointF corner = m_hover.node->pixmapItem(&m_scene)->pos();
        m_pressOffset = mapToScene(position) - corner;
        if (!m_hover.terminal)
            m_pressed = m_hover.node;
        else if (isValidSourceTerminal(m_hover.terminal))
            startConnection();
        else if (!pickUpConnection())
            return;
    }
    QGraphicsView::mousePressEvent(event);
}

void HVNGNodeGraphView::startConnection()
{
    m_drawn = std::make_unique<HVNGNodeConnection>(&m_scene, m_hover.node, m_hover.terminal);
    m_hover.node->updatePixmap(&m_scene);
}

/// Takes a line off its input and goes on drawing it from the other end. False for a line that
/// leads out of the diagram, which stays.
bool HVNGNodeGraphView::pickUpConnection()
{
    const Place input = m_hover;
    HVNGNodeConnection* connection = connectionOfTerminal(input.terminal);
    if (!connection) return true;
    if (connection->isExternal()) return false;
    m_connections.removeOne(connection);
    m_drawn.reset(connection);
    connection->hideLine();
    emit nodeConnectionChangedInGraphView(this, connection, false);
    if (!m_drawn) return true; // the host deleted a node
    connection->showLine();
    m_destination = input.node ? input : Place();
    connection->setDestination(m_destination.node, m_destination.terminal);
    m_hover = {connection->sourceNode(), connection->sourceTerminal()};
    m_hover.node->setHighlightedTerminal(m_hover.terminal);
    m_hover.node->updatePixmap(&m_scene);
    return true;
}

void HVNGNodeGraphView::mouseMoveEvent(QMouseEvent* event)
{
    const QPoint position = event->position().toPoint();
    if (m_drawn)
        dragConnection(position);
    else if (m_pressed && event->buttons() != Qt::NoButton)
        dragNode(position);
    else
        m_hover = placeAt(position);
    QGraphicsView::mouseMoveEvent(event);
}

void HVNGNodeGraphView::dragConnection(const QPoint& position)
{
    if (!m_drawn->sourceNode()) return m_drawn.reset();
    m_destination = placeAt(position);
    if (m_destination.node == m_drawn->sourceNode()) m_destination = {};
    HVNGNode* node = m_destination.node;
    const Terminal* highlighted = node ? node->highlightedTerminal() : nullptr;
    if (node) node->setHighlightedTerminal(nullptr);
    m_drawn->setDestination(node, m_destination.terminal);
    m_drawn->previewTo(mapToScene(position));
    if (node && node->highlightedTerminal() != highlighted) node->updatePixmap(&m_scene);
}

void HVNGNodeGraphView::dragNode(const QPoint& position)
{
    if (position != m_pressPosition) m_hasMoved = true;
    const QPointF corner = mapToScene(position) - m_pressOffset;
    m_pressed->pixmapItem(&m_scene)->setPos(std::max(corner.x(), 0.0), std::max(corner.y(), 0.0));
    updateConnectionsFor(m_pressed);
}

void HVNGNodeGraphView::mouseReleaseEvent(QMouseEvent* event)
{
    const QPoint position = event->position().toPoint();
    if (event->button() == Qt::LeftButton) {
        if (m_drawn) {
            endConnection();
        } else if (m_hasMoved) {
            if (m_pressed) dropNode(position); // it may have been deleted on the way
        } else if (HVNGNode* node = nodesAt(position).value(0);
                   position == m_pressPosition && node) {
            if (node->checkForUIActionAtPos(&m_scene, mapToScene(position)))
                updateConnectionsFor(node);
        }
        m_pressed = nullptr;
        computeLayout();
    }
    QGraphicsView::mouseReleaseEvent(event);
}

void HVNGNodeGraphView::endConnection()
{
    std::unique_ptr<HVNGNodeConnection> drawn = std::move(m_drawn);
    HVNGNode* source = drawn->sourceNode();
    if (source && m_destination.isTerminal() && drawn->canConnect(m_destination.terminal)) {
        drawn->hideLine();
        emit nodeConnectionChangedInGraphView(this, drawn.release(), true);
        m_hover = {};
    } else if (source) {
        source->setHighlightedTerminal(nullptr);
        source->updatePixmap(&m_scene);
    }
    m_destination = {};
    graphHasChanged();
}

/// A node that was dragged onto a graph may go into it.
void HVNGNodeGraphView::dropNode(const QPoint& position)
{
    for (const HVNGNode* node : nodesAt(position)) {
        if (node == m_pressed) continue;
        if (node->node()->toNodeGraph())
            emit nodeDragAndDrop(this, m_pressed->node(), node->node());
        return;
    }
}

void HVNGNodeGraphView::showContextMenu(QMouseEvent* event)
{
    const Place place = placeAt(event->position().toPoint());
    auto* menu = new QMenu(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    if (place.isTerminal() && place.terminal->numPeers() > 0) {
        m_menuPlace = place;
        menu->addAction(m_actions["breakConnections"]);
    } else if (place.node) {
        setSelectedNode(place.node);
        Node* node = place.node->node();
        m_actions["collapse"]->setEnabled(!node->toNodeGraph());
        m_actions["expand"]->setEnabled(node->toNodeGraph());
        m_actions["delete"]->setEnabled(!node->isStatic());
        if (m_kind != MaterialGraph && !node->isStatic())
            menu->addActions({m_actions["collapse"], m_actions["expand"]});
        menu->addSeparator();
        menu->addAction(m_actions["reorder"]);
        menu->addSeparator();
        menu->addAction(m_actions["delete"]);
    } else if (m_graph || m_kind == TopLevelGraph) {
        menu->addAction(m_actions["reorder"]);
    }
    menu->popup(event->globalPosition().toPoint());
}

/// No key goes any further.
void HVNGNodeGraphView::keyPressEvent(QKeyEvent* event)
{
    const bool isDelete = event->key() == Qt::Key_Backspace || event->key() == Qt::Key_Delete;
    if (isDelete && m_selected && !m_selected->node()->isStatic()) deleteSelectedNode();
}

/// Any program can offer such data: what cannot be read counts as nothing.
HVNGNodeGraphView::Payload HVNGNodeGraphView::payloadOf(const QMimeData* data)
{
    // Roles of one's own begin at 256 in Qt 6 and began at 32 before.
    constexpr int FIRST_ROLES[] = {32, Qt::UserRole};
    QString kind;
    QString value;
    QString extra;
    QDataStream stream(data->data(ITEMS));
    while (!stream.atEnd()) {
        int row = 0;
        int column = 0;
        QMap<int, QVariant> roles;
        stream >> row >> column >> roles;
        if (stream.status() != QDataStream::Ok) return {};
        for (const int first : FIRST_ROLES) {
            if (!roles.contains(first)) continue;
            kind = roles[first].toString();
            value = roles.value(first + 1).toString();
            extra = roles.value(first + 2).toString();
        }
    }
    if (kind == "Insert:NodePath") return {value, extra, {}};
    if (kind == "Insert:TemplateMaterial") return {{}, {}, value};
    return {};
}

void HVNGNodeGraphView::dragEnterEvent(QDragEnterEvent* event)
{
    const bool takesNodes = m_graph || m_kind == TopLevelGraph;
    m_payload = takesNodes ? payloadOf(event->mimeData()) : Payload();
    dragMoveEvent(event);
}

void HVNGNodeGraphView::dragMoveEvent(QDragMoveEvent* event)
{
    if (m_payload.isEmpty())
        event->ignore();
    else
        event->acceptProposedAction();
}

void HVNGNodeGraphView::dropEvent(QDropEvent* event)
{
    event->ignore();
    const QPoint position = mapToScene(event->position().toPoint()).toPoint();
    if (!m_payload.nodePath.isEmpty()) {
        HVNGNode* item = createNode(m_payload.nodePath, position);
        if (!item) return;
        Node* node = item->node();
        if (node->descriptor()->uuid == SCRIPT_NODE && !m_payload.scriptNodeId.isEmpty())
            node->paramContainer()->auxData()["KYXScriptNodeUuid"] = m_payload.scriptNodeId;
        event->acceptProposedAction();
        emit addNodeToGraphView(this, node);
    } else if (!m_payload.material.isEmpty()) {
        emit addMaterialToGraphView(this, m_payload.material);
    }
}

// Where the cards of a diagram stand.
#include "graph_editor/HVNGNodeGraphView.h"
#include "nodes/hvn_nodegraph.h"

#include <QGraphicsPixmapItem>
#include <QMultiMap>

#include <algorithm>

using HVNodes::Node;
using HVNodes::Terminal;

namespace {

constexpr int MARGIN = 20;
constexpr int COLUMN_GAP = 40;
constexpr int ROW_GAP = 20;

/// The values by ascending key, the last inserted first among equal ones.
QList<Node*> sorted(const QList<Node*>& nodes, auto keyOf)
{
    QMultiMap<int, Node*> map;
    for (Node* node : nodes) map.insert(keyOf(node), node);
    return map.values();
}

/// Nodes stand in the order of those that they feed, so that few lines cross.
QList<Node*> firstColumn(const QList<Node*>& nodes, int maximumLevel)
{
    using View = HVNGNodeGraphView;
    QMap<int, QList<Node*>> byLevel;
    for (Node* node : nodes)
        byLevel[View::smallestNodeLevelForRightConnectedNode(node, maximumLevel)].prepend(node);
    QList<Node*> column;
    for (auto entry = byLevel.begin(); entry != byLevel.end(); ++entry) {
        const int level = entry.key();
        const auto index = [level](const Node* node) {
            return View::indexForConnectionToNodeOfLevel(node, level);
        };
        column += entry->size() > 1 ? sorted(*entry, index) : *entry;
    }
    return column;
}

/// What the column before feeds comes first, in its order.
QList<Node*> nextColumn(const QList<Node*>& previous, QList<Node*> nodes)
{
    QList<Node*> column;
    for (const Node* left : previous) {
        const auto isFed = [left](const Node* node) { return left->isConnectedTo(node); };
        std::copy_if(nodes.begin(), nodes.end(), std::back_inserter(column), isFed);
        nodes.removeIf(isFed);
    }
    return column + nodes;
}

} // namespace

int HVNGNodeGraphView::smallestNodeLevelForRightConnectedNode(const Node* node, int level)
{
    for (const Terminal* terminal : node->terminals()) {
        if (!terminal->isOutput()) continue;
        for (const Terminal* peer : terminal->peers())
            level = std::min(level, peer->hostNode()->getLevel(true));
    }
    return level;
}

int HVNGNodeGraphView::indexForConnectionToNodeOfLevel(const Node* node, int level)
{
    for (const Terminal* terminal : node->terminals()) {
        if (!terminal->isOutput()) continue;
        for (const Terminal* peer : terminal->peers()) {
            const Node* fed = peer->hostNode();
            if (fed->getLevel(true) != level) continue;
            int index = 0;
            for (const Terminal* input : fed->terminals()) {
                if (!input->isInput()) continue;
                ++index;
                for (const Terminal* feeder : input->peers())
                    if (feeder->hostNode() == node) return index;
            }
        }
    }
    return 0;
}

void HVNGNodeGraphView::reorderNodes()
{
    if (!m_graph) return;
    m_graph->sortNodes();
    QMap<int, QList<Node*>> levels;
    for (Node* node : m_graph->nodes()) levels[node->getLevel(true)].append(node);
    QList<Node*> column;
    int x = MARGIN;
    for (const QList<Node*>& nodes : std::as_const(levels)) {
        column =
            column.isEmpty() ? firstColumn(nodes, levels.lastKey()) : nextColumn(column, nodes);
        x = placeColumn(column, x);
    }
    computeLayout();
}

/// Returns where the next column begins.
int HVNGNodeGraphView::placeColumn(const QList<Node*>& column, int x)
{
    int next = x;
    int y = MARGIN;
    for (const Node* node : column) {
        HVNGNode* item = HVNGNode::of(node);
        QGraphicsPixmapItem* picture = item ? item->pixmapItem(&m_scene) : nullptr;
        if (!picture) continue;
        const QSize size = picture->boundingRect().size().toSize();
        picture->setPos(x, y);
        updateConnectionsFor(item);
        if (y == MARGIN) next = x + size.width() + COLUMN_GAP;
        y += size.height() + ROW_GAP;
    }
    return next;
}

/// Fits the scene around the cards, and makes it at least as large as what is seen.
void HVNGNodeGraphView::computeLayout()
{
    constexpr int SPACE = 40;
    constexpr int LEAST_HEIGHT = 45;
    const QSize seen = viewport()->size();
    const QRectF cards = m_scene.itemsBoundingRect();
    const int right = int(cards.right());
    const int bottom = int(cards.bottom());
    const bool isTaller = seen.height() > LEAST_HEIGHT && bottom > seen.height();
    const QRectF all(0, 0, right > seen.width() ? right + SPACE : seen.width(),
                     isTaller ? bottom + SPACE : seen.height());
    m_scene.setSceneRect(all);
    setSceneRect(all);
}

void HVNGNodeGraphView::resizeEvent(QResizeEvent* event)
{
    QGraphicsView::resizeEvent(event);
    computeLayout();
}

/*
 * Keeps a tree of objects that mirrors a tree of graphs: making an object makes one for each graph
 * inside, and deleting it takes the inner ones along. The tree is not stored here; each graph
 * points to its object, and all navigation goes through the graphs. The template's uuid is also
 * kept in the graph's parameter data, where a later object for the same graph finds it.
 */
#include "graphui/HVNGObject.h"

#include "graphui/HVTemplate.h"
#include "nodes/hvn_nodegraph.h"

#include <QIcon>
#include <QListWidget>
#include <QSignalBlocker>
#include <QTreeWidget>
#include <QUuid>

using namespace HVNodes;

static constexpr char TEMPLATE_KEY[] = "basedOnTemplateUuid";

static HVNGObject* objectOf(Node* node)
{
    const NodeGraph* graph = node->toNodeGraph();
    return graph ? graph->graphObject() : nullptr;
}

HVNGObject::HVNGObject(NodeGraph* graph)
    : m_graph(graph)
    , m_uuid(QUuid::createUuid().toString())
{
    initGraphRefs();
    m_basedOnTemplateUuid = graph->paramContainer()->auxData().value(TEMPLATE_KEY).toString();
}

void HVNGObject::initGraphRefs()
{
    m_graph->setGraphObject(this);
    // The pointer is not lost: the new object registers with its graph in its own constructor, and
    // deleteNode() finds it there.
    for (Node* node : m_graph->nodes())
        if (NodeGraph* inner = node->toNodeGraph()) new HVNGObject(inner);
}

HVNGObject::~HVNGObject()
{
    // Subscribers hear of the removal while the nodes still exist.
    m_graph->notify(m_graph, NodeSubscriber::NodeRemoved);
    while (!m_graph->nodes().isEmpty()) deleteNode(m_graph->nodes().first());
    m_graph->setGraphObject(nullptr);
    // The graph must not be used after this, since its parent may have destroyed it.
    if (NodeGraph* parent = m_graph->parentGraph()) parent->removeNode(m_graph);
    if (!m_isTemplateBorrowed) delete m_template;
}

void HVNGObject::setBasedOnTemplateUuid(const QString& uuid)
{
    m_basedOnTemplateUuid = uuid;
    m_graph->paramContainer()->auxData().insert(TEMPLATE_KEY, uuid);
}

void HVNGObject::setTemplate(HVTemplate* graphTemplate, bool isBorrowed)
{
    m_template = graphTemplate;
    m_isTemplateBorrowed = isBorrowed;
}

HVNGObject* HVNGObject::getValidTemplateObject() const
{
    for (const NodeGraph* graph = m_graph; graph; graph = graph->parentGraph()) {
        HVNGObject* object = graph->graphObject();
        // A graph without an object ends the search with null, even if one further out has a
        // template.
        if (!object || object->m_template) return object;
    }
    return nullptr;
}

HVTemplate* HVNGObject::getValidTemplate() const
{
    const HVNGObject* object = getValidTemplateObject();
    return object ? object->m_template : nullptr;
}

HVNGObject* HVNGObject::getRootObject() const
{
    const NodeGraph* graph = m_graph;
    // With graph C in B and B in A, the loop goes from C to B and stops, as A has no parent. From
    // A it does not move at all.
    while (graph->parentGraph() && graph->parentGraph()->parentGraph())
        graph = graph->parentGraph();
    return graph->graphObject();
}

QList<HVNGObject*> HVNGObject::getChildObjectList(bool recursive) const
{
    QList<HVNGObject*> objects;
    for (Node* node : m_graph->nodes()) {
        HVNGObject* object = objectOf(node);
        if (!object) continue;
        objects.append(object);
        if (recursive) objects += object->getChildObjectList(true);
    }
    return objects;
}

/// The object of an inner graph takes the graph along.
void HVNGObject::deleteNode(Node* node)
{
    // The object's destructor removes its graph from the parent, which is m_graph. The loop in the
    // destructor above relies on this, as it runs until no node is left.
    if (HVNGObject* object = objectOf(node))
        delete object;
    else
        m_graph->removeNode(node);
}

bool HVNGObject::containsNode(const Node* node, bool recursive) const
{
    // The graph counts as part of itself, also without recursion.
    if (node == m_graph) return true;
    for (Node* own : m_graph->nodes()) {
        if (own == node) return true;
        const HVNGObject* object = recursive ? objectOf(own) : nullptr;
        if (object && object->containsNode(node, true)) return true;
    }
    return false;
}

void HVNGObject::getTotalNodesCount(int& total, int& other) const
{
    // An inner graph counts as a node and its contents are added: three nodes, one of them a graph
    // with two, make 5.
    total += int(m_graph->nodes().size());
    for (const HVNGObject* object : getChildObjectList(false))
        object->getTotalNodesCount(total, other);
}

Node* HVNGObject::getSignatureNode(SignatureNodes which) const
{
    const QList<Node*>& nodes = m_graph->nodes();
    if (which == LastNode) return nodes.isEmpty() ? nullptr : nodes.last();
    if (which != FirstSubGraphNode) return nullptr;
    for (Node* node : nodes)
        if (node->toNodeGraph()) return node;
    return nullptr;
}

void HVNGObject::applyNewMaterialIcon(const QIcon& icon)
{
    for (const std::unique_ptr<QTreeWidgetItem>& item : m_views.trees) {
        if (!item) continue;
        // A new icon makes the view report a changed item, which its listeners could take for an
        // edit by the user. An item outside a tree gives a null widget, which the blocker accepts.
        const QSignalBlocker blocker(item->treeWidget());
        item->setIcon(0, icon);
    }
    if (!m_views.list) return;
    const QSignalBlocker blocker(m_views.list->listWidget());
    m_views.list->setIcon(icon);
    m_views.list->setHidden(false);
}

void HVNGObject::deleteUIItems()
{
    // Inner objects go first: a tree item deletes its child items, so an outer one could otherwise
    // destroy items that inner objects still own.
    for (HVNGObject* object : getChildObjectList(false)) object->deleteUIItems();
    m_views = {};
}

#include "graph_editor/HVCmdNodeEdit.h"

#include "graph_editor/HVNGNodeGraphView.h"
#include "graphui/ParamState.h"
#include "nodes/hvn_nodegraph.h"

#include <QBuffer>
#include <QCoreApplication>

using HVNodes::Node;
using HVNodes::NodeGraph;

HVCmdNodeEdit::HVCmdNodeEdit(HVNGNodeGraphView* view, NodeGraph* graph, Node* node, QBuffer* before)
    : m_view(view)
    , m_graph(graph)
    , m_before(before)
    , m_nodeUid(node->uid())
    , m_parentUid(node->parentGraph()->uid())
{
    setText(node->displayName() + " " + QCoreApplication::translate("HVCmdNodeEdit", "edit"));
}

HVCmdNodeEdit::~HVCmdNodeEdit() = default;

Node* HVCmdNodeEdit::findNode() const
{
    Node* parent = m_graph->findNode(m_parentUid, true);
    const NodeGraph* graph = parent ? parent->toNodeGraph() : nullptr;
    return graph ? graph->findNode(m_nodeUid, true) : nullptr;
}

void HVCmdNodeEdit::load(Node* node, QBuffer* state) const
{
    ParamState::load(node->paramContainer(), state);
    if (HVNGNode* item = HVNGNode::of(node)) item->applyParamStateToUI();
}

void HVCmdNodeEdit::announce(Node* node) const
{
    if (m_view) emit m_view->nodeParameterChanged(m_view, node);
}

void HVCmdNodeEdit::redo()
{
    Node* node = findNode();
    if (!node) return;
    if (m_after)
        load(node, m_after.get());
    else
        m_after.reset(ParamState::store(node->paramContainer()));
    announce(node);
}

void HVCmdNodeEdit::undo()
{
    Node* node = findNode();
    if (!node) return;
    load(node, m_before.get());
    announce(node);
}

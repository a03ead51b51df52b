#pragma once

#include <QPointer>
#include <QUndoCommand>

#include <memory>

class HVNGNodeGraphView;
class QBuffer;

namespace HVNodes {
class Node;
class NodeGraph;
} // namespace HVNodes

/// An edit of a node's parameters. It finds the node by its number, since undoing other steps may
/// have made it anew, and works without the view that it comes from.
class HVCmdNodeEdit : public QUndoCommand
{
public:
    /// Takes the state from before the edit; the first redo() keeps the one after it.
    HVCmdNodeEdit(HVNGNodeGraphView* view, HVNodes::NodeGraph* graph, HVNodes::Node* node,
                  QBuffer* before);
    ~HVCmdNodeEdit() override;

    void undo() override;
    void redo() override;

private:
    HVNodes::Node* findNode() const;
    void load(HVNodes::Node* node, QBuffer* state) const;
    void announce(HVNodes::Node* node) const;

    QPointer<HVNGNodeGraphView> m_view;
    HVNodes::NodeGraph* m_graph;
    std::unique_ptr<QBuffer> m_before;
    std::unique_ptr<QBuffer> m_after;
    int m_nodeUid;
    int m_parentUid;
};

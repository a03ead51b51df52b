#pragma once

#include "hv_utils/hvu_paramcontainer.h"

namespace HVNodes {

class Node;
class NodeGraph;

/// The parameters of a node. Its section in files is named after the node's type.
class NodeParameterContainer : public HVUtils::ParameterContainer
{
public:
    NodeParameterContainer(Node* node, const QString& name, const QString& text);

    Node* node() const { return m_node; }
    QDomElement createXmlSection(QDomDocument& document, bool callbacks, bool embed) const override;

private:
    Node* m_node;
};

/// The parameters of a graph, and the frames at which the graph has keys. Frame operations reach
/// all nodes of the graph, at every depth.
class NodeGraphParameterContainer : public NodeParameterContainer
{
public:
    NodeGraphParameterContainer(NodeGraph* graph, const QString& name, const QString& text);

    int loadState(const QDomElement& section) override;
    bool isKeyframe(int frame) const override { return m_keyframes.contains(frame); }
    QList<int> keyframes() const override { return m_keyframes; }
    int setKeyframeAt(int frame) override;
    int deleteKeyframe(int frame) override;
    /// Takes the nodes' keys along, with their values.
    int moveKeyframe(int from, int to) override;
    int setCurrentFrame(int frame) override;
    QDomElement createXmlSection(QDomDocument& document, bool callbacks, bool embed) const override;

private:
    bool isFrame(int frame) const { return frame >= 0 && frame < numFrames(); }
    void insertKeyframe(int frame);

    NodeGraph* m_graph;
    QList<int> m_keyframes;
};

} // namespace HVNodes

#pragma once

#include "nodes/hvn_graphutils.h"
#include "nodes/hvn_nodegraph.h"

#include <functional>

/// A small family of node types for tests, benchmarks and the fuzzing program.
namespace TestNodes {

/// Kinds of data, as filters use them.
enum Kind { One = 2, Three = 4 };

/// Two colour inputs and one for grey, and outputs of both kinds that feed any number of others.
class TestNode : public HVNodes::Node
{
public:
    explicit TestNode(int uid = -1)
        : Node(uid)
    {
        addTerminal(new HVNodes::Terminal(this, "in", Three, 0, {}));
        addTerminal(new HVNodes::Terminal(this, "in2", Three, 0, {}));
        addTerminal(new HVNodes::Terminal(this, "grey", One, 0, {}));
        addTerminal(new HVNodes::Terminal(this, "out", 0, Three | 1, {}));
        addTerminal(new HVNodes::Terminal(this, "greyOut", 0, One | 1, {}));
        using namespace HVUtils;
        m_params.paramLists().append(
            {"basic",
             true,
             {new NumGroupParameter<float>("amount", "Amount:", &m_params, &amount, 1, 0, 100, 1,
                                           true, 5),
              new NumGroupParameter<int>("cells", "Cells:", &m_params, cells, 3, 0, 9, 1, false, 1),
              new ColorParameter("color", "Colour:", &m_params, &color, 1),
              new StringParameter("text", "Text:", &m_params, nullptr, false, 1)}});
        m_params.paramCallbacks().append({paramChangeCallback<TestNode>, this});
    }
    ~TestNode() override { removeAllTerminals(); }

    static Node* create(int uid) { return new TestNode(uid); }
    static inline const HVNodes::NodeDescriptor type{
        "test.node", QUuid("{11111111-2222-3333-4444-555555555555}"), "Test Node", "", create};
    const HVNodes::NodeDescriptor* descriptor() const override { return &type; }
    void* objectPtr() override { return this; }
    HVUtils::IParameterContainer* paramContainer() override { return &m_params; }
    const HVUtils::IParameterContainer* paramContainer() const override { return &m_params; }
    void paramChanged(HVUtils::Parameter*) override { ++changes; }

    int onConnect(const HVNodes::Terminal* own, const HVNodes::Terminal* peer) override
    {
        return refuses ? -1 : Node::onConnect(own, peer);
    }
    /// As filter nodes do: looks at the other node and changes a parameter.
    int onDisconnect(const HVNodes::Terminal* own, const HVNodes::Terminal* peer) override
    {
        if (!peer->hostNode()->descriptor()->typeId.isEmpty())
            m_params.getParamByName("amount")->setDisplayFlagOne(1);
        return Node::onDisconnect(own, peer);
    }

    float amount = 0;
    int cells[3] = {};
    HVUtils::Color color;
    int changes = 0;
    bool refuses = false;

private:
    HVNodes::NodeParameterContainer m_params{this, "test.node", QString()};
};

/// Survives the emptying of its graph.
class StaticNode : public TestNode
{
public:
    using TestNode::TestNode;

    static Node* create(int uid) { return new StaticNode(uid); }
    static inline const HVNodes::NodeDescriptor type{
        "test.static", QUuid("{22222222-2222-3333-4444-555555555555}"), "Static Node", "", create};
    const HVNodes::NodeDescriptor* descriptor() const override { return &type; }
    bool isStatic() const override { return true; }
};

/// Shows the terminals at its border.
class TestGraph : public HVNodes::NodeGraph
{
public:
    explicit TestGraph(HVNodes::NodeGraph* parent = nullptr)
        : Node(0, "Graph", parent)
        , NodeGraph(parent)
    {
        m_descriptors = types;
    }

    static Node* create(int) { return new TestGraph; }
    static inline const HVNodes::NodeDescriptor type{
        "testgraph", QUuid("{33333333-2222-3333-4444-555555555555}"), "", "", create};
    const HVNodes::NodeDescriptor* descriptor() const override { return &type; }

    static inline const auto types = std::make_shared<const QList<const HVNodes::NodeDescriptor*>>(
        QList<const HVNodes::NodeDescriptor*>{&TestNode::type, &StaticNode::type});
};

/// Has an input and an output of its own when it lies in another graph, as filter graphs do.
class PortGraph : public TestGraph
{
public:
    explicit PortGraph(HVNodes::NodeGraph* parent = nullptr)
        : Node(0, "Graph", parent)
        , TestGraph(parent)
    {
    }
    ~PortGraph() override { removeAllTerminals(); }

    static Node* create(int) { return new PortGraph; }
    static inline const HVNodes::NodeDescriptor type{
        "portgraph", QUuid("{44444444-2222-3333-4444-555555555555}"), "", "", create};
    const HVNodes::NodeDescriptor* descriptor() const override { return &type; }

    void fillTerminals() const override
    {
        if (!parentGraph() || !ownTerminals().isEmpty()) return;
        auto* self = const_cast<PortGraph*>(this);
        self->addTerminal(new HVNodes::Terminal(self, "rgbIn", Three, 0, {}));
        self->addTerminal(new HVNodes::Terminal(self, "rgbOut", 0, Three, {}));
    }
};

inline TestNode* addNode(HVNodes::NodeGraph& graph, int uid = -1)
{
    return static_cast<TestNode*>(graph.addNode(new TestNode, uid));
}

template <class Graph = TestGraph>
Graph* addGraph(HVNodes::NodeGraph& graph)
{
    auto* inner = new Graph;
    graph.addNode(inner);
    return inner;
}

/// Diamonds in a row: each begins and ends with one node, with two between.
inline QList<TestNode*> addDiamonds(HVNodes::NodeGraph& graph, int count)
{
    QList<TestNode*> ends{addNode(graph)};
    for (int i = 0; i < count; ++i) {
        TestNode* end = addNode(graph);
        for (const char* input : {"in", "in2"}) {
            TestNode* middle = addNode(graph);
            middle->connect("in", ends.last(), "out");
            middle->connect("out", end, input);
        }
        ends.append(end);
    }
    return ends;
}

/// A chain, with every tenth node fed by a second way.
inline void addChain(HVNodes::NodeGraph& graph, int count)
{
    QList<TestNode*> chain;
    for (int i = 0; i < count; ++i) {
        chain.append(addNode(graph));
        if (i > 0) chain[i]->connect("in", chain[i - 1], "out");
        if (i % 10 == 9) chain[i]->connect("in2", chain[i - 5], "out");
    }
}

} // namespace TestNodes

/*
 * Checks the behaviour of nodes and graphs in memory: which connections are accepted, how levels
 * and uids are given out, what subscribers hear, and how nodes and keys are moved or removed. Most
 * tests build a small graph, change it step by step and compare return values, 0 for done and -1
 * for refused, with the state that results. The steps of a test build on each other, so later
 * expectations, above all uids and event counts, depend on every call before them.
 */
#include "TestCase.h"

#include "nodes/TestNodes.h"

using namespace HVNodes;
using namespace TestNodes;

namespace {

/// Writes down what it hears.
class Recorder : public NodeSubscriber
{
public:
    void notify(Node* node, Event event) override { events.append({node, event}); }
    // Empties the whole record, even if only the events of one node are asked for; the others are
    // lost. Removed nodes may be gone by now, so their pointers are compared but never followed.
    QList<Event> taken(const Node* of = nullptr)
    {
        QList<Event> result;
        for (const auto& [node, event] : std::exchange(events, {}))
            if (!of || node == of) result.append(event);
        return result;
    }

    QList<std::pair<Node*, Event>> events;
};

QList<int> levels(const QList<Node*>& nodes, bool global)
{
    QList<int> result;
    for (const Node* node : nodes) result.append(node->getLevel(global));
    return result;
}

} // namespace

class NodesTest : public QObject
{
    Q_OBJECT

private slots:
    void connectionsNeedACommonKind()
    {
        TestNode a, b, c;
        QCOMPARE(a.connect("out", &b, "grey"), -1);
        QCOMPARE(a.connect("out", &b, "nothing"), -1);
        QCOMPARE(a.connect("out", &b, "in"), 0);
        Recorder recorder;
        recorder.subscribe(&a);
        recorder.subscribe(&b);
        // Repeating a connection is refused and must not cause any event, not even a disconnect
        // followed by a connect.
        QCOMPARE(a.connect("out", &b, "in"), -1);
        QVERIFY(recorder.taken().isEmpty());
        // An input holds one connection, an output many.
        QCOMPARE(c.connect("out", &b, "in"), 0);
        QCOMPARE(recorder.taken(&a), QList{NodeSubscriber::TerminalDisconnected});
        QVERIFY(!a.isConnectedTo(&b) && b.isConnectedTo(&c));
        QCOMPARE(c.connect(&a), 0);
        // The output of c now leads to b and to a.
        QCOMPARE(c.getTerminal("out")->numPeers(), 2);
        QCOMPARE(c.disconnect(&b), 0);
        QCOMPARE(c.disconnect(&b), -1);
        // The input of b is free again by now, so only this flag can be the cause of the refusal.
        b.refuses = true;
        QCOMPARE(b.connect("in", &c, "out"), -1);
        QVERIFY(!b.isConnectedTo(&c));
    }

    void cyclesAreRefused()
    {
        TestGraph graph;
        TestNode* a = addNode(graph);
        TestNode* b = addNode(graph);
        TestNode* c = addNode(graph);
        a->connect("out", b, "in");
        b->connect("out", c, "in");
        QCOMPARE(c->connect("out", a, "in"), -1);
        // The same ring as above, asked for from the side of the input.
        QCOMPARE(a->connect("in", c, "out"), -1);
        QCOMPARE(b->connect("out", b, "in2"), -1);
        QCOMPARE(a->connect("out", c, "in2"), 0);
        // The level is the longest way from a start: c stays at 2 through b, although it now also
        // hangs directly on a.
        QCOMPARE(levels({a, b, c}, true), QList<int>({0, 1, 2}));
    }

    /// What enters a graph may reach everything inside it, and that may leave it.
    void cyclesThroughGraphsAreRefused()
    {
        TestGraph top;
        auto* inner = addGraph<PortGraph>(top);
        TestNode* before = addNode(top);
        TestNode* after = addNode(top);
        TestNode* inside = addNode(*inner);
        TestNode* beside = addNode(*inner);
        QCOMPARE(inner->connect("rgbIn", before, "out"), 0);
        QCOMPARE(inner->connect("rgbOut", after, "in"), 0);
        QCOMPARE(inside->connect("out", beside, "in"), 0);
        // Closes a ring only through the inner graph: before feeds its port, and its other port
        // feeds after. That inside and beside have no link to the ports makes no difference.
        QCOMPARE(after->connect("out", before, "in"), -1);
        QCOMPARE(after->connect("out", inside, "in"), -1);
        QCOMPARE(inside->connect("out", before, "in"), -1);
        QCOMPARE(inner->connect("rgbOut", inner, "rgbIn"), -1);
        QCOMPARE(levels({before, inner, after}, true), QList<int>({0, 1, 2}));
        // A graph that only shows its border may be left and entered again.
        auto* border = addGraph(top);
        TestNode* first = addNode(*border);
        TestNode* last = addNode(*border);
        QCOMPARE(first->connect("out", after, "in2"), 0);
        // Accepted, since without ports only the real links count: first leads to after and after
        // to last. The next link would close that ring.
        QCOMPARE(after->connect("out", last, "in"), 0);
        QCOMPARE(last->connect("out", first, "in"), -1);
    }

    void levelsFollowEveryChange()
    {
        TestGraph top;
        auto* inner = addGraph(top);
        TestNode* a = addNode(top);
        TestNode* b = addNode(*inner);
        TestNode* c = addNode(*inner);
        a->connect("out", b, "in");
        b->connect("out", c, "in");
        // Global levels count links across the borders of graphs, and the inner graph stands right
        // after a, which feeds it. Local ones see only the node's own graph, so b starts at 0
        // there.
        QCOMPARE(levels({a, b, c, inner}, true), QList<int>({0, 1, 2, 1}));
        QCOMPARE(levels({a, b, c}, false), QList<int>({0, 0, 1}));
        // A change outside of the inner graph moves the levels in it too.
        TestNode* source = addNode(top);
        source->connect("out", a, "in");
        QCOMPARE(levels({a, b, c, inner}, true), QList<int>({1, 2, 3, 2}));
        // The inner graph has the highest level at the top, 2, and is returned.
        QCOMPARE(top.sortNodes(), inner);
    }

    void privateUpstream()
    {
        TestGraph graph;
        TestNode* a = addNode(graph);
        TestNode* b = addNode(graph);
        TestNode* c = addNode(graph);
        TestNode* d = addNode(graph);
        a->connect("out", b, "in");
        b->connect("out", c, "in");
        // Nearest first. Only nodes that feed nothing but this tree belong to it.
        QCOMPARE(c->getSubTree(), QList<Node*>({b, a}));
        a->connect("out", d, "in");
        // Node a now feeds d as well and drops out, so the deletion below takes b alone.
        QCOMPARE(c->getSubTree(), QList<Node*>({b}));
        QCOMPARE(c->getNearestNode("test.node"), QList<Node*>({b}));
        GraphUtils::deleteNodeInFrontOf(c, true);
        QCOMPARE(graph.nodes(), QList<Node*>({a, c, d}));
    }

    void diamondsCostNothing()
    {
        TestGraph graph;
        const QList<TestNode*> ends = addDiamonds(graph, 30);
        // Each diamond adds two levels and three nodes, so 30 of them give 60 and 90. The ways
        // through them double each time, to about a billion, so a search that followed every way
        // would hardly end.
        QCOMPARE(ends.last()->getLevel(true), 60);
        QCOMPARE(ends.last()->getSubTree().size(), 90);
        // Nothing matches, which forces the search through the whole tree.
        QCOMPARE(ends.last()->getNearestNode(One), QList<Node*>());
    }

    void subscribersHearOfAllDepths()
    {
        // Lives longer than the graph, to hear of its destruction.
        Recorder recorder;
        {
            TestGraph top;
            recorder.subscribe(&top);
            auto* inner = addGraph(top);
            TestNode* node = addNode(*inner);
            using Events = QList<NodeSubscriber::Event>;
            QCOMPARE(recorder.taken(node), Events{NodeSubscriber::NodeAdded});
            recorder.subscribe(node);
            recorder.subscribe(node);
            node->sendNotification(NodeSubscriber::ParametersChanged);
            // Twice from the node, as the same subscriber is entered twice, and once from the top
            // graph.
            QCOMPARE(recorder.taken().size(), 3);
            // One call must end both subscriptions: the events below are expected once each, by
            // way of the top graph.
            recorder.unsubscribe(node);
            inner->removeNode(node);
            QCOMPARE(recorder.taken(node),
                     Events({NodeSubscriber::NodeRemoved, NodeSubscriber::NodeDestroyed}));
        }
        QCOMPARE(recorder.taken().size(), 5); // two of the inner graph, three of the outer one
    }

    void uidsComeFromTheTop()
    {
        TestGraph top;
        QCOMPARE(addNode(top)->uid(), 1);
        auto* inner = addGraph(top);
        QCOMPARE(addNode(*inner)->uid(), 3);
        QCOMPARE(addNode(top, 7)->uid(), 7);
        QVERIFY(!top.addNode("unknown"));
        // The uid 7 given above does not move the counter past it; 5 and 6 are still handed out.
        QCOMPARE(top.addNode("test.node")->uid(), 5);
        QCOMPARE(top.addNode(TestNode::type.uuid.toString())->uid(), 6);
        QVERIFY(!top.addNode("11111111-2222-3333-4444-5555555555555")); // one digit too many
        // The graph itself answers to uid 0.
        QCOMPARE(top.findNode(0, false), static_cast<Node*>(&top));
        QCOMPARE(top.findNode(3, true), inner->nodes().first());
        QVERIFY(!top.findNode(3, false));
        QCOMPARE(top.totalNumNodes(), 6);
        Node *first = nullptr, *second = nullptr;
        // One call finds both, although they are in different graphs.
        QVERIFY(top.findNodes(3, 5, &first, &second, true));
        QCOMPARE(first, inner->nodes().first());
    }

    void removalKeepsStaticNodes()
    {
        TestGraph top;
        auto* inner = addGraph(top);
        top.addNode(new TestGraph);
        addNode(top);
        Node* fixed = inner->addNode(new StaticNode);
        // A link to a static node does not protect its neighbour.
        addNode(*inner)->connect(fixed);
        top.removeNodes(false);
        // The inner graph stays because it holds a static node; the empty one goes.
        QCOMPARE(top.nodes(), QList<Node*>{inner});
        QCOMPARE(inner->nodes(), QList<Node*>{fixed});
        top.removeNodes(true);
        QVERIFY(top.nodes().isEmpty());
    }

    void collapseAndExpand()
    {
        TestGraph top;
        TestNode* a = addNode(top);
        TestNode* b = addNode(top);
        TestNode* c = addNode(top);
        a->connect("out", b, "in");
        b->connect("out", c, "in");
        NodeGraph* graph = top.collapse(b);
        QCOMPARE(b->parentGraph(), graph);
        // One step to the new graph and one to the top.
        QCOMPARE(b->howDeepIn(&top), 2);
        QCOMPARE(graph->howDeepIn(graph), 0);
        // The free grey output counts as the end of the last node.
        QCOMPARE(graph->terminals(), QList<Terminal*>({b->getTerminal("in"), b->getTerminal("out"),
                                                       b->getTerminal("greyOut")}));
        // A graph can go neither into itself nor, as below, into one that it contains, or the
        // chain of parents would never end.
        QCOMPARE(top.attach(graph, graph), -1);
        NodeGraph* deeper = graph->addSubGraph();
        QCOMPARE(top.attach(graph, deeper), -1);
        QCOMPARE(top.expand(graph), 0);
        QCOMPARE(b->parentGraph(), static_cast<NodeGraph*>(&top));
        // Neither the way in nor the way out may change the uid or the links. The graph called
        // deeper moves up to the top as well and is still used below.
        QCOMPARE(b->uid(), 2);
        QVERIFY(b->isConnectedTo(a) && b->isConnectedTo(c));
        QCOMPARE(top.attach(a, deeper), 0);
        QCOMPARE(deeper->nodes(), QList<Node*>{a});
    }

    void wiringPassesOverTakenTerminals()
    {
        TestNode a, b;
        QCOMPARE(GraphUtils::connectNodes(&a, &b, false), 0);
        QCOMPARE(GraphUtils::connectNodes(&a, &b, false), 0);
        QVERIFY(b.getTerminal("in")->numPeers() && b.getTerminal("in2")->numPeers());
        // The one output serves in and in2 in turn; with both taken, only the grey pair is left,
        // and after that nothing.
        QCOMPARE(GraphUtils::connectNodes(&a, &b, false), 0); // grey to grey
        QCOMPARE(GraphUtils::connectNodes(&a, &b, false), -1);
        TestNode c;
        // With true a taken input is used all the same, so c pushes a out of the first one.
        QCOMPARE(GraphUtils::connectNodes(&c, &b, true), 0);
        QVERIFY(b.getTerminal("in")->connectedToHost(0) == &c);
    }

    void keysMoveWithTheirValues()
    {
        TestGraph top;
        auto* inner = addGraph(top);
        TestNode* node = addNode(*inner);
        HVUtils::IParameterContainer* keys = top.paramContainer();
        // Frame 100 is out of range, both for a new key and for a moved one.
        QCOMPARE(keys->setKeyframeAt(100), -1);
        QCOMPARE(keys->setKeyframeAt(5), 0);
        QCOMPARE(keys->setKeyframeAt(5), -1);
        QCOMPARE(keys->setCurrentFrame(5), 0);
        node->paramContainer()->setFloatParam("amount", 42);
        QCOMPARE(keys->setKeyframeAt(20), 0);
        keys->setCurrentFrame(20);
        node->paramContainer()->setFloatParam("amount", 7);
        // A key is not moved onto another, which would lose the value 7.
        QCOMPARE(keys->moveKeyframe(5, 20), -1);
        QCOMPARE(keys->moveKeyframe(5, 100), -1);
        QCOMPARE(keys->moveKeyframe(5, 30), 0);
        // The moved key has passed the one at 20, and the list is in order again. The inner graph
        // follows the top one.
        QCOMPARE(keys->keyframes(), QList<int>({20, 30}));
        QCOMPARE(inner->paramContainer()->keyframes(), QList<int>({20, 30}));
        keys->setCurrentFrame(30);
        QCOMPARE(node->amount, 42.0f);
        QCOMPARE(keys->deleteKeyframe(30), 0);
        // The current frame lost its key, so the value of the remaining one at 20 applies.
        QCOMPARE(node->amount, 7.0f);
    }
};

static const TestCase<NodesTest> nodesTest("NodesTest");
#include "NodesTest.moc"

/*
 * Checks the XML form of graphs in both directions: what is stored must load again with the same
 * nodes, links, names and keys, and damaged or too deeply nested input must end in a defined
 * result. Graphs are compared through connections(), which turns their links into sorted text,
 * while small helpers put together the XML for the damaged cases. Stored documents mostly pass
 * through text and the parser before they are loaded, so that losses in writing show up as well.
 */
#include "TestCase.h"

#include "hv_utils/hvu_base64.h"
#include "hv_utils/hvu_xml.h"
#include "nodes/TestNodes.h"

using namespace HVNodes;
using namespace TestNodes;

namespace {

/// The nodes of a graph with their connections, written and parsed again.
QDomDocument stored(const NodeGraph& graph, const QList<Node*>& nodes, bool innerOnly)
{
    // With innerOnly, links to nodes outside of the given list are left out.
    const std::unique_ptr<QDomDocument> document(graph.store(nodes, false, false, innerOnly));
    // Text that cannot be parsed gives an empty document, so the comparisons of the caller fail
    // instead of this function.
    return HVUtils::parsedXml(document->toByteArray(1)).value_or(QDomDocument());
}

QDomDocument stored(const NodeGraph& graph)
{
    return stored(graph, graph.nodes(), true);
}

/// Every connection as "output node.terminal > input node.terminal", sorted.
QStringList connections(const NodeGraph& graph)
{
    QStringList list;
    for (const Node* node : graph.nodes()) {
        // Goes down into inner graphs, so links at every depth are listed.
        if (const NodeGraph* inner = node->toNodeGraph()) list += connections(*inner);
        for (const Terminal* terminal : node->terminals()) {
            // Looking at outputs alone lists each link once. A graph can also show terminals that
            // belong to nodes inside it; the host check skips them here, as they are listed with
            // their own node.
            if (!terminal->isOutput() || terminal->hostNode() != node) continue;
            for (const Terminal* peer : terminal->peers())
                list += QString("%1.%2 > %3.%4")
                            .arg(node->uid())
                            .arg(terminal->name())
                            .arg(peer->hostNode()->uid())
                            .arg(peer->name());
        }
    }
    // Makes the result independent of the order of the nodes, which may differ between two equal
    // graphs.
    list.sort();
    return list;
}

// The type is read from the uuid attribute; the tag name can be anything, as the row "no uids"
// shows.
QByteArray nodeXml(const QByteArray& uid)
{
    return "<test.node uuid='test.node' uid='" + uid + "'/>";
}

// The first uid is the side of the output, the second that of the input.
QByteArray connectionXml(const QByteArray& uid1, const QByteArray& uid2)
{
    return "<connection node_uid1='" + uid1 + "' node_uid2='" + uid2 +
           "' terminal1='out' terminal2='in'/>";
}

QByteArray graphXml(const QByteArray& nodes, const QByteArray& connections = {})
{
    return "<graph><nodes>" + nodes + "</nodes><connections>" + connections +
           "</connections></graph>";
}

int load(NodeGraph& graph, const QByteArray& xml)
{
    const QDomDocument document = HVUtils::parsedXml(xml).value_or(QDomDocument());
    return graph.load(document.documentElement(), true, LoadAllConnections);
}

} // namespace

class GraphXmlTest : public QObject
{
    Q_OBJECT

private slots:
    void graphsComeBackWhole()
    {
        TestGraph a;
        TestNode* source = addNode(a);
        source->setName("Größe 🎨");
        auto* inner = addGraph<PortGraph>(a);
        inner->setName("Inneres");
        TestNode* inside = addNode(*inner);
        TestNode* beside = addNode(*inner);
        TestNode* last = addNode(a);
        source->connect("out", inner, "rgbIn");
        source->connect("out", inside, "in");
        inside->connect("out", beside, "in2");
        last->connect("in", inner, "rgbOut");
        HVUtils::IParameterContainer* keys = a.paramContainer();
        keys->setKeyframeAt(3);
        keys->setKeyframeAt(8);
        // The amount is set at key 8 only. Key 3 keeps the default of 1, so the two values read
        // back below show that both keys were stored.
        keys->setCurrentFrame(8);
        inside->paramContainer()->setFloatParam("amount", 12.5f);
        const QDomDocument document = stored(a);
        QCOMPARE(document.doctype().name(), "HalvornGraphNode");
        // Nested nodes count too: three at the top and two in the inner graph.
        QCOMPARE(document.documentElement().attribute("num_nodes"), "5");

        // The root may be of another class than the graph that was stored.
        PortGraph b;
        QCOMPARE(b.load(document.documentElement(), true, LoadAllConnections), 0);
        QCOMPARE(connections(b), connections(a));
        QCOMPARE(connections(b).size(), 4);
        QCOMPARE(b.findNode(source->uid(), true)->name(), "Größe 🎨");
        QCOMPARE(b.findNode(last->uid(), true)->name(), "Test Node");
        Node* loadedGraph = b.findNode(inner->uid(), true);
        QCOMPARE(loadedGraph->name(), "Inneres");
        QCOMPARE(loadedGraph->paramContainer()->keyframes(), QList<int>({3, 8}));
        HVUtils::IParameterContainer* loaded = b.findNode(inside->uid(), true)->paramContainer();
        QCOMPARE(loaded->getFloatParam("amount"), 12.5f);
        loaded->setCurrentFrame(3);
        QCOMPARE(loaded->getFloatParam("amount"), 1.0f);
        // Loaded uids must move the counter on, or the next new node would get one that is taken.
        QVERIFY(b.getUid() > last->uid());
    }

    void copiesConnectAmongThemselves()
    {
        TestGraph a;
        // The two nodes get uids 1 and 2, which are still in use when the copies are loaded into
        // the same graph.
        addNode(a)->connect(addNode(a));
        const QDomDocument document = stored(a);
        QList<Node*> loaded;
        QMap<int, int> uids;
        for (int i = 0; i < 2; ++i) {
            loaded.clear();
            QCOMPARE(a.load(document.documentElement(), false, LoadNewConnections, &loaded, &uids),
                     0);
            QVERIFY(loaded[0]->isConnectedTo(loaded[1]));
            // The map leads from the uid in the file to the new one. It is not cleared between the
            // rounds, so the second load has to overwrite the entry of the first.
            QCOMPARE(uids.value(1), loaded[0]->uid());
        }
        // The original link and one for each copy; none may run between a copy and an original.
        QCOMPARE(connections(a).size(), 3);
    }

    void partsKeepTheirLinksOutside()
    {
        TestGraph graph;
        TestNode* a = addNode(graph);
        TestNode* b = addNode(graph);
        TestNode* c = addNode(graph);
        a->connect("out", b, "in");
        b->connect("out", c, "in");
        const auto countOf = [](const QDomDocument& document) {
            return document.elementsByTagName("connection").size();
        };
        QCOMPARE(countOf(stored(graph, {b}, true)), 0);
        const QDomDocument part = stored(graph, {b}, false);
        QCOMPARE(countOf(part), 2);
        // The copy of b gets no links, because a and c were not loaded along with it. Only the two
        // old links remain.
        graph.load(part.documentElement(), false, LoadNewConnections);
        QCOMPARE(connections(graph).size(), 2);
        QList<Node*> loaded;
        graph.load(part.documentElement(), false, LoadAllConnections, &loaded);
        // Now the uids of a and c are looked up in the graph. An input holds one link, so the copy
        // takes c away from b, while the output of a can serve both.
        QVERIFY(loaded[0]->isConnectedTo(a) && loaded[0]->isConnectedTo(c));
        QVERIFY(!b->isConnectedTo(c));
    }

    void damagedGraphs_data()
    {
        QTest::addColumn<QByteArray>("xml");
        QTest::addColumn<int>("result");
        QTest::addColumn<int>("nodes");
        QTest::addColumn<int>("links");
        const auto row = [](const char* name, const QByteArray& xml, int result, int nodes,
                            int links) { QTest::newRow(name) << xml << result << nodes << links; };
        const QByteArray two = nodeXml("1") + nodeXml("2");
        const QByteArray link = connectionXml("1", "2");
        row("fine", graphXml(two, link), 0, 2, 1);
        row("no nodes", "<graph/>", 0, 0, 0);
        // A result of -1 does not undo the load: nodes read before the bad entry stay in the
        // graph.
        row("comment among the nodes", graphXml(nodeXml("1") + "<!-- x -->"), -1, 1, 0);
        row("comment among the connections", graphXml(two, "<!-- x --><x/>" + link), 0, 2, 1);
        row("no type", graphXml(nodeXml("1") + "<test.node/>"), -1, 1, 0);
        row("unknown type", graphXml("<a uuid='nothing'/>"), -1, 0, 0);
        row("unknown uid", graphXml(two, connectionXml("1", "3")), -1, 2, 0);
        row("to itself", graphXml(two, connectionXml("1", "1")), -1, 2, 0);
        row("no terminal", graphXml(two, "<connection node_uid1='1' node_uid2='2'/>"), -1, 2, 0);
        // A link that is there already, or one that would close a ring, is dropped without making
        // the load fail, unlike one with an unknown uid or without terminals.
        row("twice", graphXml(two, link + link), 0, 2, 1);
        row("loop", graphXml(two, link + connectionXml("2", "1")), 0, 2, 1);
        row("no uids", graphXml("<a uuid='test.node'/><b uuid='test.node'/>"), 0, 2, 0);
        row("largest uid", graphXml(nodeXml("2147483647") + nodeXml("2147483646")), 0, 2, 0);
        // Above 2147483645 an int has room for two more uids, but the node without one and the
        // five added by the test need six. Counting up is not enough; free numbers further down
        // must be found.
        row("uids used up", graphXml(nodeXml("2147483645") + two + nodeXml("")), 0, 4, 0);
    }

    void damagedGraphs()
    {
        QFETCH(QByteArray, xml);
        TestGraph graph;
        QTEST(load(graph, xml), "result");
        QTEST(graph.totalNumNodes(), "nodes");
        QTEST(int(connections(graph).size()), "links");
        QSet<int> uids;
        // New nodes must get free uids even after a failed load or when the largest ones are
        // taken.
        for (int i = 0; i < 5; ++i) addNode(graph);
        for (const Node* node : graph.nodes()) uids.insert(node->uid());
        QCOMPARE(uids.size(), graph.nodes().size());
    }

    void deeplyNestedGraphsAreRefused()
    {
        // The root is not counted as depth, hence one more repetition: nested(1) is a graph within
        // the root.
        const auto nested = [](int depth) {
            return QByteArray("<graph><nodes>").repeated(depth + 1) +
                   QByteArray("</nodes></graph>").repeated(depth + 1);
        };
        TestGraph graph;
        QCOMPARE(load(graph, nested(NodeGraph::MAXIMUM_DEPTH + 1)), -1);
        // Unlike other failures, this one leaves nothing behind.
        QVERIFY(graph.nodes().isEmpty());
        QCOMPARE(load(graph, nested(NodeGraph::MAXIMUM_DEPTH)), 0);
        QCOMPARE(graph.totalNumNodes(), NodeGraph::MAXIMUM_DEPTH);
    }

    void hooksSeeEveryNode()
    {
        TestGraph graph;
        addNode(*addGraph(graph))->setName("a");
        QStringList seen;
        const NodeGraphStoreCallback storeHook(
            &graph,
            [](const NodeGraph*, const Node* node, QDomDocument&, QDomElement& element,
               void* data) {
                // The hook is called without a node when a graph itself is written. The inner
                // graph therefore shows up twice, as "-" for itself and as "Graph" for its place
                // among the nodes of the outer one, and the contents come before their container.
                static_cast<QStringList*>(data)->append(node ? node->name() : "-");
                element.setAttribute("mine", "1");
            },
            &seen);
        const std::unique_ptr<QDomDocument> document(graph.store(graph.nodes(), true, false, true));
        QCOMPARE(seen, QStringList({"a", "-", "Graph", "-"}));
        seen.clear();
        const NodeGraphLoadCallback loadHook(
            &graph,
            [](NodeGraph*, Node* node, const QDomElement& element, void* data) {
                static_cast<QStringList*>(data)->append((node ? "node " : "graph ") +
                                                        element.attribute("mine"));
            },
            &seen);
        graph.load(document->documentElement(), false, LoadAllConnections);
        // The attribute set by the first hook comes back through the document. Loading makes three
        // calls where storing made four, those for graphs first.
        QCOMPARE(seen, QStringList({"graph 1", "graph 1", "node 1"}));
    }
};

static const TestCase<GraphXmlTest> graphXmlTest("GraphXmlTest");
#include "GraphXmlTest.moc"

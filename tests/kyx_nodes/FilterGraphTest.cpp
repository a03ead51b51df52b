#include "NodeRig.h"
#include "TestCase.h"

#include <QDomDocument>

using namespace HVKYXNodes;

class FilterGraphTest : public QObject
{
    Q_OBJECT

private slots:
    void sharesItsTypes();
    void keepsSettings();
    void showsFourTerminalsInside();
    void settlesWhatANodeGives();
    void storesWhatANodeGives();
    void collapsedNodesGoOnWorking();
    void onlyOneResultReadsTheOriginal();
};

static TestCase<FilterGraphTest> test("FilterGraphTest");

/// The kinds that a node of the type "const" offers.
static unsigned int offered(const HVNodes::Node* node)
{
    return node->getTerminal("out")->outputKinds();
}

void FilterGraphTest::sharesItsTypes()
{
    KYXNodeGraph graph;
    const KYXNodeGraph inner(&graph);
    QCOMPARE(inner.descriptors(), graph.descriptors());
    QCOMPARE(graph.availableNode(0)->typeId, "orgimage");
    const QString uuid = "{262aed10-f3a4-4e4a-b535-de2ed9d10c3d}";
    QCOMPARE(graph.addNode(uuid)->descriptor(), graph.addNode("operator.levels")->descriptor());
    QCOMPARE(graph.enumerateNodes(QDir::tempPath()), 0);
    QTest::ignoreMessage(QtWarningMsg, "Node enumeration can be called from root graph only.");
    QCOMPARE(KYXNodeGraph(&graph).enumerateNodes(QDir::tempPath()), -1);
}

void FilterGraphTest::keepsSettings()
{
    KYXNodeGraph graph;
    QCOMPARE(graph.settings().opacity, 100);
    graph.paramContainer()->setListParam("blendMode", 14);
    graph.paramContainer()->setIntParam("opacity", 30);
    const std::unique_ptr<QDomDocument> document(graph.store({}, false, false, false));
    QDomElement section = document->createElement("section");
    graph.paramContainer()->storeState(*document, section, false, false);
    KYXNodeGraph loaded;
    loaded.load(section.firstChildElement(), true, HVNodes::LoadAllConnections);
    QCOMPARE(loaded.settings().blendMode, 14);
    QCOMPARE(loaded.settings().opacity, 30);
}

void FilterGraphTest::showsFourTerminalsInside()
{
    KYXNodeGraph graph;
    graph.setUp(NodeRig::flat(4, 4, 0));
    QCOMPARE(graph.numTerminals(), 0);
    const HVNodes::Node* inner = graph.addSubGraph();
    QStringList names;
    for (const HVNodes::Terminal* terminal : inner->terminals()) names.append(terminal->name());
    QCOMPARE(names, QStringList({"rgbIn", "alphaIn", "rgbOut", "alphaOut"}));
}

void FilterGraphTest::collapsedNodesGoOnWorking()
{
    NodeRig rig("operator.bilateral"); // has to know the size of the image
    const QImage result = rig.feed("in", 0x102030).run("out");
    HVNodes::NodeGraph* inner = rig.graph.collapse(rig.node);
    QCOMPARE(rig.run("out"), result);
    rig.source()->connect("rgb", inner, "rgbIn");
    QCOMPARE(rig.run("out"), result);

    // What was fed from outside forgets it, since that may go.
    HVNodes::Node* feeder = rig.graph.addNode("generator.const");
    NodeRig::connect(feeder, "out", inner, "rgbIn");
    auto* source = dynamic_cast<NodeOriginalImage*>(
        inner->findFirstNode(NodeOriginalImage::m_descriptor.uuid, false));
    QVERIFY(source->outerRgb());
    rig.graph.removeNode(feeder);
    QVERIFY(!source->outerRgb());

    // The inner graph's original and result would take the place of the outer ones.
    rig.graph.expand(inner);
    QCOMPARE(rig.graph.findNode(NodeOriginalImage::m_descriptor.uuid.toString(), nullptr, true), 1);
    for (int i = 0; i < 2; ++i) {
        QCOMPARE(rig.graph.filter(nullptr), 0);
        QCOMPARE(rig.graph.resultImage(), result);
    }
}

void FilterGraphTest::onlyOneResultReadsTheOriginal()
{
    KYXNodeGraph graph;
    graph.setUp(NodeRig::flat(4, 4, 0x102030));
    QCOMPARE(graph.filter(nullptr), 0);
    auto* first = dynamic_cast<NodeFilteredImage*>(
        graph.findFirstNode(NodeFilteredImage::m_descriptor.uuid, false));
    QCOMPARE(first->getSample3({0, 0}), 0x102030u);

    // Another one takes its place, and the original may be deleted then.
    HVNodes::Node* source = graph.findFirstNode(NodeOriginalImage::m_descriptor.uuid, false);
    NodeRig::connect(source, "rgb", graph.addNode("filtimage"), "rgb");
    graph.dropNode(first);
    graph.addNode(first);
    QCOMPARE(graph.filter(nullptr), 0);
    QCOMPARE(first->getSample3({0, 0}), 0x808080u);
}

void FilterGraphTest::settlesWhatANodeGives()
{
    KYXNodeGraph graph;
    HVNodes::Node* source = graph.addNode("generator.const");
    HVNodes::Node* colours = graph.addNode("operator.rgba");
    QCOMPARE(offered(source), unsigned(Either | Many));
    NodeRig::connect(source, "out", colours, "rgb");
    QCOMPARE(offered(source), unsigned(Colour | Many));
    QVERIFY(source->connect("out", colours, "alpha") < 0);
    source->getTerminal("out")->disconnectAll();
    QCOMPARE(offered(source), unsigned(Either | Many));
    // From the other end.
    QCOMPARE(colours->connect("alpha", source, "out"), 0);
    QCOMPARE(offered(source), unsigned(Grey | Many));
}

void FilterGraphTest::storesWhatANodeGives()
{
    KYXNodeGraph graph;
    HVNodes::Node* source = graph.addNode("generator.const");
    NodeRig::connect(source, "out", graph.addNode("operator.rgba"), "alpha");
    QDomDocument document;
    QDomElement parent = document.createElement("nodes");
    source->storeState(document, parent, false, false);
    const QDomElement flags = parent.firstChildElement().firstChildElement("termflags");
    QCOMPARE(flags.attribute("out"), "3");
    QVERIFY(!flags.hasAttribute("in"));
    HVNodes::Node* loaded = graph.addNode("generator.const");
    loaded->loadState(parent.firstChildElement());
    QCOMPARE(offered(loaded), unsigned(Grey | Many));
}

#include "FilterGraphTest.moc"

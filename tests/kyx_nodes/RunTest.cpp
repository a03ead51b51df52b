#include "NodeRig.h"
#include "TestCase.h"
#include "kyx_nodes/TestFilterNodes.h"
#include "kyx_nodes/hvkn_filterthread.h"

#include <QDomDocument>
#include <QThread>

#include <atomic>

using namespace HVKYXNodes;
using namespace TestNodes;

class RunTest : public QObject
{
    Q_OBJECT

private slots:
    void freshGraphGivesTheImage();
    void refusesOtherFormats();
    void disabledGraphGivesTheImage();
    void blendsAsNodeOfAnotherGraph_data();
    void blendsAsNodeOfAnotherGraph();
    void storedSubGraphWorks();
    void failsWithoutInput();
    void asksChainsOnlyOnce();
    void asksNeighboursOnlyOnce();
    void worksOnEachRowOnce();
    void rowsMayRunOutOfMemory();
    void cancelsSoon();
    void cancelsWithoutWarning();
    void refusesDeepGraphs();
    void masks();
    void previews();

private:
    static HVNodes::Node* sinkOf(KYXNodeGraph& graph)
    {
        return graph.findFirstNode(NodeFilteredImage::m_descriptor.uuid, false);
    }
    static HVNodes::Node* sourceOf(KYXNodeGraph& graph)
    {
        return graph.findFirstNode(NodeOriginalImage::m_descriptor.uuid, false);
    }
    /// Puts the nodes one after another between the original and the result.
    static void chain(KYXNodeGraph& graph, const QList<HVNodes::Node*>& nodes,
                      const QList<const char*>& inputs)
    {
        HVNodes::Node* last = sourceOf(graph);
        for (HVNodes::Node* node : nodes) {
            for (const char* input : inputs)
                NodeRig::connect(last, last == sourceOf(graph) ? "rgb" : "out", node, input);
            last = node;
        }
        NodeRig::connect(last, "out", sinkOf(graph), "rgb");
    }
};

static TestCase<RunTest> test("RunTest");

void RunTest::freshGraphGivesTheImage()
{
    KYXNodeGraph graph;
    const QImage image = NodeRig::varied(300, 40);
    QCOMPARE(graph.setUp(image), 0);
    Observer observer;
    QCOMPARE(graph.filter(&observer), 0);
    QCOMPARE(graph.resultImage(), image);
    QCOMPARE(observer.starts, 1);
    QCOMPARE(observer.ends, 2);
    QVERIFY(qAbs(observer.done - 1.0) < 0.001);

    const QImage shown = graph.resultImage();
    const QImage smaller = NodeRig::flat(20, 10, 0x123456).convertToFormat(QImage::Format_RGB32);
    QCOMPARE(graph.setUp(smaller), 0);
    QCOMPARE(graph.filter(nullptr), 0);
    QCOMPARE(graph.resultImage().size(), QSize(20, 10));
    QCOMPARE(graph.resultImage().pixel(19, 9), 0xFF123456);
    QCOMPARE(shown, image);
}

void RunTest::refusesOtherFormats()
{
    KYXNodeGraph graph;
    const QImage image = NodeRig::varied(10, 10);
    graph.setUp(image);
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("illegal format"));
    QCOMPARE(graph.setUp(image.convertToFormat(QImage::Format_Indexed8)), -1);
    QCOMPARE(graph.sourceImage(), image);
}

void RunTest::disabledGraphGivesTheImage()
{
    const QImage image = NodeRig::varied(30, 30);
    NodeRig rig("operator.inversion", image);
    rig.feedImage("inRgb");
    QVERIFY(rig.run("outRgb") != image);
    rig.graph.paramContainer()->setIntParam("disable", 1);
    QCOMPARE(rig.run("outRgb"), image);
}

void RunTest::blendsAsNodeOfAnotherGraph_data()
{
    QTest::addColumn<int>("mode");
    QTest::addColumn<int>("opacity");
    QTest::addColumn<unsigned int>("result");
    // The original is 0x4080C0, the inner result 0xA4BC84.
    QTest::newRow("normal") << 0 << 100 << 0xA4BC84u;
    QTest::newRow("normal 40") << 0 << 40 << 0x6898A8u;
    QTest::newRow("multiply") << 2 << 100 << 0x295E63u;
    QTest::newRow("colour burn") << 3 << 100 << 0x005285u;
    QTest::newRow("linear burn") << 4 << 100 << 0x003D45u;
    QTest::newRow("screen") << 6 << 100 << 0xBBDEE1u;
    QTest::newRow("colour dodge") << 7 << 100 << 0xB3FFFFu;
    QTest::newRow("linear dodge") << 8 << 100 << 0xE4FFFFu;
    QTest::newRow("difference") << 14 << 100 << 0x643C3Cu;
}

void RunTest::blendsAsNodeOfAnotherGraph()
{
    QFETCH(int, mode);
    QFETCH(int, opacity);
    QFETCH(unsigned int, result);
    KYXNodeGraph graph;
    graph.setUp(NodeRig::flat(200, 3, 0x4080C0));
    auto* inner = dynamic_cast<KYXNodeGraph*>(graph.addSubGraph());
    graph.setUp(graph.sourceImage());
    HVNodes::Node* shift = inner->addNode("operator.rgba");
    shift->paramContainer()->setIntParam("Red", 100);
    shift->paramContainer()->setIntParam("Green", 60);
    shift->paramContainer()->setIntParam("Blue", -60);
    NodeRig::connect(sourceOf(*inner), "rgb", shift, "rgb");
    NodeRig::connect(shift, "out rgb", sinkOf(*inner), "rgb");
    inner->paramContainer()->setListParam("blendMode", mode);
    inner->paramContainer()->setIntParam("opacity", opacity);
    NodeRig::connect(sourceOf(graph), "rgb", inner, "rgbIn");
    NodeRig::connect(inner, "rgbOut", sinkOf(graph), "rgb");
    QCOMPARE(graph.filter(nullptr), 0);
    QCOMPARE(QString::number(graph.resultImage().pixel(150, 2) & 0xFFFFFF, 16),
             QString::number(result, 16));
}

void RunTest::storedSubGraphWorks()
{
    const QImage image = NodeRig::varied(50, 5);
    KYXNodeGraph graph;
    graph.setUp(image);
    auto* inner = dynamic_cast<KYXNodeGraph*>(graph.addSubGraph());
    graph.setUp(image);
    HVNodes::Node* first = graph.addNode("operator.inversion");
    HVNodes::Node* second = inner->addNode("operator.rgba");
    second->paramContainer()->setIntParam("Red", 40);
    NodeRig::connect(sourceOf(graph), "rgb", first, "inRgb");
    NodeRig::connect(first, "outRgb", inner, "rgbIn");
    NodeRig::connect(sourceOf(*inner), "rgb", second, "rgb");
    NodeRig::connect(second, "out rgb", sinkOf(*inner), "rgb");
    NodeRig::connect(inner, "rgbOut", sinkOf(graph), "rgb");
    QCOMPARE(graph.filter(nullptr), 0);
    const QRgb source = image.pixel(20, 2);
    QCOMPARE(qRed(graph.resultImage().pixel(20, 2)), std::min(255, 255 - qRed(source) + 40));

    const std::unique_ptr<QDomDocument> document(graph.store(graph.nodes(), false, false, false));
    KYXNodeGraph loaded;
    QCOMPARE(loaded.load(document->documentElement(), true, HVNodes::LoadAllConnections), 0);
    loaded.setUp(image);
    QCOMPARE(loaded.filter(nullptr), 0);
    QCOMPARE(loaded.resultImage(), graph.resultImage());
}

void RunTest::failsWithoutInput()
{
    KYXNodeGraph graph;
    graph.setUp(NodeRig::varied(10, 10));
    sinkOf(graph)->getTerminal("rgb")->disconnectAll();
    QTest::ignoreMessage(QtWarningMsg,
                         "NodeFilteredImage error: the input RGB terminal is not "
                         "connected, therefore the filtered image cannot be produced");
    QTest::ignoreMessage(QtWarningMsg, "KYXNodeGraph error: one of the nodes onFilterStart() "
                                       "failed, filtering aborted");
    QCOMPARE(graph.filter(nullptr), -1);
}

void RunTest::asksChainsOnlyOnce()
{
    KYXNodeGraph graph;
    graph.setUp(NodeRig::varied(300, 20));
    QList<HVNodes::Node*> nodes;
    for (int i = 0; i < 40; ++i) nodes.append(graph.addNode("test.doubling"));
    chain(graph, nodes, {"first", "second"});
    QCOMPARE(graph.filter(nullptr), 0);
    QCOMPARE(dynamic_cast<Doubling*>(nodes.first())->asked, 300 * 20);
}

void RunTest::asksNeighboursOnlyOnce()
{
    KYXNodeGraph graph;
    graph.setUp(NodeRig::varied(300, 100));
    auto* counter = dynamic_cast<Doubling*>(graph.addNode("test.doubling"));
    HVNodes::Node* square = graph.addNode("test.square");
    NodeRig::connect(sourceOf(graph), "rgb", counter, "first");
    NodeRig::connect(counter, "out", square, "in");
    NodeRig::connect(square, "out", sinkOf(graph), "rgb");
    QCOMPARE(graph.filter(nullptr, 1), 0);
    QCOMPARE(counter->asked, 300 * 100);
    const QImage rows = graph.resultImage();
    QCOMPARE(graph.filter(nullptr, 1, true), 0);
    QCOMPARE(graph.resultImage(), rows);
}

void RunTest::worksOnEachRowOnce()
{
    for (const int threads : {0, 1, 3, 5}) {
        std::vector<std::atomic<int>> visits(997);
        // Threads that are done early take over rows of the last one.
        const auto visit = [&](int y) {
            if (y > 900) QThread::usleep(50);
            ++visits[y];
        };
        QCOMPARE(forEachRow(997, nullptr, visit, threads), 0);
        for (const auto& count : visits) QCOMPARE(count.load(), 1);
    }
    QCOMPARE(forEachRow(0, nullptr, [](int) { QFAIL("There is no row"); }), 0);
}

void RunTest::rowsMayRunOutOfMemory()
{
    std::atomic<int> rows = 0;
    const auto fail = [&](int) {
        ++rows;
        throw std::bad_alloc();
    };
    QVERIFY_THROWS_EXCEPTION(std::bad_alloc, forEachRow(10'000, nullptr, fail));
    QVERIFY(rows <= QThread::idealThreadCount());
}

void RunTest::cancelsSoon()
{
    KYXNodeGraph graph;
    graph.setUp(NodeRig::varied(4000, 3000));
    QList<HVNodes::Node*> nodes;
    // No machine has the memory to keep the samples of all, so that some ask for theirs again.
    for (int i = 0; i < KYXNodeGraph::MAXIMUM_LEVELS - 2; ++i)
        nodes.append(graph.addNode("test.square"));
    chain(graph, nodes, {"in"});
    Observer observer(100);
    QCOMPARE(graph.filter(&observer), 0);
    // The whole image would take minutes.
    QVERIFY2(observer.elapsed() < ENDLESS, QByteArray::number(observer.elapsed()));
    QVERIFY(observer.done < 1);
}

/// A run that nobody wants any more before its first pixel has not failed.
void RunTest::cancelsWithoutWarning()
{
    struct Cancelled : HVUtils::StatusObserver
    {
        bool cancelationRequested() override { return true; }
    } observer;
    KYXNodeGraph graph;
    graph.setUp(NodeRig::varied(10, 10));
    QTest::failOnWarning(QRegularExpression("."));
    QCOMPARE(graph.filter(&observer), -1);
}

void RunTest::refusesDeepGraphs()
{
    KYXNodeGraph graph;
    graph.setUp(NodeRig::varied(30, 30));
    QList<HVNodes::Node*> nodes;
    // With the original and the result.
    for (int i = 0; i < KYXNodeGraph::MAXIMUM_LEVELS - 2; ++i)
        nodes.append(graph.addNode("test.square"));
    chain(graph, nodes.mid(0, 1), {"in"});
    for (int i = 1; i < nodes.size(); ++i) NodeRig::connect(nodes[i - 1], "out", nodes[i], "in");
    NodeRig::connect(nodes.last(), "out", sinkOf(graph), "rgb");
    QCOMPARE(graph.filter(nullptr), 0);

    HVNodes::Node* more = graph.addNode("test.doubling");
    NodeRig::connect(nodes.last(), "out", more, "first");
    NodeRig::connect(more, "out", sinkOf(graph), "rgb");
    QTest::ignoreMessage(QtWarningMsg,
                         "KYXNodeGraph error: more than 1000 nodes follow one another");
    QCOMPARE(graph.filter(nullptr), -1);
    QImage preview(10, 10, QImage::Format_RGB32);
    QTest::ignoreMessage(QtWarningMsg,
                         "KYXNodeGraph error: more than 1000 nodes follow one another");
    QCOMPARE(dynamic_cast<KYXNode*>(sinkOf(graph))->getPreview(&preview), -1);
}

void RunTest::masks()
{
    KYXNodeGraph graph;
    QByteArray mask(8 * 8, char(255));
    mask[3 * 8 + 2] = 0;
    const QImage image = NodeRig::varied(8, 8);
    graph.setUp(image, mask);
    QCOMPARE(graph.filter(nullptr), 0);
    QCOMPARE(graph.resultImage().pixel(2, 3), 0x00808080u);
    QCOMPARE(graph.resultImage().pixel(3, 2), image.pixel(3, 2));
}

void RunTest::previews()
{
    const QImage image = NodeRig::varied(64, 32);
    NodeRig rig("operator.inversion", image);
    rig.feedImage("inRgb");
    QImage preview(100, 100, QImage::Format_ARGB32);
    QCOMPARE(rig.node->getPreview(&preview), 0);
    QCOMPARE(preview.size(), QSize(64, 32));
    preview = QImage(32, 32, QImage::Format_RGB32);
    QCOMPARE(rig.node->getPreview(&preview), 0);
    QCOMPARE(preview.size(), QSize(32, 16));
    QCOMPARE(preview.format(), QImage::Format_RGB32);
    QCOMPARE(preview.pixel(3, 3), (image.pixel(7, 7) ^ 0xFFFFFF) | 0xFF000000);
    QCOMPARE(rig.node->getPreview(nullptr), 0);
    // Heights are cut off, but something is always there.
    const std::pair<QSize, QSize> sizes[] = {{{92, 54}, {37, 21}}, {{500, 2}, {37, 1}}};
    for (const auto& [size, shown] : sizes) {
        rig.graph.setUp(NodeRig::varied(size.width(), size.height()));
        preview = QImage(37, 22, QImage::Format_RGB32);
        QCOMPARE(rig.node->getPreview(&preview), 0);
        QCOMPARE(preview.size(), shown);
    }
    rig.graph.setUp({});
    QCOMPARE(rig.node->getPreview(&preview), -1);
}

#include "RunTest.moc"

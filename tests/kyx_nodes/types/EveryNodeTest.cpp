/*
 * Holds each registered node type to rules that need no knowledge of it, so a new type is covered
 * as soon as it has its line in node-types.tsv. The data-driven tests share one list of types,
 * which leaves out the two image ends, while the check against the table includes them. Drawing is
 * compared between two ways of running the same rig, first over a growing set of inputs, then over
 * parameter values. The remaining tests store and reload a graph, and create a node that belongs
 * to none.
 */
#include "NodeRig.h"
#include "TestCase.h"

#include <QDomDocument>

using namespace HVKYXNodes;

/// What holds for every node type that is registered, without naming any.
class EveryNodeTest : public QObject
{
    Q_OBJECT

private slots:
    void isWhatFilesCallIt();
    void givesTheSameBytesInRows_data() { listTypes(); }
    void givesTheSameBytesInRows();
    void survivesStoring_data() { listTypes(); }
    void survivesStoring();
    void livesWithoutGraph_data() { listTypes(); }
    void livesWithoutGraph();

private:
    static void listTypes();
    static void compareForms(NodeRig& rig, const QString& state, bool asGrey = false);
};

static TestCase<EveryNodeTest> test("EveryNodeTest");

void EveryNodeTest::listTypes()
{
    QTest::addColumn<QString>("type");
    for (const HVNodes::NodeDescriptor* type : NodeType::all()) {
        // The two ends are matched by uuid, so a change of their typeId would not bring them back
        // into the list.
        const bool isEnd = type->uuid == NodeOriginalImage::m_descriptor.uuid ||
                           type->uuid == NodeFilteredImage::m_descriptor.uuid;
        if (!isEnd) QTest::newRow(type->typeId.toLatin1()) << type->typeId;
    }
}

void EveryNodeTest::isWhatFilesCallIt()
{
    QFile file(testData("node-types.tsv"));
    QVERIFY(file.open(QFile::ReadOnly));
    QStringList known;
    // Lines that start with # are dropped before counting, but an empty line would be kept and
    // move the place of all lines after it.
    while (!file.atEnd())
        if (const QString line = file.readLine().trimmed(); !line.startsWith('#')) known += line;
    // Starting at -1 makes one check do for two faults: an unknown line has index -1, which is not
    // above any earlier place, and a known line at or before the last one fails as well.
    int last = -1;
    for (const HVNodes::NodeDescriptor* type : NodeType::all()) {
        const QString line = type->typeId + '\t' + type->uuid.toString(QUuid::WithoutBraces) +
                             '\t' + type->displayName;
        const int place = int(known.indexOf(line));
        QVERIFY2(place > last, "Unknown, or at another place: " + line.toUtf8());
        // place() counts from 1, so the first line that is no remark belongs to place 1.
        QCOMPARE(static_cast<const NodeType*>(type)->place(), place + 1);
        last = place;
    }
}

/// Compares pixel by pixel on one core with rows on all cores, for all outputs.
void EveryNodeTest::compareForms(NodeRig& rig, const QString& state, bool asGrey)
{
    for (const HVNodes::Terminal* output : rig.node->terminals()) {
        if (!(output->outputKinds() & Either)) continue;
        const QByteArray name = output->name().toUtf8();
        const QImage points = rig.run(name, true, asGrey);
        const QImage rows = rig.run(name, false, asGrey);
        // The state goes into the message because one data row calls this many times.
        const QByteArray message = name + " differs " + state.toUtf8();
        QVERIFY2(points == rows, message);
        // Some nodes mark places outside the image with an alpha.
        const Base3DGenerator* colours = nullptr;
        if (!getGeneratorInterface(&colours, output)) continue;
        // Or-ing the top bytes keeps a trace of every single pixel: one alpha of 0x80 among
        // thousands of zeros still leaves 0x80.
        unsigned int alphas = 0;
        for (int y = 0; y < rows.height(); ++y)
            for (int x = 0; x < rows.width(); ++x) alphas |= colours->getSample3({x, y}) >> 24;
        QVERIFY2(alphas == 0, name + " has an alpha " + state.toUtf8());
    }
}

void EveryNodeTest::givesTheSameBytesInRows()
{
    QFETCH(QString, type);
    // Wider than a row of samples, and no multiple of it.
    const QImage image = NodeRig::varied(150, 23);
    // The temporary rig is gone after this statement, so only the descriptor may be used from here
    // on, not the node.
    const HVNodes::NodeDescriptor* descriptor = NodeRig(type).node->descriptor();

    // Nothing connected, then one input more each time.
    {
        NodeRig rig(descriptor->typeId, image);
        compareForms(rig, "without inputs");
        for (const HVNodes::Terminal* input : rig.node->terminals()) {
            if (!input->isInput()) continue;
            // Inputs stay connected from one round to the next: a node with two inputs is compared
            // with none, with the first and with both.
            rig.feedImage(input->name().toUtf8());
            compareForms(rig, "with " + input->name());
        }
    }
    // The grey forms of nodes that give either.
    {
        NodeRig rig(descriptor->typeId, image);
        compareForms(rig, "without inputs, as grey", true);
    }
    {
        NodeRig rig(descriptor->typeId, image);
        for (const HVNodes::Terminal* input : rig.node->terminals())
            if (input->isInput()) rig.feedImage(input->name().toUtf8(), true);
        compareForms(rig, "with inputs, as grey", true);
    }
    // Every choice and both ends of every number.
    NodeRig rig(descriptor->typeId, image);
    for (const HVNodes::Terminal* input : rig.node->terminals())
        if (input->isInput()) rig.feedImage(input->name().toUtf8());
    for (const HVUtils::ParameterList& list : rig.node->paramContainer()->paramLists()) {
        for (HVUtils::Parameter* parameter : list.parameters) {
            const QByteArray name = parameter->name().toUtf8();
            // Stays empty for parameters that are neither a list nor a whole or real number, which
            // are then neither compared nor set.
            QList<double> values;
            double initial = 0;
            if (const HVUtils::ListParameter* choice = *parameter) {
                // A list is set by the id of an item, not by its index, so the initial value has
                // to be looked up as an id too.
                for (const HVUtils::ListItem& item : choice->items()) values.append(item.id);
                initial = choice->items()[choice->currentIndex()].id;
            } else if (const HVUtils::NumGroupParameter<int>* whole = *parameter) {
                int range[3];
                whole->getRange(&range[0], &range[1], &range[2]);
                // The first two numbers are the ends to try, the third is what gets put back.
                values = {double(range[0]), double(range[1])};
                initial = range[2];
            } else if (const HVUtils::NumGroupParameter<float>* real = *parameter) {
                float range[3];
                real->getRange(&range[0], &range[1], &range[2]);
                values = {range[0], range[1]};
                initial = range[2];
            }
            // One parameter moves at a time while the others keep their initial values, so
            // combinations are not covered.
            for (const double value : values) {
                rig.set(name, value);
                compareForms(rig, "with " + parameter->name() + " = " + QString::number(value));
            }
            if (!values.isEmpty()) rig.set(name, initial);
        }
    }
}

void EveryNodeTest::survivesStoring()
{
    QFETCH(QString, type);
    NodeRig rig(type, NodeRig::varied(40, 30));
    for (const HVNodes::Terminal* input : rig.node->terminals())
        if (input->isInput()) rig.feedImage(input->name().toUtf8());
    const HVNodes::Terminal* output = nullptr;
    // The first output that gives pixels is enough, and !output keeps later ones from replacing
    // it.
    for (const HVNodes::Terminal* terminal : rig.node->terminals())
        if (!output && terminal->outputKinds() & Either) output = terminal;
    if (!output) QSKIP("It gives no pixels");
    const QImage before = rig.run(output->name().toUtf8());

    // The document returned by store() belongs to the caller.
    const std::unique_ptr<QDomDocument> document(
        rig.graph.store(rig.graph.nodes(), false, false, false));
    KYXNodeGraph loaded;
    QCOMPARE(loaded.load(document->documentElement(), true, HVNodes::LoadAllConnections), 0);
    QCOMPARE(loaded.nodes().size(), rig.graph.nodes().size());
    loaded.setUp(rig.graph.sourceImage());
    // A type may fail to give an image here, but then the reloaded graph has to fail too, with a
    // negative result.
    QCOMPARE(loaded.filter(nullptr) < 0, before.isNull());
    QCOMPARE(loaded.resultImage(), before);
}

void EveryNodeTest::livesWithoutGraph()
{
    QFETCH(QString, type);
    for (const HVNodes::NodeDescriptor* descriptor : NodeType::all()) {
        if (descriptor->typeId != type) continue;
        // No graph takes this node, so the test owns it and deletes it at the end of the round.
        const std::unique_ptr<HVNodes::Node> node(descriptor->create(7));
        QCOMPARE(node->uid(), 7);
        QCOMPARE(node->descriptor(), descriptor);
        QCOMPARE(node->paramContainer()->name(), type);
        QCOMPARE(node->paramContainer()->helpItem()->title, descriptor->displayName);
        const auto* filterNode = dynamic_cast<const KYXNode*>(node.get());
        QVERIFY(filterNode);
        // Editors draw nodes that no run has prepared.
        for (const QPoint& point : {QPoint(0, 0), QPoint(-3, 5), QPoint(900, 900)}) {
            // The points include a negative one and one far out, and the alpha has to be 0 there
            // as well.
            if (const Base3DGenerator* colour = filterNode->toBase3DGenerator())
                QCOMPARE(colour->getSample3(point) >> 24, 0u);
            // There is no value to compare; the call just has to return.
            if (const Base1DGenerator* grey = filterNode->toBase1DGenerator())
                grey->getSample(point);
        }
    }
}

#include "EveryNodeTest.moc"

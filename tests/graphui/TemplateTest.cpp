/*
 * Checks that templates with their adjectives and attributes survive a trip through XML, and that
 * graphs and icons load from disk. store() writes a child below the given element, load() reads
 * from that same parent, and loadContent() takes the template element itself. Attributes lie in an
 * adjective under their uuid and may carry a parameter, whose editor widget is made when "atom" is
 * first read. The helpers build small graph files, which loadNodeGraphFromFile() must take in
 * whole or refuse without changing anything.
 */
#include "TestCase.h"

#include "graphui/HVAdjective.h"
#include "graphui/HVNGObject.h"
#include "graphui/HVParamAtom.h"
#include "graphui/HVTemplate.h"
#include "hv_utils/hvu_params.h"
#include "kyx_nodes/hvkn_nodegraph.h"

#include <QDomDocument>
#include <QLineEdit>

using namespace HVUtils;

class TemplateTest : public QObject
{
    Q_OBJECT

private slots:
    void textsAndNumbersComeBack();
    void oldFilesNameTheDefaultText();
    void interfacesMayBeMissing();
    void attributesComeBack();
    void editorsAreMadeWhenAskedFor();
    void parametersOfDamagedFiles_data();
    void parametersOfDamagedFiles();
    void changingAttributes();
    void copiesHaveTheirOwnEditors();
    void loadsAGraph();
    void refusesWhatItCannotLoad_data();
    void refusesWhatItCannotLoad();
    void iconsAreKeptByVersion();
    void iconsStayInTheirFolder();
};

namespace {

// Ids of node types. Files carry them in the uuid attribute of a node, and addNode() takes them
// too.
constexpr char ORIGINAL[] = "{015c44e2-0c3a-46fa-9e92-c472d43bc65b}";
constexpr char INVERSION[] = "{21051af5-3c09-487b-ab7b-e4a35fdff084}";

/// An element in a document of its own.
struct Element
{
    explicit Element(const QString& tag = "graph")
        : top(document.createElement(tag))
    {
        document.appendChild(top);
    }
    // Must stay above top, because members are built in this order and top is created from the
    // document.
    QDomDocument document;
    QDomElement top;
};

QString node(int uid, const char* type)
{
    return QString("<node uid=\"%1\" uuid=\"%2\"/>").arg(uid).arg(type);
}

// The name is stored in Base64. The uid is fixed, so a file with two sub graphs, as in
// loadsAGraph(), has the same uid twice.
QString subGraph(const QString& name, const QString& nodes)
{
    return "<graph uid=\"9\" name=\"" + HVTemplate::toBase64(name) + "\"><nodes>" + nodes +
           "</nodes></graph>";
}

QString graphFile(const QString& nodes)
{
    return "<!DOCTYPE HalvornGraphNode><graph><nodes>" + nodes + "</nodes></graph>";
}

/// A file that goes with the object.
struct Stored
{
    explicit Stored(const QString& content)
    {
        // Opening gives the file its name, and closing flushes the content so that it can be read
        // under that name.
        if (file.open()) file.write(content.toUtf8());
        file.close();
    }
    QTemporaryFile file;
};

Parameter* number(int count, float value)
{
    return new NumGroupParameter<float>("amount", "Amount:", nullptr, nullptr, count, 0, 10, value,
                                        false, ParamEnabled);
}

// Null without an editor, since an empty QVariant yields a null pointer. The cast is valid only if
// exactly an HVParamAtom pointer was stored as void*.
HVParamAtom* atomOf(const HVAttribute& attribute)
{
    return static_cast<HVParamAtom*>(attribute.value("atom").value<void*>());
}

} // namespace

void TemplateTest::textsAndNumbersComeBack()
{
    HVTemplate first;
    // The values try the format: a letter outside ASCII, a character that XML must escape, an
    // empty text, and an empty entry inside a list, which must not vanish.
    first.name = "Öl auf Leinwand";
    first.uuid = "abc";
    first.version = "01.500";
    first.description = "a < b";
    first.tags = "";
    first.iconPosition[1] = 1.23456789f;
    first.iconViewAngle = 45;
    first.positionModifier = -3;
    first.defaultTextScriptMode = 2;
    first.iconCreationText = "plain & simple";
    first.interfaces = {"one", "", "two"};
    Element stored;
    first.store(stored.document, stored.top, 17);

    HVTemplate second;
    const QSignalSpy spy(&second, &HVTemplate::updated);
    second.load(nullptr, stored.top);
    QCOMPARE(spy.size(), 4);
    QCOMPARE(second.name, first.name);
    QCOMPARE(second.uuid, first.uuid);
    QCOMPARE(second.version, first.version);
    QCOMPARE(second.description, first.description);
    QCOMPARE(second.tags, "");
    QCOMPARE(second.type, "Primitive");
    QCOMPARE(second.defaultScript, first.defaultScript);
    QCOMPARE(second.defaultScript.size(), 129);
    // QCOMPARE allows floats a relative difference of about 1 in 100000, so six digits in the file
    // are enough.
    QCOMPARE(second.iconPosition[1], 1.23457f);
    QCOMPARE(second.iconViewAngle, 45.0f);
    QCOMPARE(second.positionModifier, -3);
    QCOMPARE(second.defaultTextScriptMode, 2);
    QCOMPARE(second.iconCreationText, first.iconCreationText);
    QCOMPARE(second.interfaces, first.interfaces);
    QCOMPARE(stored.top.firstChildElement().attribute("nodeid"), "17");
}

void TemplateTest::oldFilesNameTheDefaultText()
{
    Element element("template");
    HVTemplate graphTemplate;
    // The old attribute works as a switch, so 3 becomes mode 1. Where defaultTextScriptMode is
    // present too it wins: the second load gives 0 although the 3 is still there.
    element.top.setAttribute("instantiateWithDefaultText", "3");
    graphTemplate.loadContent(element.top);
    QCOMPARE(graphTemplate.defaultTextScriptMode, 1);
    element.top.setAttribute("defaultTextScriptMode", "0");
    graphTemplate.loadContent(element.top);
    QCOMPARE(graphTemplate.defaultTextScriptMode, 0);
}

void TemplateTest::interfacesMayBeMissing()
{
    Element stored;
    HVTemplate().store(stored.document, stored.top, 0);
    // An empty list writes no attribute, and load() then leaves the present list alone.
    QVERIFY(!stored.top.firstChildElement().hasAttribute("interfaces"));
    HVTemplate other;
    other.interfaces = {"kept"};
    other.load(nullptr, stored.top);
    QCOMPARE(other.interfaces, QStringList("kept"));
}

void TemplateTest::attributesComeBack()
{
    HVTemplate first;
    HVAdjective* adjective = first.addAdjective();
    adjective->name = "Stronger";
    // This is a copy, so the changes below reach the adjective only through setAttribute().
    HVAttribute attribute = adjective->attributes().first();
    const QString uuid = attribute.uuid();
    attribute.setValue("isOn", true);
    attribute.setValue("count", 3);
    attribute.setValue("text", "12 o'clock");
    attribute.setParameter(std::unique_ptr<Parameter>(number(1, 2.5f)));
    adjective->setAttribute(attribute);
    Element stored;
    first.store(stored.document, stored.top, 0);

    HVTemplate second;
    second.load(nullptr, stored.top);
    // Loading again adds adjectives instead of replacing them, so the one in the file becomes two.
    second.load(nullptr, stored.top);
    QCOMPARE(second.adjectives().size(), 2);
    const HVAdjective& loaded = *second.adjectives().front();
    QCOMPARE(loaded.name, "Stronger");
    // What reads as a number comes back as a double: true as 1.0 and 3 as 3.0. "12 o'clock" only
    // begins with a number and stays text.
    QCOMPARE(loaded.attributeValue(uuid, "isOn"), QVariant(1.0));
    QCOMPARE(loaded.attributeValue(uuid, "count"), QVariant(3.0));
    QCOMPARE(loaded.attributeValue(uuid, "text"), QVariant("12 o'clock"));
    const HVParamAtom* atom = atomOf(loaded.attributes()[uuid]);
    QVERIFY(atom);
    QCOMPARE(atom->findChild<QLineEdit*>()->text(), "2.500");
}

void TemplateTest::editorsAreMadeWhenAskedFor()
{
    const auto widgets = [] { return QApplication::allWidgets().size(); };
    const auto before = widgets();
    {
        HVAttribute attribute;
        attribute.setParameter(std::unique_ptr<Parameter>(number(1, 1)));
        QVERIFY(attribute.contains("atom"));
        // contains() must answer without making the editor. Reading "atom" below makes it, and
        // copies of an attribute share the same one.
        QCOMPARE(widgets(), before);
        const HVAttribute copy = attribute;
        QCOMPARE(atomOf(copy), atomOf(attribute));
        QVERIFY(widgets() > before);
        // Changing the type takes the editor from this attribute only; the copy keeps it alive.
        // Once both are gone, no widget may be left.
        attribute.setType(HVAttribute::Variable);
        QVERIFY(!attribute.contains("atom"));
        QCOMPARE(atomOf(copy)->parameter()->name(), "amount");
    }
    QCOMPARE(widgets(), before);
}

void TemplateTest::parametersOfDamagedFiles_data()
{
    QTest::addColumn<QString>("content");
    QTest::addColumn<bool>("hasEditor");
    const QString one = "<parameter type=\"2\" name=\"a\" num_vals=\"1\"/>";
    const QString many = "<parameter type=\"2\" name=\"b\" num_vals=\"200000\"/>";
    QTest::newRow("sound") << "<attribute>" + one + "</attribute>" << true;
    // A pointer written as text must not be used as an address; the editor has to come from the
    // parameter element.
    QTest::newRow("pointers as text")
        << "<attribute atom=\"12345\" atom_parameter=\"8\">" + one + "</attribute>" << true;
    QTest::newRow("pointers without editor") << "<attribute atom=\"12345\"/>" << false;
    QTest::newRow("two") << "<attribute>" + one + one + "</attribute>" << true;
    QTest::newRow("thousands of fields") << "<attribute>" + many + "</attribute>" << false;
    // 3000 parameters of 200000 values would make 600 million fields, so the time limit holds only
    // if they are passed over.
    QTest::newRow("thousands of such parameters")
        << "<attribute>" + one + many.repeated(3000) + "</attribute>" << true;
    QTest::newRow("unknown kind") << "<attribute><parameter type=\"99\"/></attribute>" << false;
}

void TemplateTest::parametersOfDamagedFiles()
{
    QFETCH(const QString, content);
    QFETCH(const bool, hasEditor);
    QDomDocument document;
    QVERIFY(document.setContent("<template><adjective>" + content + "</adjective></template>"));
    HVTemplate graphTemplate;
    QElapsedTimer timer;
    timer.start();
    graphTemplate.loadContent(document.documentElement());
    QVERIFY(timer.elapsed() < ENDLESS);
    const HVAttribute attribute = graphTemplate.adjectives().front()->attributes().first();
    QCOMPARE(atomOf(attribute) != nullptr, hasEditor);
    if (hasEditor) QCOMPARE(atomOf(attribute)->parameter()->name(), "a");
}

void TemplateTest::changingAttributes()
{
    HVAdjective adjective;
    const HVAttribute attribute;
    const QString uuid = attribute.uuid();
    adjective.setAttribute(attribute);
    adjective.setAttributeValue(uuid, "index", 4);
    adjective.setAttributeValue(uuid, "colour", "red");
    // The new type brings its own name and drops "colour", but "index" keeps its value.
    adjective.setAttributeType(uuid, HVAttribute::ConnectNodes);
    QCOMPARE(adjective.attributeValue(uuid, "name"), QVariant("Connect Nodes"));
    QCOMPARE(adjective.attributeValue(uuid, "index"), QVariant(4));
    QVERIFY(!adjective.attributeValue(uuid, "colour").isValid());
    adjective.setAttributeType(uuid, HVAttribute::Type(12));
    QVERIFY(!adjective.attributeValue(uuid, "name").isValid());

    // Reading under an unknown uuid still yields a name, but writing adds nothing: the two
    // attributes are the one a new adjective starts with and the one set above. removeAttribute()
    // returns how many it removed.
    QCOMPARE(adjective.attributeValue("unknown", "name"), QVariant("Node Parameter"));
    adjective.setAttributeValue("unknown", "colour", "blue");
    QCOMPARE(adjective.attributes().size(), 2);
    QCOMPARE(adjective.removeAttribute("unknown"), 0);
    QCOMPARE(adjective.removeAttribute(uuid), 1);
}

void TemplateTest::copiesHaveTheirOwnEditors()
{
    HVTemplate first;
    HVAdjective* adjective = first.addAdjective();
    HVAttribute attribute = adjective->attributes().first();
    attribute.setParameter(std::unique_ptr<Parameter>(number(1, 1)));
    adjective->setAttribute(attribute);
    first.isGraphLoaded = true;

    // A copied template keeps the uuids of its attributes but gets its own editors, and does not
    // count as loaded. An adjective copied by itself gets new uuids.
    const HVTemplate copy(first);
    QVERIFY(!copy.isGraphLoaded);
    const HVAttribute same = copy.adjectives().front()->attributes().first();
    QCOMPARE(same.uuid(), attribute.uuid());
    QVERIFY(atomOf(same) && atomOf(same) != atomOf(attribute));
    const HVAdjective other(*adjective);
    QVERIFY(other.attributes().first().uuid() != attribute.uuid());
}

void TemplateTest::loadsAGraph()
{
    HVTemplate described;
    described.name = "Another name";
    described.type = "Filter";
    described.uuid = "two-filters";
    QDomDocument file;
    QVERIFY(file.setContent(
        graphFile(subGraph("First", node(1, ORIGINAL)) + subGraph("Second", node(3, INVERSION)))));
    QDomElement root = file.documentElement();
    described.store(file, root, 0);
    const Stored stored(file.toString());

    HVKYXNodes::KYXNodeGraph graph;
    HVTemplate graphTemplate(stored.file.fileName());
    HVNodes::NodeGraph* last = graphTemplate.loadNodeGraphFromFile(&graph, true, false, true);
    QVERIFY(last);
    // The last sub graph is returned and its name replaces the stored one, while type and uuid
    // come from the stored description. Both sub graphs become nodes of the graph.
    QCOMPARE(last->name(), "Second");
    QCOMPARE(graphTemplate.name, "Second");
    QCOMPARE(graphTemplate.type, "Filter");
    QCOMPARE(graphTemplate.uuid, "two-filters");
    QVERIFY(graphTemplate.isGraphLoaded);
    QCOMPARE(graph.nodes().size(), 2);
}

void TemplateTest::refusesWhatItCannotLoad_data()
{
    QTest::addColumn<QString>("content");
    QTest::newRow("empty") << "";
    QTest::newRow("no XML") << "<graph><nodes>";
    // A loadable sub graph stands before the unknown node, so anything left from a partial load
    // would show in the node count.
    QTest::newRow("unknown node") << graphFile(subGraph("One", node(1, ORIGINAL)) +
                                               node(2, "{00000000-0000-0000-0000-00000000abcd}"));
    QTest::newRow("unknown node inside") << graphFile(
        subGraph("One", node(1, ORIGINAL) + node(2, "{00000000-0000-0000-0000-00000000abcd}") +
                            node(3, INVERSION)));
}

void TemplateTest::refusesWhatItCannotLoad()
{
    QFETCH(const QString, content);
    const Stored stored(content);
    HVKYXNodes::KYXNodeGraph graph;
    graph.addNode(QString(ORIGINAL));
    HVTemplate graphTemplate(stored.file.fileName());
    graphTemplate.name = "Before";
    QVERIFY(!graphTemplate.loadNodeGraphFromFile(&graph, true, false, true));
    QVERIFY(!graphTemplate.isGraphLoaded);
    QCOMPARE(graphTemplate.name, "Before");
    QCOMPARE(graph.nodes().size(), 1);
}

void TemplateTest::iconsAreKeptByVersion()
{
    QPixmap icon(8, 8);
    icon.fill(Qt::red);
    HVTemplate first;
    first.uuid = "icon-test";
    first.setObjectIcon(icon, "1.0", false);
    HVTemplate second;
    second.uuid = first.uuid;
    QVERIFY(second.loadObjectIcon("1.0"));
    QCOMPARE(second.objectIcon.toImage().pixelColor(0, 0), QColor(Qt::red));
    const QString path =
        HVTemplate::getStorageLocation() + "/templates/objects/icons/icon-test.png";
    QVERIFY(QFile::exists(path));
    // Asking for another version fails and also deletes the file, so the icon of "1.0" is gone as
    // well.
    QVERIFY(!second.loadObjectIcon("2.0"));
    QVERIFY(!QFile::exists(path));
}

void TemplateTest::iconsStayInTheirFolder()
{
    const QString folder = HVTemplate::getStorageLocation() + "/templates/objects/";
    QVERIFY(QDir().mkpath(folder + "icons"));
    QFile outside(folder + "mine.png");
    QVERIFY(outside.open(QIODevice::WriteOnly));
    outside.close();
    HVTemplate graphTemplate;
    QPixmap icon(8, 8);
    // The uuid serves as file name, so "../mine" would lead to mine.png beside the icons folder. A
    // backslash separates folders only on Windows.
    for (const char* uuid : {"../mine", "", "..", "..\\mine"}) {
        graphTemplate.uuid = uuid;
        QVERIFY(!graphTemplate.loadObjectIcon("1.0"));
        graphTemplate.setObjectIcon(icon, "1.0", true);
    }
    QCOMPARE(QFileInfo(outside).size(), 0);
    // An empty uuid would give ".png", which is hidden on Unix, hence the Hidden flag. The folder
    // is shared with iconsAreKeptByVersion(), which must leave no icon behind.
    QCOMPARE(QDir(folder + "icons").entryList(QDir::Files | QDir::Hidden), QStringList());
}

static TestCase<TemplateTest> registration("TemplateTest");
#include "TemplateTest.moc"

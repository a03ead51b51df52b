/*
 * Checks HVParamCrucial, the panel for the important parameters of the nodes in a graph. Each test
 * builds a graph, wraps it in an HVNGObject, gives that to the panel and reads or drives the child
 * widgets. An edit runs from the field into the node and is announced by addParamUndo; a change
 * made in the node itself needs checkUpdateNodeParameters() to show. Panels with rows get
 * setInDestruction() before their graph goes.
 */
#include "TestCase.h"

#include "graphui/HVNGObject.h"
#include "graphui/HVNodeDescriptionTitle.h"
#include "graphui/HVParamAtom.h"
#include "graphui/HVParamCrucial.h"
#include "kyx_nodes/hvkn_nodegraph.h"

#include <QtWidgets>

using namespace HVUtils;

// Qt Test runs each private slot as a test. With Q_OBJECT in a source file, the generated .moc has
// to be included at the end.
class ParamPanelTest : public QObject
{
    Q_OBJECT

private slots:
    void sectionsByTypeOfNode();
    void editsReachNodesInside();
    void rowsFollowTheirList();
    void emptyWithoutImportantParameters();
    void graphMayGoBeforeThePanel();
};

namespace {

/// Makes a node whose parameters are all important.
HVNodes::Node* addNode(HVNodes::NodeGraph* graph, const QString& type)
{
    HVNodes::Node* node = graph->addNode(type);
    for (const ParameterList& list : node->paramContainer()->paramLists())
        for (Parameter* parameter : list.parameters)
            if (parameter->type() != GroupBoxParamType)
                parameter->setDisplayFlagOne(ParamImportant);
    return node;
}

QStringList headings(const QWidget& panel)
{
    QStringList titles;
    for (const QGroupBox* box : panel.findChildren<QGroupBox*>()) titles.append(box->title());
    return titles;
}

// Fields are named after their label without the colon, so "Extra:" is found as "Extra". Returns
// null if no field has the name.
QLineEdit* fieldOf(const QWidget& panel, const QString& name)
{
    for (QLineEdit* field : panel.findChildren<QLineEdit*>())
        if (field->accessibleName() == name) return field;
    return nullptr;
}

} // namespace

void ParamPanelTest::sectionsByTypeOfNode()
{
    HVKYXNodes::KYXNodeGraph graph;
    HVNodes::Node* hidden = addNode(&graph, "operator.sharpen");
    addNode(&graph, "operator.blend");
    addNode(&graph, "operator.blend");
    HVNodes::Node* sharpen = addNode(&graph, "operator.sharpen");
    sharpen->setName("Edges");
    HVNGObject object(&graph);
    HVParamCrucial panel(&object, nullptr, true);
    // Four nodes give two sections, one for each type. Of the sharpen nodes the later one is
    // shown, under its own name, and the earlier one is left out.
    QCOMPARE(headings(panel), QStringList({"Node Edges", "Node Blend"}));
    QVERIFY(panel.containsNodeParameter(sharpen));
    QVERIFY(!panel.containsNodeParameter(hidden));
    const auto* title = panel.findChild<HVNodeDescriptionTitle*>();
    QCOMPARE(title->text(), "Important Parameters of " + graph.displayName());

    // The layouts are applied when the panel is shown. x() counts from the parent widget, so a
    // single value means that the fields of all sections line up.
    panel.show();
    QSet<int> columns;
    for (const QLineEdit* field : panel.findChildren<QLineEdit*>()) columns.insert(field->x());
    for (const QComboBox* field : panel.findChildren<QComboBox*>()) columns.insert(field->x());
    QCOMPARE(columns.size(), 1);
    panel.setInDestruction();
}

void ParamPanelTest::editsReachNodesInside()
{
    HVKYXNodes::KYXNodeGraph graph;
    HVNodes::Node* sharpen = addNode(graph.addSubGraph(), "operator.sharpen");
    HVNGObject object(&graph);
    HVParamCrucial panel(&object, nullptr, false);
    QVERIFY(!panel.findChild<HVNodeDescriptionTitle*>());
    int announced = 0;
    // The receiver owns the buffer and must delete it.
    connect(&panel, &HVParamCrucial::addParamUndo, this, [&](HVParamAtom* atom, QBuffer* state) {
        QCOMPARE(atom->node(), sharpen);
        ++announced;
        delete state;
    });
    QLineEdit* field = fieldOf(panel, "Factor");
    QVERIFY(field);
    // setText() does not count as typing in Qt, so Return follows to finish the edit. Both
    // together must be announced just once.
    field->setText("0.5");
    QTest::keyClick(field, Qt::Key_Return);
    QCOMPARE(announced, 1);
    QCOMPARE(sharpen->paramContainer()->getFloatParam("factor"), 0.5f);

    // Writes straight into the values of the node, so the panel hears nothing of it until
    // checkUpdateNodeParameters() is called.
    float* live = (*sharpen->paramContainer()->getParamByName("factor"))
                      .
                      operator NumGroupParameter<float>*()
                      ->values();
    *live = 0.75f; // as a script would
    panel.checkUpdateNodeParameters(sharpen);
    QCOMPARE(field->text(), "0.750");
    panel.setInDestruction();
}

/// The choice of a list may switch whole lists of parameters off.
void ParamPanelTest::rowsFollowTheirList()
{
    HVKYXNodes::KYXNodeGraph graph;
    HVNodes::Node* node = addNode(&graph, "operator.blend");
    IParameterContainer* params = node->paramContainer();
    auto* extra = new NumGroupParameter<int>("extra", "Extra:", params, nullptr, 1, 0, 9, 1, true,
                                             ParamEnabled | ParamImportant);
    params->paramLists().append({"more", true, {extra}});
    HVNGObject object(&graph);
    HVParamCrucial panel(&object, nullptr, false);
    panel.show();
    QLineEdit* field = fieldOf(panel, "Extra");
    QVERIFY(field->isVisible());
    connect(&panel, &HVParamCrucial::addParamUndo, this,
            [](HVParamAtom*, QBuffer* state) { delete state; });
    // Changed without telling the panel, which must notice when another entry is chosen. Choosing
    // the current entry again would send no signal, so the list needs a second one: index 0 goes
    // to 1, and any other to 0.
    params->paramLists().last().active = false;
    auto* list = panel.findChild<QComboBox*>();
    QVERIFY(list->count() > 1);
    list->setCurrentIndex(list->currentIndex() == 0 ? 1 : 0);
    QVERIFY(!field->isVisible());
    panel.setInDestruction();
}

void ParamPanelTest::emptyWithoutImportantParameters()
{
    HVKYXNodes::KYXNodeGraph graph;
    graph.addNode(QString("operator.inversion"));
    HVNGObject object(&graph);
    const HVParamCrucial panel(&object, nullptr, false);
    QCOMPARE(headings(panel), QStringList());
    QVERIFY(panel.atoms().isEmpty());
}

void ParamPanelTest::graphMayGoBeforeThePanel()
{
    auto graph = std::make_unique<HVKYXNodes::KYXNodeGraph>();
    addNode(graph.get(), "operator.sharpen");
    auto object = std::make_unique<HVNGObject>(graph.get());
    HVParamCrucial panel(object.get(), nullptr, false);
    panel.show();
    // From here on the panel may not touch object or graph, although its widgets live on. The
    // edits below would otherwise reach freed memory.
    panel.setInDestruction();
    object.reset();
    graph.reset();
    QLineEdit* field = fieldOf(panel, "Factor");
    field->setText("0.25");
    QTest::keyClick(field, Qt::Key_Return);
    for (QSlider* slider : panel.findChildren<QSlider*>()) slider->setValue(slider->maximum());
}

static TestCase<ParamPanelTest> registration("ParamPanelTest");
#include "ParamPanelTest.moc"

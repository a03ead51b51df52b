#include "TestCase.h"

#include "NodeRig.h"
#include "graph_editor/HVParam.h"
#include "graph_editor/HVParamEditDialog.h"
#include "widgets/HVColorField.h"
#include "widgets/HVToolBox.h"

#include <QtWidgets>

using namespace HVUtils;

namespace {

constexpr int FLAGS = ParamEnabled;

/// A container with two lists: a section with a pair of numbers, a name and a colour, then one with
/// a check box.
struct Rig
{
    Rig()
    {
        scale = new NumGroupParameter<float>("scale", "Scale:", &params, nullptr, 2, 0, 100, 0.5,
                                             true, FLAGS);
        color = new ColorParameter("color", "Colour:", &params, nullptr, FLAGS);
        color->setValue(Color{1, 0, 0, 0.5f});
        grid =
            new NumGroupParameter<int>("grid", "Grid:", &params, nullptr, 1, 0, 1, 1, false, FLAGS);
        auto* first = new GroupBoxParameter(
            "box", "Scale ({scale:0}, {scale:1}, {scale:7}, {grid:0})", &params, FLAGS);
        auto* second = new GroupBoxParameter("more", "More", &params, FLAGS);
        params.paramLists().append({"basic", true, {first, scale, color}});
        params.paramLists().append({"more", true, {second, grid}});
    }

    /// The panel as the program shows it.
    HVParam* show()
    {
        panel = std::make_unique<HVParam>(&params);
        panel->show();
        (void)QTest::qWaitForWindowActive(panel.get());
        return panel.get();
    }
    QStringList headers() const
    {
        QStringList texts;
        for (const auto* button : panel->findChildren<HVToolBoxButton*>()) texts += button->text();
        return texts;
    }

    ParameterContainer params{"test", "Test"};
    NumGroupParameter<float>* scale;
    ColorParameter* color;
    NumGroupParameter<int>* grid;
    std::unique_ptr<HVParam> panel;
};

} // namespace

class ContainerPanelTest : public QObject
{
    Q_OBJECT

private slots:
    void sectionsFollowTheGroupBoxes();
    void longLabelsWidenThePanel();
    void inactiveListsAreHidden();
    void editsCarryTheStateBefore();
    void coloursStayTranslucent();
    void blocksMakeOneStep();
    void receiversMayStoreTheState();
    void helpFollowsTheMouse();
    void leavesNothingBehind();
    void settingsCountAtOnce();
};

void ContainerPanelTest::sectionsFollowTheGroupBoxes()
{
    Rig rig;
    HVParam* panel = rig.show();
    QCOMPARE(rig.headers(), (QStringList{"Scale (0.5, 0.5, , )", "More"}));
    rig.scale->setValue(12, 1);
    QCOMPARE(rig.headers().first(), "Scale (0.5, 12, , )");
    QCOMPARE(panel->computeGroupBoxHeader("a {scale} b"), "a  b");
    QVERIFY(panel->findChild<HVToolBox*>()->isExpanded(1));
}

void ContainerPanelTest::longLabelsWidenThePanel()
{
    Rig rig;
    const int width = rig.show()->minimumSizeHint().width();
    rig.panel.reset();
    const QString label = QString("A label of its own length ").repeated(4);
    rig.params.paramLists().first().parameters.append(
        new StringParameter("long", label, &rig.params, nullptr, false, FLAGS));
    const int room = rig.show()->fontMetrics().horizontalAdvance(label);
    QVERIFY(rig.panel->minimumSizeHint().width() > std::max(width, room));
}

void ContainerPanelTest::inactiveListsAreHidden()
{
    Rig rig;
    const auto* box = rig.show()->findChild<HVToolBox*>();
    rig.params.setParamListState(1, false, true);
    QVERIFY(box->isVisible(0));
    QVERIFY(!box->isVisible(1));
    rig.params.setParamListState(1, true, true);
    QVERIFY(box->isVisible(1));
}

void ContainerPanelTest::editsCarryTheStateBefore()
{
    Rig rig;
    HVParam* panel = rig.show();
    QList<QByteArray> states;
    connect(panel, &HVParam::addParamUndo, panel, [&](HVParam*, QBuffer* state) {
        states.append(state->data());
        delete state;
    });
    const QSignalSpy changed(panel, &HVParam::parameterChanged);
    const QList<QSlider*> sliders = panel->findChildren<QSlider*>();
    sliders[1]->setValue(700);
    QCOMPARE(rig.scale->value(0), 0.5f);
    QCOMPARE(rig.scale->value(1), 7.0f);
    panel->findChild<QCheckBox*>()->click();
    QCOMPARE(rig.grid->value(0), 0);
    QCOMPARE(states.size(), 2);
    QBuffer first;
    first.setData(states[0]);
    panel->loadParamState(&first);
    QCOMPARE(rig.scale->value(1), 0.5f);
    QCOMPARE(rig.grid->value(0), 1);
    QCOMPARE(sliders[1]->value(), 50);
    QCOMPARE(changed.size(), 2);
    QTRY_COMPARE(changed.size(), 3); // from the event loop
}

void ContainerPanelTest::coloursStayTranslucent()
{
    Rig rig;
    auto* field = rig.show()->findChild<HVColorField*>();
    QCOMPARE(field->color(), QColor(255, 0, 0, 128));
    field->setColor(QColor(0, 255, 0, 128));
    QCOMPARE(rig.color->value().green, 1.0f);
    QCOMPARE(qRound(rig.color->value().alpha * 255), 128);
}

void ContainerPanelTest::blocksMakeOneStep()
{
    Rig rig;
    HVParam* panel = rig.show();
    int undos = 0;
    connect(panel, &HVParam::addParamUndo, panel, [&](HVParam*, QBuffer* state) {
        ++undos;
        delete state;
    });
    const QSignalSpy commands(panel, &HVParam::addCommandUndo);
    rig.params.undoBlockBegin("turn", -1);
    rig.scale->setValue(3, 0);
    rig.params.undoBlockEnd(false);
    QCOMPARE(rig.scale->value(0), 0.5f);
    QCOMPARE(undos, 0);
    rig.params.undoBlockBegin("turn", -1);
    rig.params.undoBlockBegin("turn", -1); // ends the first
    rig.params.undoBlockEnd(true);
    QCOMPARE(undos, 2);
    rig.params.undoBlockBegin("turn", 4);
    rig.params.undoBlockEnd(true);
    QCOMPARE(undos, 2);
    QCOMPARE(commands.size(), 1);
}

void ContainerPanelTest::receiversMayStoreTheState()
{
    Rig rig;
    HVParam* panel = rig.show();
    int stored = 0;
    connect(panel, &HVParam::parameterChanged, panel, [&] {
        delete panel->storeParamState();
        ++stored;
    });
    // Their callbacks run while the container is locked.
    rig.params.setKeyframeAt(0);
    rig.params.setCurrentFrame(5);
    const std::unique_ptr<QBuffer> state(panel->storeParamState());
    panel->loadParamState(state.get());
    QTRY_COMPARE(stored, 1);
}

void ContainerPanelTest::helpFollowsTheMouse()
{
    Rig rig;
    rig.params.helpItem()->text = "All of it";
    rig.scale->helpItem().text = "Size of the grain";
    HVParam* panel = rig.show();
    QVERIFY(QTest::qWaitForWindowExposed(panel));
    const auto helpAt = [&](QWidget* control) {
        const QPoint centre = control->rect().center();
        QHelpEvent event(QEvent::ToolTip, centre, control->mapToGlobal(centre));
        QApplication::sendEvent(control, &event);
        return panel->findChild<QTextEdit*>()->toPlainText();
    };
    QCOMPARE(helpAt(panel->findChild<HVColorField*>()), "All of it");
    QCOMPARE(helpAt(panel->findChild<QSlider*>()), "Size of the grain");
    QCOMPARE(helpAt(panel->findChild<QCheckBox*>()), "All of it");
}

void ContainerPanelTest::leavesNothingBehind()
{
    Rig rig;
    rig.show();
    rig.params.undoBlockBegin("turn", -1);
    rig.panel.reset();
    rig.params.undoBlockEnd(false);
    rig.scale->setValue(3, 0);
    QVERIFY(rig.params.paramCallbacks().isEmpty());

    rig.show();
    const HVParam other(&rig.params);
    rig.panel.reset();
    QCOMPARE(rig.params.undoBlockCallback().userData, static_cast<const void*>(&other));
}

void ContainerPanelTest::settingsCountAtOnce()
{
    Rig rig;
    HVParamEditDialog dialog(nullptr, &rig.params);
    dialog.show();
    auto* tree = dialog.findChild<QTreeWidget*>();
    auto* description = dialog.findChild<QLineEdit*>("userDescriptionEdit");
    QCOMPARE(tree->topLevelItemCount(), 2);
    tree->setCurrentItem(tree->topLevelItem(0));
    QVERIFY(!description->isEnabled());

    QTreeWidgetItem* item = tree->topLevelItem(0)->child(0)->child(0);
    QCOMPARE(item->text(0), "scale");
    QCOMPARE(item->text(1), "Float Value");
    tree->setCurrentItem(item, 3);
    QTest::keyClick(tree, Qt::Key_Space);
    QCOMPARE(item->checkState(3), Qt::Checked);
    QCOMPARE(rig.scale->displayFlags(), FLAGS | ParamImportant);
    QTest::keyClick(tree, Qt::Key_Space);
    QCOMPARE(rig.scale->displayFlags(), FLAGS);

    description->setText("Size of the grain");
    QTest::keyClick(description, Qt::Key_Return);
    QCOMPARE(rig.scale->userDescription(), "Size of the grain");
}

static const TestCase<ContainerPanelTest> test("ContainerPanelTest");

#include "ContainerPanelTest.moc"

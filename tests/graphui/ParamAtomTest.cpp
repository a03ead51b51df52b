#include "TestCase.h"

#include "NodeRig.h"
#include "UserInput.h"
#include "graphui/HVFloatValidator.h"
#include "graphui/HVIntValidator.h"
#include "graphui/HVParamAtom.h"
#include "widgets/HVColorField.h"

#include <QDomDocument>
#include <QtWidgets>

using namespace HVUtils;

class ParamAtomTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void relativeNumbers_data();
    void relativeNumbers();
    void numbersAreCommitted_data();
    void numbersAreCommitted();
    void arrowsStepAndTabApplies();
    void typedTextSurvivesOtherChanges();
    void undoReachesTheWindow();
    void leavingKeepsWhatIsNotShown();
    void sliderReachesEveryTick();
    void slidersOfAGroup();
    void scrollingPastChangesNothing();
    void colourKeepsItsLight();
    void everyKindWritesBack();
    void editsCarryTheStateBefore();
    void followsItsNode();
    void leavesNoCallbackBehind();
    void copyIsIndependent();
};

namespace {

constexpr int FLAGS = ParamEnabled | ParamImportant;

/// Records what a bound editor announces.
struct Announcements
{
    explicit Announcements(HVParamAtom* atom)
    {
        QObject::connect(atom, &HVParamAtom::addParamUndo, atom,
                         [this](HVParamAtom*, QBuffer* state) {
                             states.append(state->data());
                             delete state;
                         });
    }
    QList<QByteArray> states;
};

std::unique_ptr<HVParamAtom> editorOf(Parameter* parameter)
{
    auto atom = std::make_unique<HVParamAtom>(parameter);
    atom->createUI();
    atom->show();
    (void)QTest::qWaitForWindowActive(atom.get());
    return atom;
}

NumGroupParameter<float>* numbers(int count, float value, float maximum = 200, bool slider = true)
{
    return new NumGroupParameter<float>("f", "Factor:", nullptr, nullptr, count, 0, maximum, value,
                                        slider, FLAGS);
}

void type(QLineEdit* field, const QString& text, Qt::Key end = Qt::Key_Return)
{
    field->setFocus();
    field->selectAll();
    QTest::keyClicks(field, text);
    QTest::keyClick(field, end);
}

} // namespace

/// People in half of Europe write 0,9: the fields show and read 0.9 all the same.
void ParamAtomTest::initTestCase()
{
    QLocale::setDefault(QLocale(QLocale::German, QLocale::Germany));
}

void ParamAtomTest::relativeNumbers_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<QValidator::State>("state");
    QTest::addColumn<float>("result"); // from 1.5
    const auto row = [](const char* text, QValidator::State state, float result = 0) {
        QTest::newRow(text) << QString(text) << state << result;
    };
    row("0.900", QValidator::Acceptable, 0.9f);
    row(":*2", QValidator::Acceptable, 3);
    row(":+0.5", QValidator::Acceptable, 2);
    row(":-0.5", QValidator::Acceptable, 1);
    row(":5", QValidator::Acceptable, 5);
    row(":", QValidator::Intermediate);
    row(":*", QValidator::Intermediate);
    row(":*x", QValidator::Invalid);
    row("0,9", QValidator::Invalid);
    row("1,000", QValidator::Invalid);
}

void ParamAtomTest::relativeNumbers()
{
    QFETCH(QString, text);
    QFETCH(const QValidator::State, state);
    QFETCH(const float, result);
    const HVFloatValidator floats(0, 200, 3, nullptr);
    int pos = 0;
    QCOMPARE(floats.validate(text, pos), state);
    if (state == QValidator::Acceptable) QCOMPARE(floats.perform(1.5f, text), result);

    const HVIntValidator ints(0, 100, nullptr);
    QCOMPARE(ints.perform(8, ":+5"), 13);
    QCOMPARE(ints.perform(8, ":5"), 5);
    QCOMPARE(ints.perform(7, ":*1.5"), 11);
    QCOMPARE(ints.perform(INT_MAX, ":*9"), INT_MAX);
}

void ParamAtomTest::numbersAreCommitted_data()
{
    QTest::addColumn<QString>("typed");
    QTest::addColumn<float>("value"); // from 1.5
    QTest::addColumn<QString>("shown");
    QTest::newRow("plain") << "2" << 2.0f << "2.000";
    QTest::newRow("with a comma") << "0,25" << 0.25f << "0.250";
    QTest::newRow("twice as much") << ":*2" << 3.0f << "3.000";
    QTest::newRow("refused") << ":*200" << 1.5f << "1.500";
    QTest::newRow("out of range") << "999" << 1.5f << "1.500";
    QTest::newRow("unfinished") << ":" << 1.5f << "1.500";
    QTest::newRow("the same again") << ":+0" << 1.5f << "1.500";
}

void ParamAtomTest::numbersAreCommitted()
{
    QFETCH(const QString, typed);
    QFETCH(const float, value);
    QFETCH(const QString, shown);
    for (const Qt::Key end : {Qt::Key_Return, Qt::Key_Tab}) {
        auto* parameter = numbers(1, 1.5f);
        const auto atom = editorOf(parameter);
        auto* field = atom->findChild<QLineEdit*>();
        QCOMPARE(field->text(), "1.500");
        type(field, typed, end);
        QCOMPARE(parameter->value(0), value);
        QCOMPARE(field->text(), shown);
        QTest::keyClick(field, Qt::Key_Return); // must not apply it again
        QCOMPARE(parameter->value(0), value);
    }
}

void ParamAtomTest::arrowsStepAndTabApplies()
{
    auto* parameter =
        new NumGroupParameter<int>("n", "Number:", nullptr, nullptr, 1, 0, 20, 7, true, FLAGS);
    const auto atom = editorOf(parameter);
    auto* field = atom->findChild<QLineEdit*>();
    field->setFocus();
    QTest::keyClick(field, Qt::Key_Up, Qt::ShiftModifier);
    QCOMPARE(field->text(), "17");
    QCOMPARE(field->selectedText(), "17");
    QCOMPARE(parameter->value(0), 7);
    QTest::keyClick(field, Qt::Key_Up, Qt::ShiftModifier); // past the end
    QCOMPARE(field->text(), "17");
    QTest::keyClick(field, Qt::Key_Tab);
    QCOMPARE(parameter->value(0), 17);
    QCOMPARE(atom->findChild<QSlider*>()->value(), 17);
    type(field, "2,5", Qt::Key_Tab);
    QCOMPARE(parameter->value(0), 3);
    QCOMPARE(field->text(), "3");

    auto* fraction = numbers(1, 0.9f);
    const auto other = editorOf(fraction);
    field = other->findChild<QLineEdit*>();
    field->setFocus();
    QTest::keyClick(field, Qt::Key_Up);
    QTest::keyClick(field, Qt::Key_Return);
    QCOMPARE(fraction->value(0), 1.0f);
}

void ParamAtomTest::typedTextSurvivesOtherChanges()
{
    NodeRig rig("operator.sharpen");
    Parameter* parameter = rig.node->paramContainer()->paramLists().first().parameters.last();
    HVParamAtom atom(parameter);
    atom.setOwnsParameter(false);
    atom.setNode(rig.node);
    atom.createUI();
    auto* field = atom.findChild<QLineEdit*>();
    field->setText("0.7");
    parameter->notifyUpdate();
    QCOMPARE(field->text(), "0.7");
}

/// Once a value is applied, the field has nothing of its own to take back.
void ParamAtomTest::undoReachesTheWindow()
{
    const auto atom = editorOf(numbers(1, 1.5f));
    int undone = 0;
    auto* undo = new QAction(atom.get());
    undo->setShortcut(QKeySequence::Undo);
    atom->addAction(undo);
    connect(undo, &QAction::triggered, this, [&] { ++undone; });
    auto* field = atom->findChild<QLineEdit*>();
    type(field, "2");
    QTest::keyClick(field, Qt::Key_Z, Qt::ControlModifier);
    QCOMPARE(undone, 1);
    QTest::keyClick(field, Qt::Key_Backspace);
    QTest::keyClick(field, Qt::Key_Z, Qt::ControlModifier);
    QCOMPARE(undone, 1);
    QCOMPARE(field->text(), "2.000");
}

/// A value with more decimals than are shown is not rounded by looking at it.
void ParamAtomTest::leavingKeepsWhatIsNotShown()
{
    auto* parameter = numbers(1, 0.12345f);
    const auto atom = editorOf(parameter);
    auto* field = atom->findChild<QLineEdit*>();
    type(field, "0.123");
    QCOMPARE(parameter->value(0), 0.12345f);
}

void ParamAtomTest::sliderReachesEveryTick()
{
    auto* parameter = numbers(1, 0);
    const auto atom = editorOf(parameter);
    auto* slider = atom->findChild<QSlider*>();
    QCOMPARE(slider->maximum(), 20000);
    for (int tick = 1; tick <= 20000; ++tick) {
        slider->setValue(tick);
        if (slider->value() != tick) QCOMPARE(slider->value(), tick);
    }
    QCOMPARE(parameter->value(0), 200.0f);
}

void ParamAtomTest::slidersOfAGroup()
{
    auto* parameter = numbers(3, 1);
    const auto atom = editorOf(parameter);
    const auto fields = atom->findChildren<QLineEdit*>();
    const auto sliders = atom->findChildren<QSlider*>();
    QCOMPARE(fields.size(), 3);
    QCOMPARE(sliders[1]->accessibleName(), "Factor 2");
    sliders[1]->setValue(250);
    QCOMPARE(parameter->value(0), 1.0f);
    QCOMPARE(parameter->value(1), 2.5f);
    QCOMPARE(fields[1]->text(), "2.500");
    type(fields[2], "4");
    QCOMPARE(sliders[2]->value(), 400);
    QCOMPARE(sliders[1]->value(), 250);
}

void ParamAtomTest::scrollingPastChangesNothing()
{
    auto* parameter = numbers(1, 1);
    const auto atom = editorOf(parameter);
    auto* slider = atom->findChild<QSlider*>();
    const auto turnWheel = [slider] { Mouse().turn(slider, {5, 5}, {0, 120}); };
    atom->findChild<QLineEdit*>()->setFocus();
    turnWheel();
    QCOMPARE(parameter->value(0), 1.0f);
    slider->setFocus();
    turnWheel();
    QVERIFY(parameter->value(0) > 1);
}

void ParamAtomTest::colourKeepsItsLight()
{
    auto* parameter = new ColorParameter("c", "Colour:", nullptr, nullptr, FLAGS);
    parameter->setValue(Color{0.5f, 0.5f, 0.5f, 1});
    const auto atom = editorOf(parameter);
    auto* field = atom->findChild<HVColorField*>();
    QCOMPARE(field->color(), QColor(186, 186, 186));
    field->setColor(QColor(255, 0, 128));
    QCOMPARE(parameter->value().red, 1.0f);
    QVERIFY(std::abs(parameter->value().blue - std::pow(128 / 255.0f, 2.2f)) < 1e-5f);
    QCOMPARE(field->color(), QColor(255, 0, 128));
}

void ParamAtomTest::everyKindWritesBack()
{
    const ListItem items[] = {{5, "Five"}, {9, "Nine"}, {2, "Two"}};
    auto* list = new ListParameter("l", "List:", nullptr, nullptr, items, 3, 9, FLAGS);
    const auto listAtom = editorOf(list);
    auto* box = listAtom->findChild<QComboBox*>();
    QCOMPARE(box->currentText(), "Nine");
    box->setCurrentIndex(2);
    QCOMPARE(list->currentItem()->id, 2);

    auto* flag = new NumGroupParameter<int>("b", "On:", nullptr, nullptr, 1, 0, 1, 0, false, FLAGS);
    const auto flagAtom = editorOf(flag);
    flagAtom->findChild<QCheckBox*>()->click();
    QCOMPARE(flag->value(0), 1);

    auto* text = new StringParameter("s", "Text:", nullptr, nullptr, false, FLAGS);
    const auto textAtom = editorOf(text);
    type(textAtom->findChild<QLineEdit*>(), "Tree");
    QCOMPARE(text->value(), "Tree");

    auto* file = new StringParameter("t", "Texture:", nullptr, nullptr, true, 0);
    const auto fileAtom = editorOf(file);
    QCOMPARE(fileAtom->findChild<QPushButton*>()->text(), "Select...");
    QVERIFY(!fileAtom->findChild<QLineEdit*>()->isEnabled());
}

void ParamAtomTest::editsCarryTheStateBefore()
{
    NodeRig rig("operator.sharpen");
    Parameter* factor = rig.node->paramContainer()->getParamByName("factor");
    QVERIFY(factor);
    const float before = (*factor).operator NumGroupParameter<float>*()->value(0);
    HVParamAtom atom(factor);
    atom.setOwnsParameter(false);
    atom.setNode(rig.node);
    atom.createUI();
    const Announcements announcements(&atom);
    type(atom.findChild<QLineEdit*>(), ":+0");
    QCOMPARE(announcements.states.size(), 0);
    type(atom.findChild<QLineEdit*>(), ":-0.25");
    QCOMPARE(announcements.states.size(), 1);

    QDomDocument document;
    QVERIFY(document.setContent(announcements.states.first()));
    QCOMPARE(document.doctype().name(), "HalvornGraphNode");
    QCOMPARE(document.documentElement().tagName(), "nodes");
    QCOMPARE(rig.node->paramContainer()->loadState(document.documentElement().firstChildElement()),
             0);
    QCOMPARE((*factor).operator NumGroupParameter<float>*()->value(0), before);
    QCOMPARE(atom.findChild<QLineEdit*>()->text(), HVParamAtom::floatToString(before));
}

void ParamAtomTest::followsItsNode()
{
    NodeRig rig("operator.sharpen");
    Parameter* factor = rig.node->paramContainer()->getParamByName("factor");
    HVParamAtom atom(factor);
    atom.setOwnsParameter(false);
    atom.setNode(rig.node);
    atom.createUI();
    auto* field = atom.findChild<QLineEdit*>();
    rig.set("factor", 0.25);
    QCOMPARE(field->text(), "0.250");
    factor->setDisplayFlagZero(ParamEnabled);
    QVERIFY(!field->isEnabled());
    rig.node->paramContainer()->setParamListState(0, false, true);
    factor->notifyUpdate();
    QVERIFY(field->isHidden());

    atom.setInDestruction(true);
    rig.set("factor", 0.5);
    QCOMPARE(field->text(), "0.250");
    field->setText("0.9");
    emit field->editingFinished();
    QCOMPARE(rig.node->paramContainer()->getFloatParam("factor"), 0.5f);
}

void ParamAtomTest::leavesNoCallbackBehind()
{
    NodeRig rig("operator.sharpen");
    const auto callbacks = [&] { return rig.node->paramContainer()->paramCallbacks().size(); };
    const auto before = callbacks();
    {
        HVParamAtom atom(rig.node->paramContainer()->getParamByName("factor"));
        atom.setOwnsParameter(false);
        atom.setNode(rig.node);
        atom.createUI();
        const HVParamAtom copy(atom);
        QCOMPARE(callbacks(), before + 2);
    }
    QCOMPARE(callbacks(), before);
    rig.set("factor", 0.5);
}

void ParamAtomTest::copyIsIndependent()
{
    auto* parameter = numbers(1, 1.5f);
    const auto atom = editorOf(parameter);
    const HVParamAtom copy(*atom);
    auto* field = copy.findChild<QLineEdit*>();
    QCOMPARE(field->text(), "1.500");
    type(field, "3");
    QCOMPARE(parameter->value(0), 1.5f);
}

static TestCase<ParamAtomTest> registration("ParamAtomTest");
#include "ParamAtomTest.moc"

#include "TestCase.h"

#include "hv_utils/hvu_base64.h"
#include "hv_utils/hvu_paramcontainer.h"

using namespace HVUtils;

namespace {

/// Notes what a container announces.
struct Listener
{
    explicit Listener(IParameterContainer* container)
    {
        container->paramCallbacks().append({paramChangeCallback<Listener>, this});
    }
    void paramChanged(Parameter* parameter) { heard.append(parameter ? parameter->name() : "*"); }
    QStringList taken() { return std::exchange(heard, {}); }

    QStringList heard;
};

/// A container with one parameter of each common kind.
struct Fixture
{
    Fixture()
    {
        colors.red = 1.0f;
        container.paramLists().append({"basic", true, {&number, &three, &color, &list, &text}});
    }

    ParameterContainer container{"node.type", "Node"};
    Listener listener{&container};
    float value = 0;
    Color colors;
    NumGroupParameter<float>& number =
        *new NumGroupParameter<float>("number", "", &container, &value, 1, 0, 10, 2, false, 5);
    NumGroupParameter<int>& three =
        *new NumGroupParameter<int>("three", "", &container, nullptr, 3, 0, 9, 1, false, 1);
    ColorParameter& color = *new ColorParameter("value3d", "", &container, &colors, 1);
    const ListItem items[2] = {{3, "Three"}, {7, "Seven"}};
    ListParameter& list = *new ListParameter("list", "", &container, nullptr, items, 2, 7, 1);
    StringParameter& text = *new StringParameter("text", "", &container, nullptr, false, 1);
};

} // namespace

class ParamsTest : public QObject
{
    Q_OBJECT

private slots:
    void numberGroups()
    {
        Fixture f;
        QCOMPARE(f.value, 2.0f);
        QCOMPARE(f.number.setValue(11, 0), -1);
        QCOMPARE(f.number.setValue(2, 0), 0);
        QCOMPARE(f.listener.taken(), QStringList("number")); // an equal value is announced too
        const int bad[] = {4, 5, 10};
        QCOMPARE(f.three.setValues(bad, -1), -1);
        QCOMPARE(f.three.value(0), 1);
        const int equal[] = {1, 1, 1};
        QCOMPARE(f.three.setValues(equal, 3), 0);
        QVERIFY(f.listener.taken().isEmpty());
        QCOMPARE(f.three.setValues(bad, 2), 2);
        QCOMPARE(f.three.value(1), 5);
        QCOMPARE(f.three.value(2), 1);
        QCOMPARE(f.listener.taken(), QStringList("three"));

        QCOMPARE(f.three.type(), IntGroupParamType);
        const auto typeOf = [](int count, int maximum) {
            return NumGroupParameter<int>("", "", nullptr, nullptr, count, 0, maximum, 0, false, 1)
                .type();
        };
        QCOMPARE(typeOf(1, 1), BoolParamType);
        QCOMPARE(typeOf(1, 2), IntGroupParamType);
        QCOMPARE(typeOf(2, 1), IntGroupParamType);
        NumGroupParameter<float> free("", "", nullptr, nullptr, 1, 1, 0, 0, false, 1);
        QCOMPARE(free.setValue(500, 0), 0);
    }

    void colors()
    {
        Fixture f;
        QCOMPARE(f.color.setValue(Color{1.5f, 0, 0, 1}), 0);
        QCOMPARE(f.color.setValue(Color{0, 0, 0, 1.2f}), -1);
        QCOMPARE(f.color.setValue(Color{-0.1f, 0, 0, 1}), -1);
        f.color.setValue(Color{0.2155f, 0, 0, 1});
        f.listener.taken();
        // These are the bytes it shows already: its precision stays.
        QCOMPARE(f.color.setValue(127, 0, 0, 255, 2.2f, 0.45454544f), 0);
        QCOMPARE(f.colors.red, 0.2155f);
        QVERIFY(f.listener.taken().isEmpty());
        QCOMPARE(f.color.setValue(128, 0, 0, 255, 2.2f, 0.45454544f), 0);
        QVERIFY(std::fabs(f.colors.red - 0.21952f) < 1e-4f);
    }

    void listsTextsAndFlags()
    {
        Fixture f;
        QCOMPARE(f.container.getListParam("list")->name, "Seven");
        QCOMPARE(f.list.setValue(4), -1);
        QCOMPARE(f.list.setValueByIndex(2), -1);
        QCOMPARE(f.list.setValueByIndex(1), 0);
        f.text.setValue("");
        QVERIFY(f.listener.taken().isEmpty());
        f.list.setValue(3);
        f.text.setValue("é");
        QCOMPARE(f.listener.taken(), QStringList({"list", "text"}));

        f.text.setDisplayFlagOne(5); // one of the bits is set
        f.text.setDisplayFlagZero(4);
        QVERIFY(f.listener.taken().isEmpty());
        f.text.setDisplayFlagOne(4);
        QCOMPARE(f.container.paramFlags("text"), 5);
        f.text.setDisplayFlagZero(1);
        QCOMPARE(f.text.displayFlags(), 4);
        QCOMPARE(f.listener.taken().size(), 2);
    }

    void buttons_data()
    {
        QTest::addColumn<int>("style");
        QTest::addColumn<QString>("states"); // after pressing 0, 1, 1; capitals: announced
        QTest::newRow("push") << 0 << "AA000 AA000 AA000";
        QTest::newRow("toggle") << 1 << "A100 A110 A100";
        QTest::newRow("radio") << 2 << "A100 A010 010";
        QTest::newRow("exclusive") << 3 << "A100 A010 A000";
    }

    void buttons()
    {
        QFETCH(int, style);
        QFETCH(QString, states);
        ParameterContainer container("", "");
        Listener listener(&container);
        QList<ButtonGroupParameter::Item> items(3);
        ButtonGroupParameter group("buttons", "", &container, items, false, 1,
                                   ButtonGroupParameter::Style(style), 1);
        QStringList seen;
        for (int button : {0, 1, 1}) {
            group.press(button);
            seen.append(QString("A").repeated(listener.taken().size()));
            for (const auto& item : items) seen.last() += item.pressed ? "1" : "0";
        }
        QCOMPARE(seen.join(" "), states);
        group.press(3);
        QVERIFY(listener.taken().isEmpty());
    }

    void clones()
    {
        Fixture f;
        const float outside = 20; // put there past the setter, as filter code may
        f.value = outside;
        for (Parameter* parameter : f.container.paramLists().first().parameters) {
            const std::unique_ptr<Parameter> copy(parameter->clone());
            QCOMPARE(copy->type(), parameter->type());
            QVERIFY(!copy->container());
        }
        const std::unique_ptr<Parameter> copy(f.number.clone());
        QCOMPARE(static_cast<NumGroupParameter<float>*>(*copy)->value(0), outside);
        QVERIFY(!GroupBoxParameter("", "", nullptr, 1).clone());
    }

    void lookups()
    {
        Fixture f;
        auto* other =
            new NumGroupParameter<int>("value1d", "", &f.container, nullptr, 1, 0, 9, 4, false, 1);
        f.container.paramLists().prepend({"first", true, {other}});
        QCOMPARE(f.container.getParamByName("value", ColorParamType), &f.color);
        QCOMPARE(f.container.getParamByName("value"), other);
        QCOMPARE(f.container.getIntParam("value1d"), 4);
        QCOMPARE(f.container.getIntParam("three", 2), 1);
        QCOMPARE(f.container.groupParamSize("three"), 3);
        QCOMPARE(f.container.groupParamSize("value3d"), 0);
        QCOMPARE(f.container.getFloatParam("nothing"), 0.0f);
        QCOMPARE(f.container.getColorParam("nothing"), (Color{0, 0, 0, 1}));
        QVERIFY(f.container.getStringParam("nothing").isNull());
        QCOMPARE(ParameterContainer("", "").name(), "ParamSet");
    }

    void blockedSignalsComeLater()
    {
        Fixture f;
        f.container.blockSignals(true);
        for (int i = 0; i < 3; ++i) f.number.setValue(float(i), 0);
        f.container.blockSignals(true);
        f.text.setValue("x");
        QVERIFY(f.listener.taken().isEmpty());
        f.container.setParamListState(0, false, true);
        QCOMPARE(f.listener.taken(), QStringList("paramListState"));
        f.container.blockSignals(false);
        QCOMPARE(f.listener.taken(), QStringList({"number", "text"}));
        f.container.blockSignals(false);
        QVERIFY(f.listener.taken().isEmpty());
    }

    void undoBlocksEndOneAnother()
    {
        struct Log
        {
            void undoBlockBegin(IParameterContainer*, const QString& text, int) { log += text; }
            void undoBlockEnd(IParameterContainer*, bool commit) { log += commit ? "+" : "-"; }
            QString log;
        } log;
        Fixture f;
        const UndoBlockCallback callback{undoBlockBeginCallback<Log>, undoBlockEndCallback<Log>,
                                         &log};
        f.container.setUndoBlockCallback(&callback);
        f.container.undoBlockBegin("a", 0);
        f.container.undoBlockBegin("b", 0);
        f.container.undoBlockEnd(false);
        QCOMPARE(log.log, "a+b-");
    }

    void referenceCopiesShareParameters()
    {
        auto f = std::make_unique<Fixture>();
        const std::unique_ptr<IParameterContainer> copy(f->container.referenceCopy());
        {
            const std::unique_ptr<IParameterContainer> shortLived(f->container.referenceCopy());
        }
        Listener listener(copy.get());
        f->number.setValue(5, 0);
        QCOMPARE(listener.taken(), QStringList("number"));
        QCOMPARE(copy->getFloatParam("number"), 5.0f);
        f.reset();
        QVERIFY(copy->paramLists().first().parameters.isEmpty());
    }

    void keysInterpolate()
    {
        Fixture f;
        QCOMPARE(f.number.setKeyframeAt(0), 0);
        const float ten = 10;
        QCOMPARE(f.number.setKeyframeAt(10, &ten), 0);
        QCOMPARE(f.number.setKeyframeAt(10), -1);
        QCOMPARE(f.number.setKeyframeAt(100), -1);
        f.number.setCurrentFrame(5);
        QCOMPARE(f.value, 6.0f);
        f.number.setValue(1, 0); // between keys an edit lasts until the next frame
        f.number.setCurrentFrame(15);
        QCOMPARE(f.value, 10.0f);
        f.number.setCurrentFrame(10);
        f.number.setValue(4, 0); // on a key it changes the key
        f.number.setCurrentFrame(5);
        QCOMPARE(f.value, 3.0f);
        QCOMPARE(f.number.moveKeyframe(10, 10), -1);
        QCOMPARE(f.number.moveKeyframe(10, 0), 0); // replaces the key there
        QCOMPARE(f.number.keyframes(), QList<int>{0});
        QCOMPARE(f.value, 4.0f);
        QCOMPARE(f.number.deleteKeyframe(1), -1);

        const int keys[] = {2147483647, -3, 3, -2147483647, 0, 0};
        NumGroupParameter<int> wide("", "", nullptr, nullptr, 3, 1, 0, 0, false, 1);
        wide.setKeyframeAt(0, keys);
        wide.setKeyframeAt(2, keys + 3);
        wide.setCurrentFrame(1);
        QCOMPARE(wide.value(0), 0);
        QCOMPARE(wide.value(1), -2); // halves go away from zero
        QCOMPARE(wide.value(2), 2);

        f.color.setKeyframeAt(0, {0, 0, 0, 0.2f});
        f.color.setKeyframeAt(10, {1, 1, 0, 1});
        f.color.setCurrentFrame(5);
        QCOMPARE(f.colors, (Color{0.5f, 0.5f, 0, 0.2f}));
    }

    void containersKeyAllParameters()
    {
        Fixture f;
        QCOMPARE(f.container.setKeyframeAt(4), 0);
        QCOMPARE(f.container.setKeyframeAt(4), -1);
        QCOMPARE(f.container.keyframes(), QList<int>{4});
        QCOMPARE(f.container.moveKeyframe(4, 6), 0);
        QVERIFY(f.color.isKeyframe(6) && f.three.isKeyframe(6) && !f.container.isKeyframe(4));
        QCOMPARE(f.container.setCurrentFrame(100), -1);
        QCOMPARE(f.container.deleteKeyframe(6), 0);
    }

    void base64()
    {
        QCOMPARE(toBase64("abc"), "//5hAGIAYwA=");
        for (const QString text : {"", "Größe 🎨", "\u4e2d\u6587"})
            QCOMPARE(fromBase64(toBase64(text)), text);
        QCOMPARE(fromBase64("AGEAYg=="), QString::fromUtf16(u"\u6100\u6200"));
        QCOMPARE(fromBase64("/v8AYQBi"), "ab");
    }
};

static const TestCase<ParamsTest> paramsTest("ParamsTest");
#include "ParamsTest.moc"

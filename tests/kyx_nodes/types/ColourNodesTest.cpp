#include "NodeRig.h"
#include "TestCase.h"

/// Nodes that change every pixel by itself.
class ColourNodesTest : public QObject
{
    Q_OBJECT

private slots:
    void samples_data();
    void samples();
    void levelsStayInOrder();
    void constShowsWhatCanBeEdited();
};

static TestCase<ColourNodesTest> test("ColourNodesTest");

using Inputs = QList<std::pair<const char*, unsigned int>>;
using Settings = QList<std::pair<const char*, double>>;

void ColourNodesTest::samples_data()
{
    QTest::addColumn<QString>("type");
    QTest::addColumn<Inputs>("inputs");
    QTest::addColumn<Settings>("settings");
    QTest::addColumn<QString>("output");
    QTest::addColumn<unsigned int>("result");
    int number = 0;
    const auto add = [&](const char* type, const Inputs& inputs, const Settings& settings,
                         const char* output, unsigned int result) {
        QTest::addRow("%s %d", type, ++number) << type << inputs << settings << output << result;
    };
    add("generator.const", {}, {}, "out", 0x808080);
    add("operator.inversion", {}, {}, "out", 128);
    add("operator.inversion", {}, {}, "outRgb", 0x808080);
    add("operator.inversion", {{"in", 40}}, {}, "outRgb", 0xD7D7D7);
    add("operator.inversion", {{"inRgb", 0x123456}}, {}, "outRgb", 0xEDCBA9);
    add("operator.rgba", {}, {{"Red", 10}, {"Green", 20}, {"Blue", 30}}, "out rgb", 0x0A141E);
    add("operator.rgba", {{"rgb", 0xF01010}}, {{"Red", 50}, {"Green", -50}}, "out rgb", 0xFF0010);
    add("operator.rgba", {}, {{"Alpha", -9}}, "out alpha", 255);
    add("operator.rgba", {{"alpha", 3}}, {}, "out alpha", 255);
    add("operator.rgba", {{"alpha", 200}}, {{"Alpha", -255}}, "out alpha", 0);
    add("operator.hsv", {}, {{"Value", 90}}, "out rgb", 0x808080);
    add("operator.hsv", {}, {}, "out alpha", 128);
    add("operator.hsv", {{"rgb", 0x123456}}, {}, "out rgb", 0x113456);
    add("operator.hsv", {{"rgb", 0xFF002A}}, {{"Hue", 30}}, "out rgb", 0xFF0004);
    add("operator.hsv", {{"rgb", 0x808080}}, {{"Saturation", 100}}, "out rgb", 0x804E4E);
    add("operator.levels", {}, {}, "out", 0x808080);
    add("operator.levels", {{"source", 0x123456}}, {}, "out", 0x123456);
    const Settings narrow{{"Black point", 64}, {"White point", 192}};
    add("operator.levels", {{"source", 0x8020C8}}, narrow, "out", 0x7F00FF);
    add("operator.levels", {{"source", 0x96C800}, {"white point", 100}}, {{"Black point", 200}},
        "out", 0x7FFE00);
    add("operator.levels", {{"source", 0xFE01FF}}, {{"Gamma", -100}}, "out", 0x0000FF);
    add("operator.levels", {{"source", 0x646464}, {"white point", 128}, {"black point", 128}}, {},
        "out", 0);
}

void ColourNodesTest::samples()
{
    QFETCH(QString, type);
    QFETCH(Inputs, inputs);
    QFETCH(Settings, settings);
    QFETCH(QString, output);
    QFETCH(unsigned int, result);
    NodeRig node(type);
    for (const auto& [name, value] : inputs) node.feed(name, value);
    for (const auto& [name, value] : settings) node.set(name, value);
    QCOMPARE(QString::number(node.sample(output.toUtf8()), 16), QString::number(result, 16));
}

void ColourNodesTest::levelsStayInOrder()
{
    NodeRig node("operator.levels");
    const auto value = [&](const char* name) {
        return node.node->paramContainer()->getIntParam(name);
    };
    node.set("White point", 150).set("Black point", 200);
    QCOMPARE(value("White point"), 201);
    node.set("White point", 10);
    QCOMPARE(value("Black point"), 9);

    node.feed("black point", 5);
    QVERIFY(!node.isEnabled("Black point"));
    QVERIFY(node.isEnabled("White point"));
    node.terminal("black point")->disconnectAll();
    QVERIFY(node.isEnabled("Black point"));
}

void ColourNodesTest::constShowsWhatCanBeEdited()
{
    NodeRig node("generator.const");
    QVERIFY(node.isEnabled("value1d") && node.isEnabled("value3d"));
    HVNodes::Node* inversion = node.graph.addNode("operator.inversion");
    NodeRig::connect(node.node, "out", inversion, "in");
    QVERIFY(node.isEnabled("value1d") && !node.isEnabled("value3d"));
    node.terminal("out")->disconnectAll();
    NodeRig::connect(node.node, "out", inversion, "inRgb");
    QVERIFY(!node.isEnabled("value1d") && node.isEnabled("value3d"));
    node.terminal("out")->disconnectAll();
    QVERIFY(node.isEnabled("value1d") && node.isEnabled("value3d"));
}

#include "ColourNodesTest.moc"

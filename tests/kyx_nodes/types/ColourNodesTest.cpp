/*
 * Checks nodes that work out each pixel's colour without looking at its neighbours, by comparing
 * their output with values worked out beforehand. Most of it is one table of rows that
 * samples_data() fills; Qt Test runs that before samples(), which it then calls once for each row.
 * The other two tests build a single node and look at its parameters, not its pixels: how they
 * correct each other and when connections disable them.
 */
#include "TestCase.h"
#include "kyx_nodes/types/SampleTable.h"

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

using Inputs = SampleTable::Inputs;
using Settings = NodeRig::Settings;

void ColourNodesTest::samples_data()
{
    // A row gives the node type, the values fed to its inputs, its settings, the output to read
    // and the value expected there. Inputs left out stay unconnected, so rows with empty braces
    // pin down the defaults.
    SampleTable add;
    add("generator.const", {}, {}, "out", 0x808080);
    add("operator.inversion", {}, {}, "out", 128);
    add("operator.inversion", {}, {}, "outRgb", 0x808080);
    add("operator.inversion", {{"in", 40}}, {}, "outRgb", 0xD7D7D7);
    add("operator.inversion", {{"inRgb", 0x123456}}, {}, "outRgb", 0xEDCBA9);
    add("operator.rgba", {}, {{"Red", 10}, {"Green", 20}, {"Blue", 30}}, "out rgb", 0x0A141E);
    // Settings are added to the channels and clamped: 240 + 50 stops at 255 and 16 - 50 at 0.
    add("operator.rgba", {{"rgb", 0xF01010}}, {{"Red", 50}, {"Green", -50}}, "out rgb", 0xFF0010);
    add("operator.rgba", {}, {{"Alpha", -9}}, "out alpha", 255);
    add("operator.rgba", {{"alpha", 3}}, {}, "out alpha", 255);
    add("operator.rgba", {{"alpha", 200}}, {{"Alpha", -255}}, "out alpha", 0);
    add("operator.hsv", {}, {{"Value", 90}}, "out rgb", 0x808080);
    add("operator.hsv", {}, {}, "out alpha", 128);
    // Even with no settings the way through HSV and back is not exact: red drops from 0x12 to
    // 0x11.
    add("operator.hsv", {{"rgb", 0x123456}}, {}, "out rgb", 0x113456);
    // Hue stops at its upper end instead of wrapping round to red; 0xFF0004 is also what
    // joinHSVtoRGB gives for hue 255.
    add("operator.hsv", {{"rgb", 0xFF002A}}, {{"Hue", 30}}, "out rgb", 0xFF0004);
    // Grey counts as hue 0, so added saturation turns it red: green and blue fall to 128 * 155 /
    // 255, about 78 or 0x4E.
    add("operator.hsv", {{"rgb", 0x808080}}, {{"Saturation", 100}}, "out rgb", 0x804E4E);
    add("operator.levels", {}, {}, "out", 0x808080);
    add("operator.levels", {{"source", 0x123456}}, {}, "out", 0x123456);
    const Settings narrow{{"Black point", 64}, {"White point", 192}};
    // 128 lies halfway between 64 and 192 and gives 127.5, cut to 0x7F. 32 is below the black
    // point and 200 above the white point, so they end at 0 and 255.
    add("operator.levels", {{"source", 0x8020C8}}, narrow, "out", 0x7F00FF);
    // The connected white point lies below the black point, yet the range still runs upwards from
    // 100 to 200: 150 lands in the middle.
    add("operator.levels", {{"source", 0x96C800}, {"white point", 100}}, {{"Black point", 200}},
        "out", 0x7FFE00);
    add("operator.levels", {{"source", 0xFE01FF}}, {{"Gamma", -100}}, "out", 0x0000FF);
    // Equal points leave a range of zero width, which must still give a defined result.
    add("operator.levels", {{"source", 0x646464}, {"white point", 128}, {"black point", 128}}, {},
        "out", 0);

    add("operator.weightmix", {}, {}, "out", 0x808080);
    add("operator.weightmix", {}, {{"mode", 1}}, "out 1d", 128);
    add("operator.weightmix", {{"in1 1d", 0}, {"in2 1d", 255}}, {}, "out 1d", 128);
    add("operator.weightmix", {{"in1", 0x0A141E}}, {{"weight", 0}}, "out", 0x808080);
    add("operator.weightmix", {{"in1", 0x0A141E}}, {{"weight", 1}, {"mode", 1}}, "out", 0x0A141E);
    // A connected weight replaces the setting: 255 takes in1 entirely although the setting says 0.
    add("operator.weightmix", {{"in1", 0x0A141E}, {"weight", 255}}, {{"weight", 0}}, "out",
        0x0A141E);
    // 200 * 0.3 + 128 * 0.7 is 149.6. The 1d output rounds it to 150, while the colour output in
    // the next row cuts it to 149, 0x95.
    add("operator.weightmix", {{"in1 1d", 200}}, {{"mode", 1}, {"weight", 0.3}}, "out 1d", 150);
    add("operator.weightmix", {{"in1", 0xC8C8C8}}, {{"mode", 1}, {"weight", 0.3}}, "out", 0x959595);
    // Checks each mode twice, on colours and on their lowest bytes through the 1d terminals, so
    // both paths must agree.
    const auto mixed = [&](int mode, unsigned int a, unsigned int b, unsigned int result) {
        add("operator.arithmix", {{"in1", a}, {"in2", b}}, {{"mode", mode}}, "out", result);
        add("operator.arithmix", {{"in1 1d", a & 0xFF}, {"in2 1d", b & 0xFF}}, {{"mode", mode}},
            "out 1d", result & 0xFF);
    };
    // Channels are clamped separately: 200 + 200 stops at 255 and carries nothing into red.
    mixed(0, 0x0AC801, 0x0AC802, 0x14FF03);
    mixed(1, 0x643264, 0x326432, 0x320032);
    mixed(2, 0x641E64, 0x1E641E, 0x464646);
    mixed(3, 0xFF8040, 0xFF8041, 0xFF8020);
    // Covers zero in the second input: 255 with 0 gives 255, and 0 with 0 gives 0.
    mixed(4, 0xFF00FF, 0xFF0000, 0x7F00FF);
    mixed(5, 0x00FF01, 0xFF0002, 0x808002);
    mixed(6, 0x010203, 0x030201, 0x010201);
    mixed(7, 0x010203, 0x030201, 0x030203);
    add("operator.join", {}, {}, "rgb", 0x808080);
    // The gray input stands in for the unconnected r and b, while the connected g keeps its own
    // value.
    add("operator.join", {{"gray", 77}, {"g", 200}}, {}, "rgb", 0x4DC84D);
    add("operator.join", {{"b", 200}}, {}, "rgb", 0x8080C8);
    add("operator.split", {}, {}, "b", 128);
    add("operator.split", {{"rgb", 0x123456}}, {}, "r", 0x12);
    add("operator.split", {{"rgb", 0x123456}}, {}, "b", 0x56);
    // Indexed by conversion. 85 is a third of 255, and 54 is about 0.2126 of it, the usual
    // luminance weight of red.
    const unsigned int reds[] = {85, 54, 255, 0, 0, 255, 170, 54};
    for (int mode = 0; mode < 8; ++mode)
        add("operator.grayscale", {{"rgb", 0xFF0000}}, {{"conversion", mode}}, "out", reds[mode]);
    add("operator.grayscale", {{"rgb", 0xFFFFFF}}, {{"conversion", 1}}, "out3d", 0xFFFFFF);
    add("operator.grayscale", {{"rgb", 0x646464}}, {{"conversion", 7}, {"r", -5}}, "out", 0);
    add("operator.grayscale", {{"rgb", 0x646464}}, {{"conversion", 7}, {"g", 5}}, "out", 255);
    add("operator.grayscale", {}, {{"conversion", 6}}, "out", 128);

    add("operator.splitRGBtoHSV", {}, {}, "v", 0);
    // A full turn of hue has 256 steps: yellow at 60 degrees is 42.7, rounded to 43.
    const std::pair<unsigned int, unsigned int> hues[] = {
        {0x808080, 0},   {0xFF0000, 0},   {0xFFFF00, 43}, {0x00FF00, 85},
        {0x00FFFF, 128}, {0xFF00FF, 213}, {0xFF0004, 255}};
    for (const auto& [colour, hue] : hues)
        add("operator.splitRGBtoHSV", {{"rgb", colour}}, {}, "h", hue);
    add("operator.splitRGBtoHSV", {{"rgb", 0x808080}}, {}, "s", 0);
    add("operator.splitRGBtoHSV", {{"rgb", 0x204080}}, {}, "s", 191);
    add("operator.splitRGBtoHSV", {{"rgb", 0x204080}}, {}, "v", 0x80);
    add("operator.joinHSVtoRGB", {}, {}, "rgb", 0);
    add("operator.joinHSVtoRGB", {{"v", 100}}, {}, "rgb", 0x646464);
    // These values fit a hue rounded to whole degrees: 170 * 360 / 256 gives 239, one short of
    // blue, which leaves 255 / 60, about 4, in green.
    const std::pair<unsigned int, unsigned int> samples[] = {
        {0, 0xFF0000}, {85, 0x00FF00}, {128, 0x00FFFF}, {170, 0x0004FF}, {255, 0xFF0004}};
    for (const auto& [hue, colour] : samples)
        add("operator.joinHSVtoRGB", {{"h", hue}, {"s", 255}, {"v", 255}}, {}, "rgb", colour);
    add("operator.splitRGBtoCMYK", {}, {}, "k", 0);
    add("operator.splitRGBtoCMYK", {{"rgb", 0x008000}}, {}, "c", 255);
    add("operator.splitRGBtoCMYK", {{"rgb", 0x008000}}, {}, "m", 0);
    add("operator.splitRGBtoCMYK", {{"rgb", 0x008000}}, {}, "y", 255);
    add("operator.splitRGBtoCMYK", {{"rgb", 0x008000}}, {}, "k", 127);
    add("operator.joinCMYKtoRGB", {}, {}, "rgb", 0);
    // One connected input is enough to leave the black default above; the missing inks then count
    // as 0, which gives white.
    add("operator.joinCMYKtoRGB", {{"c", 0}}, {}, "rgb", 0xFFFFFF);
    add("operator.joinCMYKtoRGB", {{"c", 255}, {"k", 127}}, {}, "rgb", 0x008080);
    add("operator.convert1dto3d", {}, {{"input", 5}}, "rgb", 0);
    const unsigned int colours[] = {0x640000, 0x006400, 0x000064, 0,        0,
                                    0x646464, 0x9BFFFF, 0xFF9BFF, 0xFFFF9B, 0x9B9B9B};
    for (int channel = 0; channel < 10; ++channel)
        add("operator.convert1dto3d", {{"in", 100}}, {{"input", channel}}, "rgb", colours[channel]);
    add("operator.convert3dto1d", {}, {}, "out", 0);
    // Indexed by channel. For example, saturation is (200 - 30) / 200 of 255, about 217, and the
    // last entry, black, is 255 - 200.
    const unsigned int channels[] = {200, 30, 50, 250, 217, 200, 0, 217, 191, 55};
    for (int channel = 0; channel < 10; ++channel)
        add("operator.convert3dto1d", {{"rgb", 0xC81E32}}, {{"output", channel}}, "out",
            channels[channel]);

    const auto posterized = [&](const Settings& settings, unsigned int colour, unsigned int grey) {
        add("operator.threshold", {{"source", colour}}, settings, "out", grey * 0x010101);
    };
    posterized({}, 0x7F7F7F, 0);
    posterized({}, 0x808080, 255);
    posterized({}, 0x80807F, 0);
    // Smooth 20 ramps over 51 levels, 20% of 255, on both sides of 127.5. So 100 gives (100 -
    // 76.5) / 102 * 255 = 58.75, cut to 58.
    const std::pair<unsigned int, unsigned int> band[] = {
        {76, 0}, {77, 1}, {100, 58}, {127, 126}, {128, 128}, {150, 183}, {178, 253}, {179, 255}};
    for (const auto& [grey, result] : band) posterized({{"Smooth", 20}}, grey * 0x010101, result);
    posterized({{"Smooth", 100}}, 0x646464, 99);
    posterized({{"Smooth", 100}}, 0x030303, 2);
    // At either end of the threshold range no ramp is left, whatever Smooth says: the change is a
    // hard step at 0 or at 255.
    posterized({{"Threshold", 0}, {"Smooth", 50}}, 0, 255);
    posterized({{"Threshold", 100}, {"Smooth", 50}}, 0xFEFEFE, 0);
    posterized({{"Threshold", 100}, {"Smooth", 50}}, 0xFFFFFF, 255);
    // The connected threshold is a level from 0 to 255, unlike the setting, which goes up to 100.
    // A source equal to it counts as above.
    add("operator.threshold", {{"source", 0x7F7F7F}, {"threshold", 128}}, {}, "out", 0);
    add("operator.threshold", {{"source", 0x808080}, {"threshold", 128}}, {}, "out", 0xFFFFFF);
    add("operator.threshold", {{"low", 0x123456}}, {}, "out", 0x808080);
}

void ColourNodesTest::samples()
{
    SampleTable::compare();
}

// The point set last wins, and the other moves to stay one level away on its proper side. A
// connected input disables the matching parameter until it is disconnected.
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

// The kind of input that the output feeds decides which value can be edited; with no connection
// both can.
void ColourNodesTest::constShowsWhatCanBeEdited()
{
    NodeRig node("generator.const");
    QVERIFY(node.isEnabled("value1d") && node.isEnabled("value3d"));
    HVNodes::Node* inversion = node.graph.addNode("operator.inversion");
    NodeRig::connect(node.node, "out", inversion, "in");
    QVERIFY(node.isEnabled("value1d") && !node.isEnabled("value3d"));
    // The old connection has to go first, or both kinds of input would be connected at once and
    // the next check would not isolate the colour case.
    node.terminal("out")->disconnectAll();
    NodeRig::connect(node.node, "out", inversion, "inRgb");
    QVERIFY(!node.isEnabled("value1d") && node.isEnabled("value3d"));
    node.terminal("out")->disconnectAll();
    QVERIFY(node.isEnabled("value1d") && node.isEnabled("value3d"));
}

#include "ColourNodesTest.moc"

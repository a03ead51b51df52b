/*
 * Checks nodes that draw patterns or look at neighbouring pixels, by comparing a few chosen pixels
 * with known colours. samples_data() lists type, image size, settings and expected places, and
 * samples() builds a rig for each row, picks the colour output and compares. The other tests cover
 * what such a table can't show: relations between whole images, values sampled without a full run,
 * and parameters that change or disable each other. Settings and connections of a rig last from
 * one call to the next, so the order of calls within a test matters.
 */
#include "NodeRig.h"
#include "TestCase.h"
#include "kyx_nodes/hvkn_curves.h"

/// Nodes whose pixels depend on where they are.
class GeneratorNodesTest : public QObject
{
    Q_OBJECT

private slots:
    void samples_data();
    void samples();
    void noiseHasOneFieldForEachColour();
    void noiseFollowsItsSettings();
    void gradientsTakeColoursAndPlaces();
    void checksCanBeLargePixels();
    void frameHasMasksAndRim();
    void blurLeavesOutWhatIsMissing();
    void levelsOfWavesStayInOrder();
    void editorsFollowConnections();
    void gammaCurve();
};

static TestCase<GeneratorNodesTest> test("GeneratorNodesTest");

using Settings = NodeRig::Settings;

/// What a pixel is expected to be.
struct Place
{
    int x;
    int y;
    // Only the low 24 bits count, because hex() drops the alpha.
    unsigned int colour;
};
using Places = QList<Place>;

// Compares colours as text, so that a failure prints hexadecimal digits. Masking the alpha lets an
// opaque pixel match a plain constant: 0xFF020000 becomes "20000", without leading zeros.
static QByteArray hex(unsigned int colour)
{
    return QByteArray::number(colour & 0xFFFFFF, 16);
}

void GeneratorNodesTest::samples_data()
{
    QTest::addColumn<QString>("type");
    QTest::addColumn<QSize>("size");
    QTest::addColumn<Settings>("settings");
    QTest::addColumn<Places>("places");
    int number = 0;
    // The counter runs on across types, which keeps row names unique: four sines, two pulses and
    // four triangles make the first gradient "operator.gradient3color 11". A row put in between
    // renames all later ones.
    const auto add = [&](const char* type, const QSize& size, const Settings& settings,
                         const Places& places) {
        QTest::addRow("%s %d", type, ++number) << type << size << settings << places;
    };
    constexpr unsigned int WHITE = 0xFFFFFF;
    constexpr unsigned int GREY = 0x808080;
    constexpr unsigned int RED = 0xFF0000;
    constexpr unsigned int GREEN = 0x00FF00;
    constexpr unsigned int BLUE = 0x0000FF;

    const QSize wide(200, 3);
    // One wave spans the 200 pixels and starts at its top, so x 100 is half a wave further, at the
    // bottom.
    add("generator.sine", wide, {}, {{0, 0, WHITE}, {100, 2, 0}});
    add("generator.sine", wide, {{"amplitude", 3}, {"offset", 3}}, {{0, 0, WHITE}, {100, 0, 0}});
    add("generator.sine", {3, 200}, {{"dirAxis", 1}}, {{0, 0, WHITE}, {2, 100, 0}});
    add("generator.sine", wide, {{"phase", 180}}, {{0, 0, 0}, {100, 0, WHITE}});
    // The pixel at exactly half the wave still belongs to the white part.
    add("generator.pulse", wide, {}, {{0, 0, WHITE}, {100, 0, WHITE}, {101, 0, 0}, {199, 0, 0}});
    // A quarter of a wave is 50 pixels, so the start is black up to x 49.
    add("generator.pulse", wide, {{"phase", -90}}, {{0, 0, 0}, {49, 0, 0}, {60, 0, WHITE}});
    add("generator.triangle", wide, {},
        {{0, 0, 0}, {50, 0, GREY}, {100, 0, WHITE}, {150, 0, GREY}});
    // With the peak at the end the wave just rises: 199 / 200 * 255 is 253.7, rounded to 0xFE.
    add("generator.triangle", wide, {{"peak", 1}}, {{0, 0, 0}, {100, 0, GREY}, {199, 0, 0xFEFEFE}});
    // With the peak at the start it just falls, yet the very first pixel is expected to be black.
    add("generator.triangle", wide, {{"peak", 0}}, {{0, 0, 0}, {1, 0, 0xFEFEFE}, {100, 0, GREY}});
    // Half way between the levels 0.2 and 1 lies 0.6, and 0.6 * 255 is 153, or 0x99.
    add("generator.triangle", wide, {{"peak", 0}, {"zeroLevel", 0.2}},
        {{0, 0, 0}, {100, 0, 0x999999}});

    add("operator.gradient3color", {100, 100}, {}, {{7, 0, BLUE}, {0, 50, 0x7F007F}});
    const Settings three{{"Position 2", 50}, {"Position 3", 100}};
    // Takes the settings by value, so the shared sets stay as they are.
    const auto with = [](Settings settings, const Settings& more) { return settings += more; };
    // The colours run downwards, but their length is the width: y 99 is 49.5 % of 200, which is 99
    // % of the way from red to green. That leaves 2 of red and 252, or 0xFC, of green.
    add("operator.gradient3color", {200, 100}, three, {{9, 0, RED}, {0, 99, 0x02FC00}});
    // Turned by 90 degrees they run to the right with the height as length, so they start again at
    // x 100.
    add("operator.gradient3color", {200, 100}, with(three, {{"Rotate", 90}}),
        {{0, 9, RED}, {50, 0, GREEN}, {100, 0, RED}, {150, 0, GREEN}});
    add("operator.gradient3color", {200, 100}, with(three, {{"Proportional", 1}}),
        {{0, 0, RED}, {0, 50, GREEN}});
    // Four repeats in 100 pixels start at 0, 25, 50 and 75.
    add("operator.gradient3color", {100, 100}, with(three, {{"Repeat", 4}}),
        {{0, 0, RED}, {0, 25, RED}, {0, 75, RED}});
    // The half turn swaps the outer colours but keeps the positions: blue at 10, green at 30, red
    // at 100. Before the first position the colours blend from the last one, so y 5 is half red
    // and half blue.
    add("operator.gradient3color", {100, 100},
        {{"Position 1", 10}, {"Position 2", 30}, {"Position 3", 100}, {"Rotate", 180}},
        {{0, 10, BLUE}, {0, 30, GREEN}, {0, 5, 0x7F007F}, {0, 0, RED}});
    // A repeat is much shorter than a pixel here, and the first colour is still expected.
    add("operator.gradient3color", {3, 3}, with(three, {{"Repeat", 100}}), {{2, 2, RED}});

    // Untouched, it blends from black to red over the width: 40 % of 255 is 102, or 0x66, and 79 %
    // is 201, or 0xC9.
    add("operator.gradient5color", {100, 80}, {},
        {{0, 0, 0}, {40, 9, 0x660000}, {79, 79, 0xC90000}});
    const Settings five{
        {"Position 2", 25}, {"Position 3", 50}, {"Position 4", 75}, {"Position 5", 100}};
    // x 12 is 12 / 25 of the way from red to green, which gives 0x84 and 0x7A. x 99 is 24 / 25 of
    // the way from white to black, and 4 % of 255 is 0x0A.
    add("operator.gradient5color", {100, 100}, five,
        {{0, 0, RED}, {12, 0, 0x847A00}, {25, 0, GREEN}, {50, 0, BLUE}, {99, 0, 0x0A0A0A}});
    add("operator.gradient5color", {100, 100}, with(five, {{"Rotate", 180}}),
        {{0, 0, 0}, {25, 0, WHITE}, {50, 0, BLUE}, {99, 0, 0xF40A00}});
    // Unlike the gradient of three colours, this one takes the side it runs along as its length: x
    // 50 is 25 % of 200.
    add("operator.gradient5color", {200, 100}, five,
        {{50, 0, GREEN}, {100, 0, BLUE}, {199, 0, 0x050505}});
    // Proportional makes the shorter side the length, so x 50 is already half way and x 100 starts
    // again.
    add("operator.gradient5color", {200, 100}, with(five, {{"Proportional", 1}}),
        {{50, 0, BLUE}, {100, 0, RED}, {150, 0, BLUE}});
    add("operator.gradient5color", {200, 100}, with(five, {{"Rotate", 90}}),
        {{0, 50, BLUE}, {0, 99, 0x0A0A0A}});
    add("operator.gradient5color", {100, 100}, with(five, {{"Repeat", 2}}),
        {{0, 0, RED}, {25, 0, BLUE}, {50, 0, RED}});

    add("operator.checker", {64, 64}, {},
        {{0, 0, WHITE}, {8, 0, 0}, {8, 8, WHITE}, {63, 63, WHITE}});
    // Eight checks fit each side and fractions are cut: 200 / 8 is 25 pixels, 100 / 8 is 12 and
    // not 12.5.
    add("operator.checker", {200, 100}, {}, {{24, 11, WHITE}, {25, 11, 0}, {24, 12, 0}});
    add("operator.checker", {200, 100}, {{"Proportional", 0}}, {{11, 0, WHITE}, {12, 0, 0}});
    // More checks than pixels would make a check 0 pixels wide; grey is expected instead of a
    // division by zero, just as for no checks at all.
    add("operator.checker", {20, 20}, {{"Repeat H", 21}}, {{3, 3, GREY}});
    add("operator.checker", {20, 20}, {{"Repeat V", 0}}, {{3, 3, GREY}});

    // The image that feeds it is white.
    add("operator.frame", {100, 100}, {},
        {{50, 50, WHITE}, {95, 50, WHITE}, {70, 70, 0x3D3D3D}, {0, 0, 0}});
    add("operator.frame", {100, 100}, {{"transparent", 0}}, {{95, 50, WHITE}, {70, 70, 0}});
    // A margin of 0 leaves no width for the shape, so even the centre is black.
    add("operator.frame", {100, 100}, {{"hmargin", 0}}, {{50, 50, 0}, {51, 50, 0}});

    add("generator.noise", {101, 101}, {}, {{0, 0, GREY}, {100, 0, GREY}, {100, 100, GREY}});
    // Without amplitude the offset alone decides: -1 gives black, 1 gives white, and the initial
    // offset a middle grey.
    add("generator.noise", {9, 9}, {{"amplitude", 0}, {"offset", -1}}, {{3, 4, 0}});
    add("generator.noise", {9, 9}, {{"amplitude", 0}, {"offset", 1}}, {{3, 4, WHITE}});
    add("generator.noise", {9, 9}, {{"amplitude", 0}, {"output", 3}}, {{3, 4, 0x008000}});
}

void GeneratorNodesTest::samples()
{
    QFETCH(QString, type);
    QFETCH(QSize, size);
    QFETCH(Settings, settings);
    QFETCH(Places, places);
    NodeRig node(type, NodeRig::flat(size.width(), size.height(), 0xFFFFFF));
    QByteArray output;
    // The loop doesn't stop at a match, so the last output that gives colours is the one compared.
    for (const HVNodes::Terminal* terminal : node.node->terminals())
        if (terminal->outputKinds() & HVKYXNodes::Colour) output = terminal->name().toUtf8();
    if (type == "operator.frame") node.feedImage("in");
    node.set(settings);
    const QImage image = node.run(output);
    for (const auto& [x, y, colour] : places) QCOMPARE(hex(image.pixel(x, y)), hex(colour));
}

// Neighbouring seeds share fields: green of seed 0 is red of seed 1, and blue of seed 0 is green
// of seed 1.
void GeneratorNodesTest::noiseHasOneFieldForEachColour()
{
    NodeRig node("generator.noise", NodeRig::flat(150, 90, 0));
    const QImage first = node.run("out");
    const QImage next = node.set("seed", 1).run("out");
    const QImage green = node.set("output", 3).run("out");
    for (int y = 0; y < first.height(); ++y) {
        for (int x = 0; x < first.width(); ++x) {
            QCOMPARE(qGreen(first.pixel(x, y)), qRed(next.pixel(x, y)));
            QCOMPARE(qBlue(first.pixel(x, y)), qGreen(next.pixel(x, y)));
            // A single colour takes the first field, the one red has otherwise. The shift moves
            // that red byte to the place of green: 0xAB0000 becomes 0xAB00.
            QCOMPARE(hex(green.pixel(x, y)), hex(next.pixel(x, y) >> 8 & 0xFF00));
        }
    }
    // Without this an image of one even colour would pass everything above.
    QVERIFY(first != next);
}

void GeneratorNodesTest::noiseFollowsItsSettings()
{
    NodeRig node("generator.noise", NodeRig::flat(250, 30, 0));
    QVERIFY(!node.isEnabled("octaves"));
    const QImage half = node.set("amplitude", 0.5).set("output", 1).run("out");
    const QImage whole = node.set("amplitude", 1).run("out");
    // One octave of a fractal is half as strong, and a thousandth of another doesn't count.
    node.set("enableFrac", 1).set("octaves", 1.0005);
    QVERIFY(node.isEnabled("octaves"));
    QCOMPARE(node.run("out"), half);
    QVERIFY(whole != half);
    // 5 units lie along the longer side instead of 2.5.
    node.set("enableFrac", 0);
    const QImage larger = node.set("proportional", 1).run("out");
    // A unit shrinks from 100 pixels to 50, so (10, 7) has to equal (20, 14). The loop stops at
    // 125 because 2 * 124 is the last even column of 250.
    for (int x = 0; x < 125; ++x) QCOMPARE(hex(larger.pixel(x, 7)), hex(whole.pixel(2 * x, 14)));
}

void GeneratorNodesTest::gradientsTakeColoursAndPlaces()
{
    NodeRig node("operator.gradient5color", NodeRig::flat(100, 1, 0));
    node.set("Position 3", 50).set("Position 4", 75).set("Position 5", 100);
    // 64 is about a quarter of the range of a sample, which puts the second colour at x 25.
    node.feed("Color 3", 0x123456).feed("Position 2", 64);
    const QImage image = node.run("out");
    QCOMPARE(hex(image.pixel(25, 0)), hex(0x00FF00));
    QCOMPARE(hex(image.pixel(50, 0)), hex(0x123456));
    QVERIFY(!node.isEnabled("Color 3") && !node.isEnabled("Position 2"));
    QVERIFY(node.isEnabled("Color 2") && node.isEnabled("Position 3"));
}

void GeneratorNodesTest::checksCanBeLargePixels()
{
    const QImage image = NodeRig::varied(47, 31); // the last checks are cut off
    NodeRig node("operator.checker", image);
    QVERIFY(node.isEnabled("Solid fill"));
    node.feedImage("color1").feedImage("color2").set("Solid fill", 1);
    const QImage result = node.run("rgb");
    for (int x = 0; x < 47; ++x) {
        // 47 / 8 gives checks 5 pixels wide, filled from the pixel 2 further in. For x 45 that
        // would be 47, outside the image, hence the limit of 46. Row 4 is itself the middle of a
        // check 3 pixels high.
        const int centre = std::min(x / 5 * 5 + 2, 46);
        QCOMPARE(hex(result.pixel(x, 4)), hex(image.pixel(centre, 4)));
    }
    // One remaining image is enough to keep the solid fill available; it goes when the second is
    // gone.
    node.terminal("color1")->disconnectAll();
    QVERIFY(node.isEnabled("Solid fill") && node.isEnabled("Color1"));
    node.terminal("color2")->disconnectAll();
    QVERIFY(!node.isEnabled("Solid fill"));
}

void GeneratorNodesTest::frameHasMasksAndRim()
{
    NodeRig node("operator.frame", NodeRig::flat(100, 100, 0xFFFFFF));
    node.feedImage("in").set("transparent", 0).set("frame_width", 0.2);
    // An ellipse, so that the shape value is the square of the distance.
    node.set("hroundness", 2).set("vroundness", 2).set("hmargin", 1).set("vmargin", 1);
    node.setColor("margin_color", 0xFF0000).setColor("frame_color", 0x00FF00);
    const QImage image = node.run("out");
    // Taking half a side as 1, the squares of the distances are about 0.71 for y 92 and 0.88 for y
    // 97, with the inner edge between them. (10, 10) is at about 1.28, outside the ellipse.
    QCOMPARE(hex(image.pixel(50, 92)), hex(0xFFFFFF));
    QCOMPARE(hex(image.pixel(50, 97)), hex(0xFF0000));
    QCOMPARE(hex(image.pixel(10, 10)), hex(0x00FF00));
    const QPoint inside(50, 92);
    const QPoint rim(50, 97);
    QCOMPARE(node.sample("inner", inside), 255u);
    QCOMPARE(node.sample("inner", rim), 0u);
    QCOMPARE(node.sample("outer", inside), 0u);
    QCOMPARE(node.sample("outer", rim), 255u);
    // Black moves the edge outwards, for colours alone.
    node.feed("distort", 0).feed("rim", 0x123456);
    QCOMPARE(hex(node.sample("out", rim)), hex(0xFFFFFF));
    // The mask still has the old edge although the colour at the same point has changed.
    QCOMPARE(node.sample("inner", rim), 0u);
    QCOMPARE(hex(node.sample("out", {50, 0})), hex(0xFFFFFF));
    QVERIFY(!node.isEnabled("margin_color") && node.isEnabled("frame_color"));
}

void GeneratorNodesTest::blurLeavesOutWhatIsMissing()
{
    QImage image = NodeRig::flat(4, 4, 0);
    image.setPixel(1, 0, 0xFF020000);
    NodeRig node("operator.blur", image);
    node.feedImage("in").set("radius", 1);
    // The corner averages itself and its two direct neighbours: 2 / 3 rounds to 1. One pixel
    // further in there are five, and 2 / 5 rounds to 0.
    QCOMPARE(hex(node.sample("out")), hex(0x010000)); // 0, 0 and 2
    QCOMPARE(hex(node.sample("out", {1, 1})), hex(0));
    // A mask leaves the bright pixel and one more.
    QByteArray mask(16, 0);
    // The mask has one byte for each of the 4 * 4 pixels, row by row, so these are (0, 0) and (1,
    // 0), and their average is 1.
    mask[0] = mask[1] = 1;
    node.graph.setUp(image, mask);
    QCOMPARE(hex(node.sample("out", {1, 0})), hex(0x010000));
    // Without an image there is nothing to average, and no crash.
    NodeRig empty("operator.blur", QImage());
    empty.feed("in", 0x123456);
    QVERIFY(empty.run("out").isNull());
}

void GeneratorNodesTest::levelsOfWavesStayInOrder()
{
    NodeRig node("generator.triangle");
    const auto level = [&](const char* name) {
        HVUtils::NumGroupParameter<float>* number =
            *node.node->paramContainer()->getParamByName(name);
        return number->value(0);
    };
    // The level set last wins and pushes the other along, so the zero level can't end up above the
    // one level.
    node.set("oneLevel", 0.6).set("zeroLevel", 0.7);
    QCOMPARE(level("oneLevel"), 0.7f);
    node.set("oneLevel", 0.2);
    QCOMPARE(level("zeroLevel"), 0.2f);
    NodeRig empty("generator.triangle", QImage());
    // A null image has to be refused with a negative result when the filter starts.
    QVERIFY(empty.node->onFilterStart(nullptr) < 0);
}

void GeneratorNodesTest::editorsFollowConnections()
{
    NodeRig join("operator.join");
    join.feed("r", 1).feed("g", 1);
    QVERIFY(join.isEnabled("defColor"));
    // The colour is needed until red, green and blue are all connected; a connected grey replaces
    // it on its own.
    join.feed("b", 1);
    QVERIFY(!join.isEnabled("defColor"));
    join.terminal("b")->disconnectAll();
    QVERIFY(join.isEnabled("defColor"));
    join.feed("gray", 1);
    QVERIFY(!join.isEnabled("defColor"));

    NodeRig mix("operator.weightmix");
    mix.feed("in1", 1).feed("weight", 1);
    QVERIFY(!mix.isEnabled("defColor1") && !mix.isEnabled("weight"));
    QVERIFY(mix.isEnabled("defColor2") && mix.isEnabled("defValue1"));

    NodeRig grey("operator.grayscale");
    QVERIFY(!grey.isEnabled("r"));
    QVERIFY(grey.set("conversion", 7).isEnabled("r"));
    QVERIFY(!grey.set("conversion", 1).isEnabled("b"));

    NodeRig noise("generator.noise");
    // Here a connection at the output disables a parameter: the input it feeds takes one channel.
    NodeRig::connect(noise.node, "out", noise.graph.addNode("operator.join"), "r");
    QVERIFY(!noise.isEnabled("output"));
    noise.terminal("out")->disconnectAll();
    QVERIFY(noise.isEnabled("output"));
}

void GeneratorNodesTest::gammaCurve()
{
    NodeRig node("operator.gammacurve");
    const auto* curve = dynamic_cast<const HVKYXNodes::BaseCurveGenerator*>(node.node);
    QVERIFY(curve);
    // The curve falls from 1 to 0, and untouched it is a straight line.
    QCOMPARE(curve->valueAt(0.25), 0.75);
    QCOMPARE(curve->valueAt(1), 0.0);
    node.set("Gamma", 10);
    // A positive gamma bends it down: 1 minus the square root of 0.25.
    QCOMPARE(curve->valueAt(0.25), 0.5);
    node.set("Gamma", -100);
    // 0.0009765625 is 0.5 to the power of 10.
    QCOMPARE(curve->valueAt(0.5), 1 - 0.0009765625);
    // With Start above End the curve still falls: 1 before 0.2, 0 beyond 0.8 and 0.5 in the
    // middle.
    node.set("Gamma", -10).set("Start", 80).set("End", 20);
    QCOMPARE(curve->valueAt(0.1), 1.0);
    QCOMPARE(curve->valueAt(0.5), 0.5);
    QCOMPARE(curve->valueAt(0.9), 0.0);
    // Equal ends leave no width to divide by. Beyond them the Minimum holds, even when it is above
    // the Maximum.
    node.set("Start", 50).set("End", 50).set("Minimum", 70).set("Maximum", 30);
    QCOMPARE(curve->valueAt(0.9), 0.7);
    node.set("Start", 0).set("End", 100).set("Minimum", 0).set("Maximum", 100);

    // QImage leaves new pixels uninitialised, so the transparent ones checked below must have been
    // written by getPreview().
    QImage preview(100, 60, QImage::Format_ARGB32);
    QCOMPARE(node.node->getPreview(&preview), 0);
    QCOMPARE(preview.pixelColor(49, 29), QColor(Qt::green));
    QCOMPARE(preview.pixelColor(19, 29), QColor(Qt::black));
    QCOMPARE(preview.pixelColor(79, 29), QColor(Qt::black));
    // Alphas are not negative, so a sum of 0 means that both pixels are transparent.
    QCOMPARE(qAlpha(preview.pixel(18, 29)) + qAlpha(preview.pixel(40, 10)), 0);
    QCOMPARE(node.node->getPreview(nullptr), 0);
}

#include "GeneratorNodesTest.moc"

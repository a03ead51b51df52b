/*
 * Checks nodes that work out each pixel from its own inputs, so one colour for each input and one
 * expected result make a complete case. samples_data() fills a SampleTable with such cases, and
 * samples() leaves the comparison to it. Many expected numbers follow from reading a byte as a
 * fraction of 255, and rows at 0x00 and 0xFF cover the ends of each formula. Separate tests check
 * which parameters a connection disables, and which grey values a neutral contrast node changes.
 */
#include "TestCase.h"
#include "kyx_nodes/types/SampleTable.h"

/// Blending, maths and corrections: nodes that look at one pixel at a time.
class MathsNodesTest : public QObject
{
    Q_OBJECT

private slots:
    void samples_data();
    void samples();
    void editorsFollowConnections_data();
    void editorsFollowConnections();
    void contrastKeepsMostValues();
};

static TestCase<MathsNodesTest> test("MathsNodesTest");

using Inputs = SampleTable::Inputs;
using Settings = NodeRig::Settings;

void MathsNodesTest::samples_data()
{
    // Each call adds a case: node type, samples fed to inputs, settings, output and the expected
    // value. Inputs that a case leaves out stay unconnected.
    SampleTable add;

    // Untouched settings must give back pure, white, black and grey pixels without rounding
    // errors.
    for (const unsigned int colour : {0xFF0000u, 0xFFFFFFu, 0u, 0x808080u})
        add("operator.hsy", {{"rgb", colour}}, {}, "out rgb", colour);
    add("operator.hsy", {{"rgb", 0xFF0000}}, {{"Hue", 120}}, "out rgb", 0x007F00);
    // Without saturation the luminance is left: 0.2126 * 255 is 54, or 0x36.
    add("operator.hsy", {{"rgb", 0xFF0000}}, {{"Saturation", -1}}, "out rgb", 0x363636);
    add("operator.hsy", {{"rgb", 0x123456}}, {{"Brightness", 1}, {"Saturation", -1}}, "out rgb",
        0xFFFFFF);
    // Grey has no hue to turn, so the setting leaves no trace.
    add("operator.hsy", {}, {{"Hue", 9}}, "out rgb", 0x808080);
    add("operator.hsy", {}, {{"Alpha", 9}}, "out alpha", 128);
    add("operator.hsy", {{"alpha", 3}}, {}, "out alpha", 255);
    // The setting is added to the input: 0 keeps the 3, and below, 200 - 255 stops at 0.
    add("operator.hsy", {{"alpha", 3}}, {{"Alpha", 0}}, "out alpha", 3);
    add("operator.hsy", {{"alpha", 200}}, {{"Alpha", -255}}, "out alpha", 0);
    // Three rows for each colour, because every part has an output of its own.
    const auto split = [&](unsigned int colour, unsigned int h, unsigned int s, unsigned int y) {
        add("operator.splitHSV", {{"rgb", colour}}, {}, "h", h);
        add("operator.splitHSV", {{"rgb", colour}}, {}, "s", s);
        add("operator.splitHSV", {{"rgb", colour}}, {}, "y", y);
    };
    split(0xFF0000, 0, 255, 54);
    split(0xFFFFFF, 0, 0, 255);
    split(0x808080, 0, 0, 128);
    add("operator.splitHSV", {}, {}, "y", 0);
    add("operator.joinHSYtoRGB", {}, {}, "rgb", 0);
    add("operator.joinHSYtoRGB", {{"y", 255}}, {}, "rgb", 0xFFFFFF);
    // The way back from the split of red above, with the unconnected hue counting as 0.
    add("operator.joinHSYtoRGB", {{"s", 255}, {"y", 54}}, {}, "rgb", 0xFF0000);

    add("operator.brightness_contrast", {}, {{"Brightness Factor", 50}}, "rgb", 0x808080);
    // Full contrast drives values below the middle to 0 and those above it to 255; the opposite
    // end makes all of them 0x7F.
    add("operator.brightness_contrast", {{"in", 0x5FA0FF}}, {{"Contrast Factor", 100}}, "rgb",
        0x00FFFF);
    add("operator.brightness_contrast", {{"in", 0x5FA0FF}}, {{"Contrast Factor", -100}}, "rgb",
        0x7F7F7F);
    add("operator.brightness_contrast", {{"in", 0x204060}}, {{"Brightness Factor", -100}}, "rgb",
        0);
    // 100 doubles each channel, as -100 made it 0.
    add("operator.brightness_contrast", {{"in", 0x204060}}, {{"Brightness Factor", 100}}, "rgb",
        0x4080C0);
    // A connected brightness replaces the setting: white leaves the pixel as it is although the
    // setting says 50.
    add("operator.brightness_contrast", {{"in", 0x204060}, {"brightness", 0xFFFFFF}},
        {{"Brightness Factor", 50}}, "rgb", 0x204060);
    add("operator.brightness_contrast", {{"in", 0x204060}, {"brightness", 0}}, {}, "rgb", 0);
    add("operator.logarithmicCorrection", {}, {}, "rgbOut", 0x808080);
    // The decimal logarithm of 1 + 1 is 0.301, and 0.301 * 255 rounds to 77, or 0x4D.
    add("operator.logarithmicCorrection", {{"rgbIn", 0xFFFFFF}}, {}, "rgbOut", 0x4D4D4D);
    add("operator.logarithmicCorrection", {{"rgbIn", 0xFFFFFF}}, {{"Filter Value", 34}}, "rgbOut",
        0xFFFFFF);
    // Lightness 0.5 becomes 0.176, and red stays red.
    add("operator.logarithmicCorrection", {{"rgbIn", 0xFF0000}}, {}, "rgbOut", 0x5A0000);

    const char* trigonometric = "operator.Maths.trigonometric";
    add(trigonometric, {}, {{"function", 2}}, "out", 0x808080);
    // A channel that isn't applied passes its input on, so with all three off the pixel is
    // unchanged.
    const Settings off{{"applyRed", 0}, {"applyGreen", 0}, {"applyBlue", 0}};
    add(trigonometric, {{"in", 0x123456}}, off, "out", 0x123456);
    // A byte is an angle with 256 steps to the turn. The sine of 0 is the middle, 0x80; 0x40 is a
    // quarter turn and gives 255, 0xC0 is three quarters and gives 0.
    add(trigonometric, {{"in", 0x0040C0}}, {}, "out", 0x80FF00);
    add(trigonometric, {{"in", 0x0080C0}}, {{"function", 1}, {"applyBlue", 0}}, "out", 0xFF00C0);
    add(trigonometric, {{"in", 0x003F40}}, {{"function", 2}}, "out", 0x80FF00);
    add(trigonometric, {{"in", 0x004080}}, {{"function", 3}}, "out", 0xFF7FFF);
    add(trigonometric, {{"in", 0x000080}}, {{"function", 4}}, "out", 0x808080);
    add(trigonometric, {{"in", 0x0040C0}}, {{"function", 5}}, "out", 0xFF8080);

    // Red is larger in the second, green in the first, and blue is equal, so max and min have to
    // choose for each channel and not for the whole pixel.
    const Inputs pair{{"rgbIn1", 0x0AC81E}, {"rgbIn2", 0x14641E}};
    add("operator.Maths.max", pair, {}, "rgbOut", 0x14C81E);
    add("operator.Maths.min", pair, {}, "rgbOut", 0x0A641E);
    add("operator.Maths.max", {}, {}, "rgbOut", 0x808080);
    // Each channel has its own step: 64, 2 and 100. The multiples around 0x64 are 64 and 128; 255
    // and 250 go up to 256 and 300, which are cut to 255, and down to 254 and 200.
    const Inputs posterized{{"source", 0x64FFFA}, {"granularity", 0x400264}};
    add("operator.Maths.ceil", posterized, {}, "rgb", 0x80FFFF);
    add("operator.Maths.floor", posterized, {}, "rgb", 0x40FEC8);
    add("operator.Maths.round", posterized, {}, "rgb", 0x80FFFF);
    // With the initial step of 64, 95 goes down to 64, while 96 lies exactly half way and goes up
    // to 128.
    add("operator.Maths.round", {{"source", 0x5F6061}}, {}, "rgb", 0x408080);
    for (const char* type :
         {"operator.Maths.ceil", "operator.Maths.floor", "operator.Maths.round"}) {
        add(type, {}, {}, "rgb", 0x808080);
        // A step of 0 has no multiples to divide into, so the source passes unchanged.
        add(type, {{"source", 0x123456}, {"granularity", 0}}, {}, "rgb", 0x123456);
    }

    add("operator.Maths.if", {}, {}, "rgbOut", 0xFF0000);
    // Red is less than in the second input, green is equal and blue is greater, so one pixel shows
    // all three relations. Operation 0 fills the channel that is less, 1 the greater, 2 less and
    // equal, 3 equal and greater, 4 the equal one, 5 both unequal ones.
    const Inputs compared{{"rgbIn1", 0x0A141E}, {"rgbIn2", 0x141414}};
    const unsigned int answers[] = {0xFF0000, 0x0000FF, 0xFFFF00, 0x00FFFF, 0x00FF00, 0xFF00FF};
    for (int operation = 0; operation < 6; ++operation)
        add("operator.Maths.if", compared, {{"operation", operation}}, "rgbOut",
            answers[operation]);
    add("operator.Maths.power", {}, {}, "rgbOut", 0xFF00FF);
    // About 0.5 to the power of 0.5 is 0.707, or 0xB4; a power of 1 keeps 0x80, and a power of 0
    // gives 1, or 0xFF.
    add("operator.Maths.power", {{"rgbInBase", 0x808080}, {"rgbInExponent", 0x80FF00}}, {},
        "rgbOut", 0xB480FF);
    add("operator.Maths.logarithm", {}, {}, "rgb", 0x7F7F7F);
    // Each pair has a red or blue channel of 0x00 or 0xFF in its source or base, and the whole
    // pixel becomes the error colour.
    const std::pair<unsigned int, unsigned int> invalid[] = {
        {0x808080, 0x004040}, {0x808080, 0x400000}, {0x808080, 0xFF4040},
        {0x80FFFF, 0x404040}, {0x008080, 0x404040}, {0x800000, 0x404040}};
    for (const auto& [source, base] : invalid)
        add("operator.Maths.logarithm", {{"source", source}, {"base", base}}, {}, "rgb", 0xFF00FF);
    // In red and blue the logarithm of about 0.5 to the base of about 0.25 is 0.5, or 0x7F.
    add("operator.Maths.logarithm", {{"source", 0x808080}, {"base", 0x400040}}, {}, "rgb",
        0x7F007F);
    add("operator.Maths.logarithm", {{"source", 0x800080}, {"base", 0x400040}}, {}, "rgb",
        0x7F007F);
    add("operator.Maths.root", {}, {}, "rgb", 0x808080);
    // A degree of about 0.5 squares the source: 0.25 becomes 0.063, or 0x10.
    add("operator.Maths.root", {{"source", 0x404040}, {"degree", 0x808080}}, {}, "rgb", 0x101010);
    add("operator.Maths.root", {{"source", 0x40FF40}, {"degree", 0xFF00FF}}, {}, "rgb", 0x40FF40);
    // A degree of 0 in green and blue has no root for 0x40, so the whole pixel takes the connected
    // error colour.
    add("operator.Maths.root", {{"source", 0x404040}, {"degree", 0xFF0000}, {"error", 0x123456}},
        {}, "rgb", 0x123456);

    const char* blend = "operator.blend";
    add(blend, {}, {}, "rgb", 0);
    // The opacity 100 is a hair less than opaque.
    add(blend, {{"background", 0xFFFFFF}}, {}, "rgb", 0);
    // The hair of white that shines through is just enough to round to 1 in this mode.
    add(blend, {{"background", 0xFFFFFF}}, {{"mode", 1}}, "rgb", 0x010101);
    const Inputs opaque{{"foreground", 0xC864E6}, {"background", 0x64C828}, {"opacity", 255}};
    const Inputs clear{{"foreground", 0xC864E6}, {"background", 0x64C828}, {"opacity", 0}};
    // Results by the number of the mode. Mode 2 multiplies, 200 * 100 / 255 = 78 or 0x4E for red;
    // mode 14 takes the difference, 200 - 100 = 100 or 0x64.
    const unsigned int blended[] = {0xC864E6, 0x646428, 0x4E4E24, 0x397210, 0x2D2D0F,
                                    0xC8C8E6, 0xDEDEEA, 0xFFFFFE, 0xFFFFFF, 0x4EDE24,
                                    0x83C354, 0xDE4EEA, 0xFF72FE, 0xFF2DFF, 0x6464BE};
    for (int mode = 0; mode < 19; ++mode) {
        // The table ends at mode 14, so the later modes have to stay out of this line; they get
        // cases of their own below. At opacity 0 all 19 must give the background.
        if (mode < 15) add(blend, opaque, {{"mode", mode}}, "rgb", blended[mode]);
        add(blend, clear, {{"mode", mode}}, "rgb", 0x64C828);
    }
    // Grey has no hue or saturation, so these results show whose brightness is kept. It is the
    // background's in modes 15 to 17 and the foreground's in 18: 0x36 is the luminance of red.
    const Inputs overGrey{{"foreground", 0xFF0000}, {"background", 0x808080}, {"opacity", 255}};
    const Inputs underGrey{{"foreground", 0x808080}, {"background", 0xFF0000}, {"opacity", 255}};
    add(blend, underGrey, {{"mode", 15}}, "rgb", 0x363636);
    add(blend, overGrey, {{"mode", 16}}, "rgb", 0x808080);
    add(blend, underGrey, {{"mode", 17}}, "rgb", 0x363636);
    add(blend, overGrey, {{"mode", 18}}, "rgb", 0x363636);
}

void MathsNodesTest::samples()
{
    SampleTable::compare();
}

void MathsNodesTest::editorsFollowConnections_data()
{
    QTest::addColumn<QString>("type");
    QTest::addColumn<QString>("input");
    QTest::addColumn<QString>("parameter");
    // What is expected while the input is connected; once it is free again, the parameter must be
    // enabled in every row.
    QTest::addColumn<bool>("isEnabled");
    QTest::newRow("blend") << "operator.blend"
                           << "opacity"
                           << "Opacity" << false;
    QTest::newRow("contrast") << "operator.brightness_contrast"
                              << "contrast"
                              << "Contrast Factor" << false;
    QTest::newRow("max") << "operator.Maths.max"
                         << "rgbIn1"
                         << "color1" << false;
    QTest::newRow("if") << "operator.Maths.if"
                        << "rgbInThen"
                        << "then" << false;
    // For this and the next row the parameter stays editable even though its input is connected.
    QTest::newRow("ceil") << "operator.Maths.ceil"
                          << "granularity"
                          << "Granularity" << true;
    QTest::newRow("logarithm") << "operator.Maths.logarithm"
                               << "error"
                               << "Error" << true;
}

void MathsNodesTest::editorsFollowConnections()
{
    QFETCH(QString, type);
    QFETCH(QString, input);
    QFETCH(QString, parameter);
    QFETCH(bool, isEnabled);
    const QByteArray name = parameter.toUtf8();
    NodeRig node(type);
    node.feed(input.toUtf8(), 1);
    QCOMPARE(node.isEnabled(name), isEnabled);
    node.terminal(input.toUtf8())->disconnectAll();
    QVERIFY(node.isEnabled(name));
}

/// Some values are cut off one lower; a node that changes others is wrong.
void MathsNodesTest::contrastKeepsMostValues()
{
    QImage image(256, 1, QImage::Format_ARGB32);
    // Each grey value sits at the x of the same number, so a position is also the value expected
    // there.
    for (int x = 0; x < 256; ++x) image.setPixel(x, 0, qRgb(x, x, x));
    NodeRig node("operator.brightness_contrast", image);
    const QImage result = node.feedImage("in").run("rgb");
    QList<int> lower;
    for (int x = 0; x < 256; ++x) {
        if (qRed(result.pixel(x, 0)) == x) continue;
        // A changed pixel must be exactly one lower in all three channels and still opaque, since
        // qRgb() sets the alpha to 255.
        QCOMPARE(result.pixel(x, 0), qRgb(x - 1, x - 1, x - 1));
        lower.append(x);
    }
    // The list is exact in both directions: a further value that is cut off fails, and so does one
    // that no longer is.
    const QList<int> known{1,  2,  5,  9,  10, 13, 17, 18, 21, 25,
                           26, 29, 33, 34, 41, 42, 49, 50, 57, 58};
    QCOMPARE(lower, known);
}

#include "MathsNodesTest.moc"

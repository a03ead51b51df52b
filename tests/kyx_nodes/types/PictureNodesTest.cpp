/*
 * Runs single picture nodes in a NodeRig and compares exact pixels of what they give. A test
 * builds a small picture whose values make the result easy to work out by hand, feeds it to the
 * node's first input, applies the settings and reads the first output. The table tests do this
 * through filtered(), with one row for each case. Tests that need more than one input, a changed
 * graph or a preview keep the rig and steer it themselves. The pictures made by map() turn colours
 * into coordinates, so a test can tell which pixel a node has read.
 */
#include "NodeRig.h"
#include "TestCase.h"

using Settings = NodeRig::Settings;

/// Nodes that look at other pixels than the one they are asked for, or at the whole picture.
class PictureNodesTest : public QObject
{
    Q_OBJECT

private slots:
    void flatPictures_data();
    void flatPictures();
    void statisticsFollowThePicture();
    void autolevelsSetTheirThreshold();
    void equalizeNeedsAnInput();
    void convolutionsEndAtEdges();
    void readsFrom_data();
    void readsFrom();
    void aberrationPartsChannels();
    void displacementHasALimit();
    void noiseReduction();
    void pointillismPaintsSpots();
    void bilateralKeepsEdges();
    void previewsFollowAnotherImage();
    void previewsFollowChanges();
};

static TestCase<PictureNodesTest> test("PictureNodesTest");

/// The first input fed with the image.
static NodeRig& fed(NodeRig& node, const Settings& settings = {}, bool asGrey = false)
{
    // Stops at the first input in terminal order, so any further inputs stay unconnected until the
    // caller feeds them. The settings come after the feeding, and the same rig is returned for
    // chaining.
    for (const HVNodes::Terminal* terminal : node.node->terminals()) {
        if (!terminal->isInput()) continue;
        node.feedImage(terminal->name().toUtf8(), asGrey);
        break;
    }
    return node.set(settings);
}

static QByteArray outputOf(const NodeRig& node)
{
    // Gives the name of the first output in terminal order, or an empty name for a node without
    // outputs.
    for (const HVNodes::Terminal* terminal : node.node->terminals())
        if (terminal->isOutput()) return terminal->name().toUtf8();
    return {};
}

static QImage filtered(const QString& type, const QImage& image, const Settings& settings = {})
{
    // The rig is built with the same picture that feeds the node, so the run has the size of that
    // picture.
    NodeRig node(type, image);
    return fed(node, settings).run(outputOf(node));
}

static QImage greys(int width, const QList<int>& values)
{
    // The height follows from the number of values, which has to be a multiple of the width: nine
    // values at a width of 3 make a 3 × 3 picture, filled row by row.
    QImage image(width, int(values.size()) / width, QImage::Format_ARGB32);
    for (int i = 0; i < values.size(); ++i)
        image.setPixel(i % width, i / width, qRgb(values[i], values[i], values[i]));
    return image;
}

/// Each pixel's colour is its place.
static QImage map(int width, int height)
{
    // The column takes the lower 12 bits and the row the 12 above them, so neither may exceed
    // 4095. Column 3 of row 5 becomes 0x5003.
    QImage image(width, height, QImage::Format_ARGB32);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) image.setPixel(x, y, 0xFF000000u | y << 12 | x);
    return image;
}

static QPoint placeOn(const QImage& image, const QPoint& point)
{
    // Undoes the packing of map() after masking out alpha: 0x5003 gives (3, 5). This holds only
    // for nodes that copy pixels whole, because a blend of two colours would read as some
    // unrelated place.
    const unsigned int pixel = image.pixel(point) & 0xFFFFFF;
    return {int(pixel & 0xFFF), int(pixel >> 12)};
}

void PictureNodesTest::flatPictures_data()
{
    QTest::addColumn<QString>("type");
    QTest::addColumn<Settings>("settings");
    QTest::addColumn<int>("grey");
    QTest::addColumn<int>("result");
    const auto add = [](const char* type, int grey, int result, const Settings& settings = {}) {
        // Only the value of the first setting goes into the row's name, whatever that setting is
        // called; a row without settings shows 0.
        const int mode = settings.isEmpty() ? 0 : int(settings[0].second);
        QTest::addRow("%s %d %d", type, mode, grey) << type << settings << grey << result;
    };
    add("operator.autocontrast", 0, 12);
    add("operator.autolevels", 100, 100); // cuts off one pixel at least
    add("operator.normalize", 100, 100);
    // Equalizing maps a grey to the share of pixels that are no brighter. In a flat picture that
    // is all of them, hence 255.
    add("operator.equalize", 100, 255);
    // In a flat picture neighbours cancel out: sharpening returns the grey itself, embossing its
    // middle value 128, and edge detection nothing but the bias.
    add("operator.sharpen", 20, 20);
    add("operator.emboss", 20, 128);
    add("operator.edgedetection", 20, 0);
    add("operator.edgedetection", 20, 7, {{"bias", 7}});
    add("operator.noiseReduction", 100, 100);
    add("operator.noiseReduction", 100, 100, {{"mode", 1}});
    add("operator.bilateral", 100, 100);
    add("operator.bilateral", 100, 99, {{"function", 1}});
    add("operator.bilateral", 100, 100, {{"function", 1}, {"sigma_spat", 0}});
}

void PictureNodesTest::flatPictures()
{
    QFETCH(QString, type);
    QFETCH(Settings, settings);
    QFETCH(int, grey);
    QFETCH(int, result);
    // The pixel compared is the centre, far from the edges, where convolutions give other values
    // even in a flat picture.
    const QImage image = filtered(type, NodeRig::flat(50, 50, qRgb(grey, grey, grey)), settings);
    QCOMPARE(image.pixel(25, 25), qRgb(result, result, result));
}

void PictureNodesTest::statisticsFollowThePicture()
{
    const QImage ramp = greys(4, {100, 110, 150, 200});
    const QImage contrast = filtered("operator.autocontrast", ramp);
    QCOMPARE(contrast, greys(4, {0, 0, 124, 255}));
    // The range 100 to 200 is stretched to 0 to 255: 110 gives 10 × 2.55 = 25.5, rounded to 26,
    // and 150 gives 127.5, rounded to 128.
    QCOMPARE(filtered("operator.normalize", ramp), greys(4, {0, 26, 128, 255}));
    // Too few pixels to cut any off.
    QCOMPARE(filtered("operator.autolevels", ramp), ramp);
    // One pixel in a hundred on either side.
    QImage wide = greys(100, QList<int>(100, 150));
    // The outermost values 0 and 255 are the two pixels to be cut off. That leaves 100 to 200 as
    // the range, so the 150 of the remaining pixels lies in its middle and becomes 127, while 0
    // and 255 end up like 100 and 200.
    wide.setPixel(0, 0, qRgb(0, 0, 0));
    wide.setPixel(1, 0, qRgb(100, 100, 100));
    wide.setPixel(2, 0, qRgb(200, 200, 200));
    wide.setPixel(3, 0, qRgb(255, 255, 255));
    const QImage levels =
        filtered("operator.autolevels", wide, {{"mode", 1}, {"Threshold Factor", 2}});
    QCOMPARE(levels.copy(0, 0, 5, 1), greys(5, {0, 0, 254, 254, 127}));

    // The lower half is 0x32 = 50 and the upper half 200. Half of the pixels are no brighter than
    // 50, which gives 127 of 255; all are no brighter than 200, which gives 255.
    QImage halves = NodeRig::flat(100, 100, 0x323232);
    for (int y = 0; y < 50; ++y)
        for (int x = 0; x < 100; ++x) halves.setPixel(x, y, qRgb(200, 200, 200));
    const QImage even = filtered("operator.equalize", halves);
    QCOMPARE(even.pixel(0, 99), qRgb(127, 127, 127));
    QCOMPARE(even.pixel(0, 0), qRgb(255, 255, 255));

    // Every column and every eighth row counts.
    QImage tall = NodeRig::flat(300, 5000, 0x646464);
    // Row 9 is no multiple of eight, so this black pixel is passed over and the picture still
    // counts as flat. Row 16 is one, so the 200 there widens the range to 100 to 200 and the
    // ground of 100 drops to 0. Column 7 shows that columns are not skipped in the same way.
    tall.setPixel(7, 9, qRgb(0, 0, 0));
    QCOMPARE(filtered("operator.normalize", tall), tall);
    tall.setPixel(7, 16, qRgb(200, 200, 200));
    QCOMPARE(filtered("operator.normalize", tall).pixel(0, 0), qRgb(0, 0, 0));
}

void PictureNodesTest::autolevelsSetTheirThreshold()
{
    NodeRig node("operator.autolevels");
    // Looks the parameter up afresh at each call and reads its first value, so it shows what the
    // node itself has written after a change of mode.
    const auto threshold = [&] {
        HVUtils::NumGroupParameter<float>* parameter =
            *node.node->paramContainer()->getParamByName("Threshold Factor");
        return parameter->value(0);
    };
    QVERIFY(!node.isEnabled("Threshold Factor"));
    node.set("mode", 1);
    QVERIFY(node.isEnabled("Threshold Factor"));
    node.set("Threshold Factor", 3);
    QCOMPARE(threshold(), 3.0f);
    node.set("mode", 0);
    QVERIFY(!node.isEnabled("Threshold Factor"));
    // Going back to mode 0 doesn't just disable the parameter but overwrites the 3 set in mode 1.
    QCOMPARE(threshold(), 0.05f);
}

void PictureNodesTest::equalizeNeedsAnInput()
{
    // Has to be announced before the run. QTest also fails the test if the warning doesn't come,
    // so this checks the refusal as well as silencing it.
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("onFilterStart\\(\\) failed"));
    QVERIFY(NodeRig("operator.equalize").run("rgb").isNull());
    // Unlike equalize, autocontrast still runs without an input and gives middle grey.
    QCOMPARE(NodeRig("operator.autocontrast").sample("rgb"), 0x808080u);
}

void PictureNodesTest::convolutionsEndAtEdges()
{
    const QImage image = NodeRig::flat(30, 30, 0x141414);
    const QImage sharp = filtered("operator.sharpen", image);
    // The numbers fit a weight of 9 for the pixel and −1 for each of its eight neighbours, with
    // those outside the picture left out. Inside, 180 − 160 gives 20; at an edge five neighbours
    // remain, 180 − 100 = 80; in a corner three, 180 − 60 = 120.
    QCOMPARE(sharp.pixel(0, 15), qRgb(80, 80, 80));
    QCOMPARE(sharp.pixel(0, 0), qRgb(120, 120, 120));
    // Greys go on at the other edge.
    NodeRig grey("operator.sharpen", image);
    // With a wrapped neighbourhood even the corner has eight neighbours, so the flat grey of 0x14
    // = 20 comes back unchanged.
    QCOMPARE(fed(grey, {}, true).sample("out", {0, 0}, true), 20u);
    QCOMPARE(NodeRig("operator.sharpen").sample("out"), 0u);
    QCOMPARE(NodeRig("operator.emboss").sample("out"), 0x808080u);

    // A single dot of 20 on black makes the kernel visible: each result less the bias, divided by
    // 20, is the weight with which that pixel sees the dot. The bias of 100 keeps negative weights
    // from being cut off at 0.
    QImage dot = NodeRig::flat(9, 9, 0);
    dot.setPixel(4, 4, qRgb(20, 20, 20));
    const auto around = [&](int direction) {
        const QImage edges =
            filtered("operator.edgedetection", dot, {{"direction", direction}, {"bias", 100}});
        const auto at = [&](int x, int y) { return qRed(edges.pixel(4 + x, 4 + y)); };
        // Reads the dot itself, its right neighbour, the pixel two below, and the upper left and
        // upper right neighbours; together they tell the four directions apart.
        return QList<int>{at(0, 0), at(1, 0), at(0, 2), at(-1, -1), at(1, -1)};
    };
    // The dot has weight 6, as (220 − 100) / 20, and its neighbour along the row −2. Direction 1
    // shows −1 two pixels down the column, direction 2 shows −2 on one diagonal only.
    QCOMPARE(around(0), (QList<int>{220, 60, 100, 100, 100}));
    QCOMPARE(around(1), (QList<int>{220, 100, 80, 100, 100}));
    QCOMPARE(around(2), (QList<int>{220, 100, 100, 60, 100}));
    // All directions at once: the dot weighs 8, which would give 160 + 100 = 260 and is cut to
    // 255, and the direct neighbours weigh −1 each.
    QCOMPARE(around(3), (QList<int>{255, 80, 100, 80, 80}));
    const QImage relief = filtered("operator.emboss", dot);
    // Around the middle value 128, the pixel to the upper left of the dot gains its 20 and the one
    // to the lower right loses them.
    QCOMPARE(qRed(relief.pixel(3, 3)), 148);
    QCOMPARE(qRed(relief.pixel(5, 5)), 108);
}

void PictureNodesTest::readsFrom_data()
{
    QTest::addColumn<QString>("type");
    QTest::addColumn<Settings>("settings");
    QTest::addColumn<QPoint>("point");
    QTest::addColumn<QPoint>("source");
    int number = 0;
    const auto add = [&](const char* type, const Settings& settings, const QPoint& point,
                         const QPoint& source) {
        // The number runs on over all types, so the rows of rotate start at 10 after nine of flip.
        QTest::addRow("%s %d", type, ++number) << type << settings << point << source;
    };
    const Settings still{{"flipHor", 0}, {"flipVert", 0}};
    const Settings shifted{{"flipHor", 0}, {"flipVert", 0}, {"shiftHor", 50}, {"shiftVer", 100}};
    // Without settings both flips are on: in the 11 × 7 map, (0, 0) reads from (10 − 0, 6 − 0).
    add("operator.flip", {}, {0, 0}, {10, 6});
    add("operator.flip", still, {0, 3}, {0, 3});
    add("operator.flip", still, {10, 6}, {10, 6});
    // The shifts are percentages of the last column and row, 50 % of 10 = 5 and 100 % of 6 = 6.
    // Column 7 reads from 7 − 5 = 2; column 3 would read from −2 and is mirrored to 2.
    add("operator.flip", shifted, {7, 6}, {2, 0});
    add("operator.flip", shifted, {3, 4}, {2, 2});
    add("operator.flip", shifted, {5, 0}, {0, 6});
    // Flipped as well, column 4 reads from 10 − (4 − 5) = 11. That is one past the last column and
    // is mirrored back to 10.
    add("operator.flip", {{"shiftHor", 50}}, {4, 0}, {10, 6});
    add("operator.flip", {{"shiftHor", 50}}, {5, 0}, {10, 6});
    add("operator.flip", {{"shiftHor", 50}}, {10, 0}, {5, 6});
    add("operator.rotate", {}, {3, 5}, {3, 5});
    // Turned about the middle (5, 3), which makes (3, 5) read from (10 − 3, 6 − 5).
    add("operator.rotate", {{"rotateAngle", 180}}, {3, 5}, {7, 1});
    // Clockwise; what comes from beyond the edge is mirrored.
    add("operator.rotate", {{"rotateAngle", 90}}, {8, 3}, {5, 0});
    // One column further out than the row above, the source would be row −1, which is mirrored to
    // row 1.
    add("operator.rotate", {{"rotateAngle", 90}}, {9, 3}, {5, 1});
    // Turned about the top left corner, the source is (−3, −2), and mirroring leads back to the
    // pixel itself.
    add("operator.rotate", {{"rotateAngle", 180}, {"x", 0}, {"y", 0}}, {3, 2}, {3, 2});
    // Without an input that says how far to move, even the full strength moves nothing.
    add("operator.deform", {{"deformStrength", 100}}, {3, 5}, {3, 5});
}

void PictureNodesTest::readsFrom()
{
    QFETCH(QString, type);
    QFETCH(Settings, settings);
    QFETCH(QPoint, point);
    QFETCH(QPoint, source);
    QCOMPARE(placeOn(filtered(type, map(11, 7), settings), point), source);
}

void PictureNodesTest::displacementHasALimit()
{
    const auto columnAt = [](unsigned int amount, double strength, int x) {
        NodeRig node("operator.deform", map(1000, 3));
        fed(node, {{"deformStrength", strength}}).feed("x", amount);
        return placeOn(node.run("out"), {x, 1});
    };
    // 0x80 = 128 lies half a step above the middle of 0 to 255, so at full strength it still moves
    // the source by 20 columns. At a strength of 0.1 nothing is left of that.
    QCOMPARE(columnAt(0x808080, 100, 10), QPoint(30, 1));
    QCOMPARE(columnAt(0x808080, 0.1, 10), QPoint(10, 1));
    QCOMPARE(columnAt(0xFFFFFF, 0, 10), QPoint(10, 1));
    // Sources beyond the picture stop at its last or first column here and are not mirrored as
    // with flip and rotate.
    QCOMPARE(columnAt(0xFFFFFF, 100, 10), QPoint(999, 1));
    QCOMPARE(columnAt(0, 100, 990), QPoint(0, 1));

    NodeRig node("operator.deform");
    node.feedImage("in");
    // The strength is enabled while neither offset has been touched. It is disabled when the last
    // connected offset is cut, and comes back when the other one is fed.
    QVERIFY(node.isEnabled("deformStrength"));
    node.feedImage("y").terminal("y")->disconnectAll();
    QVERIFY(!node.isEnabled("deformStrength"));
    node.feedImage("x");
    QVERIFY(node.isEnabled("deformStrength"));
}

void PictureNodesTest::aberrationPartsChannels()
{
    const QImage image = NodeRig::varied(30, 30).convertToFormat(QImage::Format_RGB32);
    // Puts together the expected pixel from three places: the red of one, the green of another and
    // the blue of a third, all opaque.
    const auto parts = [&](const QPoint& red, const QPoint& green, const QPoint& blue) {
        return 0xFF000000 | (image.pixel(red) & 0xFF0000) | (image.pixel(green) & 0xFF00) |
               (image.pixel(blue) & 0xFF);
    };
    QImage result = filtered("operator.chromaaber", image);
    // Red stays in place while green is read one pixel further along the diagonal and blue one
    // pixel before. At (0, 0) blue would come from (−1, −1) and stops at the edge.
    QCOMPARE(result.pixel(10, 10), parts({10, 10}, {11, 11}, {9, 9}));
    QCOMPARE(result.pixel(0, 0), parts({0, 0}, {1, 1}, {0, 0}));
    result = filtered("operator.chromaaber", image, {{"strength", 60}});
    // A strength of 60 moves by three pixels. Green would come from row 31 and stops at row 29,
    // the last one, while its column still moves in full.
    QCOMPARE(result.pixel(10, 28), parts({10, 28}, {13, 29}, {7, 25}));

    const auto steered = [&](unsigned int amount) {
        NodeRig node("operator.chromaaber", image);
        return fed(node).feed("aber", amount).run("out").pixel(10, 10);
    };
    QCOMPARE(steered(0), image.pixel(10, 10) | 0xFF000000);
    // Half a pixel, cut off on both sides.
    QCOMPARE(steered(0x535354), parts({10, 10}, {10, 10}, {9, 9}));
}

void PictureNodesTest::noiseReduction()
{
    const auto centre = [](const QList<int>& values, const Settings& settings) {
        return qRed(filtered("operator.noiseReduction", greys(3, values), settings).pixel(1, 1));
    };
    const QList<int> near{110, 110, 110, 110, 100, 110, 110, 110, 110};
    const QList<int> ordered{108, 101, 107, 102, 100, 103, 106, 104, 105};
    const QList<int> alone{0, 0, 0, 0, 255, 0, 0, 0, 0};
    // The mean of the pixel and its eight neighbours: (8 × 110 + 100) / 9 = 108.9, rounded to 109.
    QCOMPARE(centre(near, {}), 109);
    QCOMPARE(centre(near, {{"strength", 0}}), 100);
    // A difference of 255 excludes the neighbours from the mean, so a lone bright pixel stays as
    // it is.
    QCOMPARE(centre(alone, {}), 255);
    // Mode 1 takes the median: the nine values are 100 to 108 in mixed order, and 104 is the
    // middle one. The lone pixel is left alone in this mode too, where a plain median would give
    // 0.
    QCOMPARE(centre(ordered, {{"mode", 1}}), 104);
    QCOMPARE(centre(alone, {{"mode", 1}}), 255);
    // Differences of 38 are too large.
    QCOMPARE(centre({138, 138, 138, 138, 100, 137, 138, 138, 138}, {}), 119);
    // A corner has three neighbours.
    const QImage corner = filtered("operator.noiseReduction", greys(3, near));
    // Here the mean is of four pixels, (3 × 110 + 100) / 4 = 107.5, rounded to 108.
    QCOMPARE(qRed(corner.pixel(0, 0)), 108);
}

void PictureNodesTest::pointillismPaintsSpots()
{
    const QImage image = NodeRig::varied(90, 60);
    // Two separate runs have to place their spots alike in each mode, or a picture would change
    // whenever it is computed again.
    for (int mode = 0; mode < 3; ++mode)
        QCOMPARE(filtered("operator.pointillism", image, {{"mode", mode}}),
                 filtered("operator.pointillism", image, {{"mode", mode}}));
    const QImage blue = NodeRig::flat(60, 60, 0x0000FF);
    QCOMPARE(filtered("operator.pointillism", blue, {{"mode", 1}}), NodeRig::flat(60, 60, 0));
    QCOMPARE(filtered("operator.pointillism", blue, {{"mode", 2}}), NodeRig::flat(60, 60, 0));

    // Spots so far apart that they don't touch.
    const auto widths = [](const Settings& shape) {
        Settings settings{{"smin", 10}, {"smax", 20}, {"iter", 1}, {"delta", 1}};
        const QImage spots =
            filtered("operator.pointillism", NodeRig::flat(120, 120, 0xFF0000), settings + shape);
        int widest = 0;
        for (int y = 20; y < 100; ++y) {
            int width = 0;
            for (int x = 20; x < 100; ++x) {
                const bool isPainted = qRed(spots.pixel(x, y)) == 255;
                // The run of painted pixels that ends before x started at x − width. If that is
                // column 20, the spot may have begun outside the scanned part and is not measured;
                // a run still open at column 99 isn't either. A spot on columns 40 to 42 is
                // measured at x = 43, with 43 − 3 = 40.
                const bool isWhole = x - width > 20;
                if (!isPainted && isWhole) widest = std::max(widest, width);
                width = isPainted ? width + 1 : 0;
            }
        }
        return widest;
    };
    // The expected widths are a radius to both sides and the centre: 2 × 1 + 1 = 3, 2 × 3 + 1 = 7
    // and 2 × 2 + 1 = 5.
    QCOMPARE(widths({{"rho", 1}}), 3);
    QCOMPARE(widths({{"mode", 1}, {"l0", 3}}), 7);
    QCOMPARE(widths({{"mode", 2}, {"p", 2}}), 5);
}

void PictureNodesTest::bilateralKeepsEdges()
{
    QImage halves = NodeRig::flat(40, 20, 0);
    for (int y = 0; y < 20; ++y)
        for (int x = 20; x < 40; ++x) halves.setPixel(x, y, qRgb(255, 255, 255));
    // Black and white are too far apart to be mixed, so even the pixels next to the border keep
    // their value.
    QCOMPARE(filtered("operator.bilateral", halves), halves);
    const QImage image = NodeRig::varied(40, 20).convertToFormat(QImage::Format_RGB32);
    const auto isUnchanged = [&](const Settings& settings) {
        return filtered("operator.bilateral", image, settings)
                   .convertToFormat(QImage::Format_RGB32) == image;
    };
    QVERIFY(isUnchanged({{"iter", 0}}));
    QVERIFY(isUnchanged({{"sigma_int", 0}}));
    QVERIFY(isUnchanged({{"function", 1}, {"sigma_spat", 0}}));
    // Shows that the default settings do change this picture, without which the checks above would
    // prove nothing.
    QVERIFY(!isUnchanged({}));

    // The mean of a corner's window of 4 × 4, and of what that gives.
    const QImage steps = greys(4, {0, 4, 8, 12, 0, 4, 8, 12, 0, 4, 8, 12, 0, 4, 8, 12});
    QCOMPARE(qRed(filtered("operator.bilateral", steps, {{"size", 3}}).pixel(0, 0)), 6);
}

static QImage previewOf(const HVNodes::Node* node)
{
    QImage preview(32, 32, QImage::Format_RGB32);
    // getPreview() reports success with 0; anything else becomes a null image.
    return node->getPreview(&preview) == 0 ? preview : QImage();
}

/// Nodes that paint their whole picture for a run don't show it for the next one.
void PictureNodesTest::previewsFollowAnotherImage()
{
    const QImage image = NodeRig::varied(32, 32);
    NodeRig fresh("operator.bilateral", image);
    NodeRig used("operator.bilateral", NodeRig::flat(32, 32, 0xF01010));
    fed(used).run("out");
    // The used node has already painted a red picture when its graph gets the other image. Its
    // preview then has to match that of a node that has never run.
    used.graph.setUp(image);
    QCOMPARE(previewOf(used.node), previewOf(fed(fresh).node));
}

/// Nor do they show what they painted before a change, be it their own or one of what feeds them.
void PictureNodesTest::previewsFollowChanges()
{
    NodeRig rig("operator.bilateral", NodeRig::varied(32, 32));
    const QImage smooth = previewOf(fed(rig).node);
    const QImage sharp = previewOf(rig.set("iter", 0).node);
    // Makes sure that the two settings can be told apart; if they looked alike, an outdated
    // preview would go unnoticed.
    QVERIFY(sharp != smooth);
    QCOMPARE(previewOf(rig.set("iter", 1).node), smooth);

    HVNodes::Node* feeder = rig.graph.addNode("generator.const");
    // From here on only the feeding node changes and the rig's own node is not touched. Smoothing
    // leaves a flat colour as it is, so any pixel of the preview tells which colour was used.
    NodeRig::connect(feeder, "out", rig.node, "in");
    for (const unsigned int color : {0xFF0000u, 0x0000FFu}) {
        feeder->paramContainer()->setColorParam("value3d", HVKYXNodes::linearColor(color));
        QCOMPARE(previewOf(rig.node).pixel(9, 9) & 0xFFFFFF, color);
    }
}

#include "PictureNodesTest.moc"

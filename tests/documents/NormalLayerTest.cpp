/*
 * Checks how a layer stores, changes and shows its pixels, and how a group of layers acts as a
 * single one. Most tests build a layer from a size or a picture, write into it with update(), and
 * compare toImage() or realLayerRect(), the part that is really held, with values worked out by
 * hand. The later tests cover text that lies over the pixels, the small preview and the group.
 * Each slot builds its own layers, so the order of the slots does not matter.
 */
#include "TestCase.h"

#include "SampleDocument.h"

#include <QColorSpace>

/// Where the layer shows something, as a picture to compare.
static QColor at(const NormalLayer& layer, int x, int y)
{
    // The place counts from the corner of the layer, not of the part it holds: toImage() has the
    // full size, so a place without pixels reads as alpha 0.
    return layer.toImage().pixelColor(x, y);
}

class NormalLayerTest : public QObject
{
    Q_OBJECT

private slots:
    void keepsOnlyTheVisiblePartOfAPicture()
    {
        QImage picture = filled({200, 100}, Qt::transparent);
        picture.setPixelColor(50, 40, Qt::red);
        const NormalLayer layer(picture, "a", nullptr);
        // The one red pixel is kept with a border of one pixel on each side: columns 49 to 51 and
        // rows 39 to 41, hence 3 by 3.
        QCOMPARE(layer.realLayerRect(), QRect(49, 39, 3, 3));
        QCOMPARE(layer.toImage(), picture);

        // With nothing visible, one pixel at the corner is still held; a null picture gives an
        // empty rectangle instead.
        const NormalLayer empty(filled({20, 10}, Qt::transparent), "b", nullptr);
        QCOMPARE(empty.realLayerRect(), QRect(0, 0, 1, 1));
        QCOMPARE(NormalLayer(QImage(), "c", nullptr).realLayerRect(), QRect());
    }

    /// Or a filter that changes nothing would leave a step.
    void equalPixelsAreEqualPictures()
    {
        const QImage plain = filled({10, 10}, Qt::red);
        QImage foreign = plain;
        // The pixels stay the same and only a colour space is attached. Both ways in, the
        // constructor and update(), must give a picture equal to the one without it.
        foreign.setColorSpace(QColorSpace::SRgb);
        NormalLayer layer(foreign, "a", nullptr);
        QCOMPARE(layer.realLayerData(), plain);
        layer.update(foreign, foreign.rect());
        QCOMPARE(layer.realLayerData(), plain);
    }

    void growsWithWhatIsWritten()
    {
        NormalLayer layer(QSize(100, 100), "a", nullptr);
        layer.update(filled({10, 10}, Qt::red), {20, 30, 10, 10});
        QCOMPARE(layer.realLayerRect(), QRect(20, 30, 10, 10));
        layer.update(filled({5, 5}, Qt::blue), {60, 30, 5, 5});
        // The held part is the rectangle around both edits: columns 20 to 64 make a width of 45,
        // and the 5 rows of the second lie within the 10 of the first. The gap between them stays
        // transparent.
        QCOMPARE(layer.realLayerRect(), QRect(20, 30, 45, 10));
        QCOMPARE(at(layer, 25, 35), QColor(Qt::red));
        QCOMPARE(at(layer, 62, 32), QColor(Qt::blue));
        QCOMPARE(at(layer, 50, 35).alpha(), 0);
        // Transparent pixels replace what was there instead of being blended over it. This is the
        // third update, but its rectangle repeats the first, so two are listed.
        layer.update(filled({10, 10}, Qt::transparent), {20, 30, 10, 10});
        QCOMPARE(at(layer, 25, 35).alpha(), 0);
        QCOMPARE(layer.updatedRects().size(), 2);
        // An invalid rectangle changes nothing, even when the picture that comes with it has
        // pixels.
        layer.update(filled({10, 10}, Qt::red), {0, 0, -1, -1});
        QCOMPARE(layer.updatedRects().size(), 2);
    }

    void showsASinglePixelEdit()
    {
        NormalLayer layer(QSize(10, 10), "a", nullptr);
        layer.update(filled({1, 1}, Qt::red), {4, 4, 1, 1});
        layer.update(filled({1, 1}, Qt::blue), {6, 4, 1, 1});
        QCOMPARE(at(layer, 4, 4), QColor(Qt::red));
        QCOMPARE(at(layer, 6, 4), QColor(Qt::blue));
    }

    void shrinkingToNothingEmptiesTheLayer()
    {
        NormalLayer layer(QSize(10, 10), "a", nullptr);
        layer.update(filled({4, 4}, Qt::red), {2, 2, 4, 4});
        layer.shrinkToRect(QRect());
        QVERIFY(!layer.holdsPixels());
        // Writing again makes the layer hold pixels once more, and the red ones from before must
        // not come back with them.
        layer.update(filled({1, 1}, Qt::blue), {8, 8, 1, 1});
        QCOMPARE(at(layer, 3, 3).alpha(), 0);
    }

    void resizeCutsAndNeverMoves()
    {
        NormalLayer layer(filled({800, 20}, Qt::red), "a", nullptr);
        layer.resize(QSize(600, 20));
        QCOMPARE(layer.toImage(), filled({600, 20}, Qt::red));
        // Growing does not bring back what was cut: column 599 survived the cut, while column 650
        // was red at first and is now transparent.
        layer.resize(QSize(900, 40));
        QCOMPARE(at(layer, 599, 19), QColor(Qt::red));
        QCOMPARE(at(layer, 650, 19).alpha(), 0);

        NormalLayer corner(QSize(100, 100), "b", nullptr);
        corner.update(filled({10, 10}, Qt::red), {80, 80, 10, 10});
        // The pixels at 80 to 89 lie wholly outside 50 by 50, so none are left, yet the layer can
        // still be written to.
        corner.resize(QSize(50, 50));
        QVERIFY(!corner.holdsPixels());
        corner.update(filled({2, 2}, Qt::blue), {1, 1, 2, 2});
        QCOMPARE(at(corner, 1, 1), QColor(Qt::blue));
    }

    void lockedLayerKeepsEverything()
    {
        NormalLayer layer(filled({10, 10}, Qt::red), "a", nullptr);
        layer.setLocked(true);
        layer.setName("b");
        layer.setOpacity(0.5);
        layer.setVisible(false);
        // Like the setters above, these calls return without effect while the layer is locked, so
        // the name, the opacity of 1.0 and all pixels stay as they were.
        layer.update(filled({10, 10}, Qt::blue), layer.rect());
        layer.resize(QSize(5, 5));
        layer.clear();
        layer.shrinkToRect(QRect());
        QCOMPARE(layer.name(), "a");
        QCOMPARE(layer.opacity(), 1.0);
        QVERIFY(layer.isVisible());
        QCOMPARE(layer.toImage(), filled({10, 10}, Qt::red));
    }

    void opacityIsAnnouncedAsAWholePercentage_data()
    {
        QTest::addColumn<double>("opacity");
        QTest::addColumn<int>("percent");
        // The percentage is cut off, not rounded: 25.7 gives 25 and 99.9 gives 99. A percent of -1
        // stands for no signal at all, as for values outside 0 to 1.
        QTest::newRow("truncated") << 0.257 << 25;
        QTest::newRow("just below") << 0.999 << 99;
        // As a double, 0.57 * 100 is slightly less than 57, so a bare cast to int would announce
        // 56.
        QTest::newRow("not exactly representable") << 0.57 << 57;
        QTest::newRow("too high") << 1.5 << -1;
        QTest::newRow("too low") << -0.1 << -1;
    }
    void opacityIsAnnouncedAsAWholePercentage()
    {
        QFETCH(double, opacity);
        QFETCH(int, percent);
        NormalLayer layer(QSize(10, 10), "a", nullptr);
        QSignalSpy spy(&layer, &NormalLayer::opacityChanged);
        layer.setOpacity(opacity);
        QCOMPARE(spy.isEmpty() ? -1 : spy[0][0].toInt(), percent);
    }

    void textLiesOverThePixels()
    {
        NormalLayer layer(QSize(200, 100), "a", nullptr);
        layer.update(filled({20, 20}, Qt::red), {0, 0, 20, 20});
        const QImage before = layer.toImage();
        const QRect rectBefore = layer.realLayerRect();
        Text text;
        text.setText("Ag");
        text.setPosition({5, 5});
        layer.setText(text);
        const QImage written = layer.toImage();
        QVERIFY(layer.isTextLayer());
        QVERIFY(written != before);
        // While the layer is a text layer, update() is ignored and the blue does not show.
        layer.update(filled({200, 100}, Qt::blue), layer.rect());
        QCOMPARE(layer.toImage(), written);

        text.setText("other");
        layer.setText(text);
        // An empty text uncovers the pixels below unchanged, but the layer stays a text layer
        // until rasterize() is called.
        layer.setText(Text());
        QCOMPARE(layer.toImage(), before);
        QCOMPARE(layer.realLayerRect(), rectBefore);
        QVERIFY(layer.isTextLayer());
        layer.rasterize();
        QVERIFY(!layer.isTextLayer());
        QCOMPARE(layer.toImage(), before);

        text.setText("Ag");
        layer.setText(text);
        // Now the text becomes pixels, so taking the text away afterwards no longer removes it.
        layer.rasterize();
        QCOMPARE(layer.toImage(), written);
        QVERIFY(layer.hasRasterData());
        layer.setText(Text());
        QCOMPARE(layer.toImage(), written);
    }

    void previewHasTheLayersShape()
    {
        NormalLayer layer(QSize(1000, 500), "a", nullptr);
        // The longer side becomes 64 and the other follows the shape. The red half, 500 of 1000
        // columns, fills preview columns 0 to 31, so 10 is red and 50 is transparent.
        QCOMPARE(layer.preview().size(), QSize(64, 32));
        layer.update(filled({500, 500}, Qt::red), {0, 0, 500, 500});
        QCOMPARE(layer.preview().pixelColor(10, 16), QColor(Qt::red));
        QCOMPARE(layer.preview().pixelColor(50, 16).alpha(), 0);
        QCOMPARE(NormalLayer(QSize(500, 1000), "b", nullptr).preview().size(), QSize(32, 64));
    }

    void layersOfAGroupActAsOne()
    {
        NormalLayer low(filled({4, 4}, Qt::red), "low", nullptr);
        NormalLayer top(QSize(4, 4), "top", nullptr);
        top.update(filled({2, 4}, Qt::blue), {0, 0, 2, 4});
        low.setOpacity(0.5);
        LayerGroup group(&top, nullptr);
        QCOMPARE(group.name(), "top");
        group.group(&low);
        group.setOpacity(0.8);
        QCOMPARE(group.name(), "Group");
        QCOMPARE(group.opacity(), 0.8);
        QCOMPARE(top.opacity(), 1.0);
        const QImage image = group.dataForRect(group.rect());
        QCOMPARE(image.pixelColor(0, 0), QColor(Qt::blue));
        // Only the lower layer shows here, at its own 0.5, which is an alpha of about 128. The 0.8
        // of the group is not part of dataForRect(); with it the alpha would be about 102.
        QVERIFY(qAbs(image.pixelColor(3, 0).alpha() - 128) < 2);
        group.setLocked(true);
        group.setVisible(false);
        QVERIFY(!group.isVisible());
        // Ungrouping works on a locked and hidden group too. It hands back the layers other than
        // the top one, which stays in the group and gives it its name and opacity again.
        QCOMPARE(group.ungroup(), QList<NormalLayer*>{&low});
        QCOMPARE(group.name(), "top");
        QCOMPARE(group.opacity(), 1.0);
    }
};

static const TestCase<NormalLayerTest> normalLayerTest("NormalLayerTest");
#include "NormalLayerTest.moc"

/*
 * Changes the canvas of a sample document through modifyCanvas() and checks the layers, their
 * pixels and the undo stack afterwards. The call takes a part of the old canvas and a transform;
 * the part becomes the new canvas, with its corner as the origin. The tests follow what happens to
 * pixels outside the canvas, which are kept, cut to the canvas or limited by a budget of bytes.
 * Several of them undo the change and expect the former state. Unless a test gives a size, the
 * sample document measures 80 × 60, which the expected numbers rest on.
 */
#include "TestCase.h"

#include "SampleDocument.h"
#include "tools/MutableCanvas.h"

/// The canvas as the crop and size tools change it.
class DocumentCanvasTest : public QObject
{
    Q_OBJECT

private slots:
    void scalesEveryKindOfLayer();
    void cropsToTheGivenPart();
    void keepsWhatLiesBeyond_data();
    void keepsWhatLiesBeyond();
    void scalesAsIfNothingLayBeyond_data();
    void scalesAsIfNothingLayBeyond();
    void limitsWhatLiesBeyond();
    void keepsGroupsAndLocks();
    void turnsExactly();
    void refusesEmptyAndHugeSizes_data();
    void refusesEmptyAndHugeSizes();
    void worksWithoutDocument();
};

static MutableCanvas* canvas(SampleDocument& sample)
{
    return sample.manager.mutableCanvas();
}

void DocumentCanvasTest::scalesEveryKindOfLayer()
{
    SampleDocument sample({800, 600});
    sample.document->setChecked({SampleDocument::Small});
    // The canvas works on the whole document, even though only a small layer is checked.
    QCOMPARE(canvas(sample)->workingRect(), QRect(0, 0, 800, 600));

    // Has to be taken before scaling, which turns the text into pixels and leaves no text to
    // measure.
    const QRect text = sample.layer(SampleDocument::TextOverPixels).text().rect();
    canvas(sample)->modifyCanvas({0, 0, 800, 600}, QTransform::fromScale(0.5, 0.5));
    QCOMPARE(sample.document->size(), QSize(400, 300));
    // The layers need not be selected or visible: the hidden and the locked one are scaled too,
    // and so is the path of the shape, which stays a vector.
    QCOMPARE(sample.layer(SampleDocument::Full).realRect(), QRect(0, 0, 400, 300));
    QCOMPARE(sample.layer(SampleDocument::Small).realRect(), QRect(15, 10, 6, 5));
    QCOMPARE(sample.layer(SampleDocument::Hidden).realRect(), QRect(3, 3, 10, 10));
    QCOMPARE(sample.layer(SampleDocument::Locked).realRect(), QRect(20, 15, 8, 8));
    QCOMPARE(sample.layer(SampleDocument::Shape).vectorLayer()->currentShapePath().boundingRect(),
             QRectF(5, 5, 10, 5));
    // The pixels of the text cover half of what the text did.
    const QRect written = sample.layer(SampleDocument::TextOverPixels).realRect();
    // Text or pixels, whichever reaches further right, decide the width. Were that column 39, the
    // halved edge would be 19, and smoothing may shift it by one.
    QVERIFY(qAbs(written.right() - qMax(text.right(), 39) / 2) <= 1);

    UndoStack::instance()->stack()->undo();
    // Undoing has to bring back an editable text and not just its pixels.
    QVERIFY(sample.layer(SampleDocument::TextOverPixels).isTextLayer());
    QCOMPARE(sample.layer(SampleDocument::TextOverPixels).text().text(), QString("Ag"));
}

void DocumentCanvasTest::cropsToTheGivenPart()
{
    SampleDocument sample;
    // Taken in the coordinates of the old canvas; after the crop the same pixels have to fill the
    // whole document.
    const QImage before = sample.document->merge({20, 10, 40, 30}, true);
    canvas(sample)->modifyCanvas({20, 10, 40, 30}, QTransform());
    QCOMPARE(sample.document->rect(), QRect(0, 0, 40, 30));
    QCOMPARE(sample.document->merge(sample.document->rect(), true), before);
    QVERIFY2(sample.layer(SampleDocument::TextOverPixels).isTextLayer(), "it can be corrected");
    // Refers to the canvas already cropped to 40 × 30, of which column 39 is the last. The small
    // layer doesn't reach it, so nothing of that layer is left.
    canvas(sample)->modifyCanvas({39, 0, 1, 30}, QTransform());
    QVERIFY(sample.layer(SampleDocument::Small).realRect().isEmpty());
}

void DocumentCanvasTest::keepsWhatLiesBeyond_data()
{
    QTest::addColumn<QRect>("rect");
    QTest::addColumn<QTransform>("transform");
    QTest::addColumn<QRect>("expected");
    const QRect all(0, 0, 80, 60);
    QTest::newRow("larger canvas")
        << QRect(-10, 0, 100, 70) << QTransform() << QRect(-20, -20, 160, 90);
    QTest::newRow("the same canvas") << all << QTransform() << QRect(-30, -20, 160, 90);
    // The matrix maps x to 80 − x, so the columns from −30 up to 130 come to lie from −50 up to
    // 110.
    QTest::newRow("mirrored") << all << QTransform(-1, 0, 0, 1, 80, 0) << QRect(-50, -20, 160, 90);
    // Here x becomes 60 − y and y becomes x: the rows from −20 up to 70 turn into columns from −10
    // up to 80.
    QTest::newRow("turned") << all << QTransform(0, 1, -1, 0, 60, 0) << QRect(-10, -30, 90, 160);
    QTest::newRow("scaled") << all << QTransform::fromScale(2, 0.5) << QRect(-60, -10, 320, 45);
    // Cutting off the ten columns on the left makes this a crop, and then the layer is cut on all
    // sides, even on the right, where the canvas grows from 80 to 110.
    QTest::newRow("cropped") << QRect(10, 0, 100, 60) << QTransform() << QRect(0, 0, 100, 60);
}

void DocumentCanvasTest::keepsWhatLiesBeyond()
{
    QFETCH(QRect, rect);
    QFETCH(QTransform, transform);
    QFETCH(QRect, expected);
    SampleDocument sample;
    // Reaches beyond the 80 × 60 canvas on all four sides: 30 columns on the left, 50 on the
    // right, 20 rows above and 10 below.
    const QRect place(-30, -20, 160, 90);
    const LayerAdapter layer = sample.layer(SampleDocument::Full);
    layer.item()->update(pattern(place.size()), place);
    canvas(sample)->modifyCanvas(rect, transform);
    QCOMPARE(layer.realRect(), expected);
    // Pixels can be compared exactly only if they are moved without being mixed. Mirroring has the
    // type TxScale as well and is let through by its factor of −1.
    if (transform.type() != QTransform::TxScale || transform.m11() == -1) {
        const QImage all = pattern(place.size()).transformed(transform);
        // QImage::transformed() drops the translation, so the place of the turned pattern is
        // worked out here. In the cropped case its corner is (−40, −20), and the expected part
        // starts at (40, 20) of the pattern.
        const QPoint corner = transform.mapRect(place).topLeft() - rect.topLeft();
        QCOMPARE(layer.realData(), all.copy(expected.translated(-corner)));
    }
    UndoStack::instance()->stack()->undo();
    QCOMPARE(layer.realRect(), place);
    QCOMPARE(layer.realData(), pattern(place.size()));
}

void DocumentCanvasTest::scalesAsIfNothingLayBeyond_data()
{
    QTest::addColumn<QRect>("place");
    QTest::newRow("on all sides") << QRect(-30, -20, 160, 90);
    QTest::newRow("on one side") << QRect(-30, 10, 60, 20);
    // Covers columns −30 to 0, so a single column lies on the canvas.
    QTest::newRow("a line within") << QRect(-30, 10, 31, 20);
    // Covers only column −1, right next to the canvas.
    QTest::newRow("a line beyond") << QRect(-1, 10, 1, 20);
    // Starts just past the last pixel (79, 59) and touches the canvas at no point.
    QTest::newRow("nothing within") << QRect(80, 60, 20, 20);
}

/// The edge of a photo must not fade into what lies beyond it.
void DocumentCanvasTest::scalesAsIfNothingLayBeyond()
{
    QFETCH(QRect, place);
    // Doubled, hardly enlarged, reduced to about a third, and narrower but taller, as resampling
    // reaches a different number of neighbours in each case.
    for (const QSize size : {QSize(160, 120), QSize(81, 61), QSize(27, 20), QSize(33, 90)}) {
        QList<QImage> pictures;
        // The first pass cuts both layers to the canvas before scaling, the second leaves them
        // whole. Entries 0 and 1 are then the cut layers, 2 and 3 the whole ones, and the two
        // kinds must not differ.
        for (const bool isCut : {true, false}) {
            SampleDocument sample;
            const LayerAdapter layer = sample.layer(SampleDocument::Full);
            layer.item()->clear();
            layer.item()->update(pattern(place.size()), place);
            // Clear ground beyond the edge.
            sample.layer(SampleDocument::Small).item()->update(QImage(), {-9, -9, 99, 99});
            // Fills the upper half of the canvas right up to its edges, so the clear ground would
            // bleed into the border if scaling took it into account.
            sample.layer(SampleDocument::Small).item()->update(pattern({80, 30}), {0, 0, 80, 30});
            if (isCut)
                for (const int i : {SampleDocument::Full, SampleDocument::Small})
                    sample.document->item(i)->toLayer()->shrinkToRect(sample.layer(i).realRect() &
                                                                      sample.document->rect());
            canvas(sample)->modifyCanvas(
                sample.document->rect(),
                QTransform::fromScale(size.width() / 80.0, size.height() / 60.0));
            // The factors are fractions such as 81 / 80, yet the document has to come out at
            // exactly the size asked for.
            QCOMPARE(sample.document->size(), size);
            for (const int i : {SampleDocument::Full, SampleDocument::Small})
                pictures.append(sample.layer(i).toImage().copy());
        }
        QCOMPARE(pictures[0], pictures[2]);
        QCOMPARE(pictures[1], pictures[3]);
    }
}

/// As much as fits is kept, and nothing is lost when it needs no more room than before.
void DocumentCanvasTest::limitsWhatLiesBeyond()
{
    SampleDocument sample;
    const QList<int> layers{SampleDocument::Full, SampleDocument::Small, SampleDocument::Hidden};
    const QRect wide(0, 0, 180, 60), narrow(0, 0, 90, 60);
    sample.layer(SampleDocument::Full).item()->update(pattern(wide.size()), wide);
    sample.layer(SampleDocument::Small).item()->update(pattern(wide.size()), wide);
    sample.layer(SampleDocument::Hidden).item()->update(pattern(narrow.size()), narrow);
    const auto widths = [&] {
        QList<int> result;
        for (const int i : layers) result.append(sample.layer(i).realRect().width());
        return result;
    };
    // Twice as large, 100 columns beyond the edge need so many bytes more.
    constexpr int MORE = 3 * 100 * 60 * 4;
    // 108000 bytes are enough for one wide layer but not for two. It has to be set before the
    // canvas is modified.
    static_cast<DocumentCanvas*>(canvas(sample))->setRoomBeyond(MORE * 3 / 2);
    canvas(sample)->modifyCanvas(sample.document->rect(), QTransform::fromScale(2, 2));
    // The first layer takes 72000 bytes and keeps its 360 columns. The second finds 36000 left and
    // is cut to the canvas of 160. The third needs only 3 × 10 × 60 × 4 = 7200 and still fits, so
    // one refusal doesn't end the search.
    QCOMPARE(widths(), QList({360, 160, 180}));
    UndoStack::instance()->stack()->undo();
    QCOMPARE(widths(), QList({180, 180, 90}));
    static_cast<DocumentCanvas*>(canvas(sample))->setRoomBeyond(0);
    canvas(sample)->modifyCanvas(sample.document->rect(), QTransform::fromScale(0.5, 0.5));
    // Shrinking needs less than before, so even with no room granted the full widths are kept,
    // halved.
    QCOMPARE(widths(), QList({90, 90, 45}));
}

void DocumentCanvasTest::keepsGroupsAndLocks()
{
    SampleDocument sample;
    canvas(sample)->modifyCanvas({5, 5, 70, 50}, QTransform());
    QCOMPARE(sample.document->layersCount(), int(SampleDocument::COUNT));
    QCOMPARE(sample.layer(SampleDocument::Group).groupItemsCount(), 3);
    QCOMPARE(sample.layer(SampleDocument::Group).name(), QString("the group"));
    QCOMPARE(sample.layer(SampleDocument::Group).opacity(), 0.75);
    QVERIFY(sample.layer(SampleDocument::Locked).isLocked());
    QVERIFY(!sample.layer(SampleDocument::Small).isLocked());

    const LayerGroup* group = sample.document->item(SampleDocument::Group);
    // Hides the layers one by one, not the group. The next change must not take a group without
    // visible layers for a hidden one.
    for (NormalLayer* layer : group->layers()) layer->setVisible(false);
    canvas(sample)->modifyCanvas({5, 5, 60, 40}, QTransform());
    // Fetched again after the change, without relying on the old pointer to outlive it.
    group = sample.document->item(SampleDocument::Group);
    QVERIFY2(group->isVisible(), "only its layers are hidden");
    for (const NormalLayer* layer : group->layers()) QVERIFY(!layer->isVisible());
}

void DocumentCanvasTest::turnsExactly()
{
    SampleDocument sample;
    // Takes the text out of the comparison, so the merged picture consists only of what can be
    // turned pixel by pixel.
    sample.layer(SampleDocument::TextOverPixels).setVisible(false);
    const QImage before = sample.document->merge(sample.document->rect(), true);
    // Maps (x, y) to (60 − y, x), a quarter turn clockwise, with the 60 moving the result back
    // onto the canvas. The expected picture comes from Qt's own rotation.
    canvas(sample)->modifyCanvas(sample.document->rect(), QTransform(0, 1, -1, 0, 60, 0));
    QCOMPARE(sample.document->size(), QSize(60, 80));
    QCOMPARE(sample.document->merge(sample.document->rect(), true),
             before.transformed(QTransform().rotate(90)));
}

void DocumentCanvasTest::refusesEmptyAndHugeSizes_data()
{
    QTest::addColumn<QRect>("rect");
    QTest::addColumn<QTransform>("transform");
    QTest::newRow("null") << QRect() << QTransform();
    // 80 × 0.001 is less than a tenth of a column and rounds to no width at all.
    QTest::newRow("shrunk to nothing") << QRect(0, 0, 80, 60) << QTransform::fromScale(0.001, 1);
    QTest::newRow("larger than any picture")
        << QRect(0, 0, 80, 60) << QTransform::fromScale(1e4, 1);
    // 80 × 1e300 fits into no integer, so the size has to be checked before it is converted.
    QTest::newRow("beyond all numbers") << QRect(0, 0, 80, 60) << QTransform::fromScale(1e300, 1);
}

void DocumentCanvasTest::refusesEmptyAndHugeSizes()
{
    QFETCH(QRect, rect);
    QFETCH(QTransform, transform);
    SampleDocument sample;
    const QStringList before = sample.dump();
    canvas(sample)->modifyCanvas(rect, transform);
    // A refusal leaves no trace: the layers are as before and there is no empty step on the undo
    // stack.
    QCOMPARE(sample.dump(), before);
    QCOMPARE(UndoStack::instance()->stack()->count(), 0);
}

void DocumentCanvasTest::worksWithoutDocument()
{
    LayerMgr manager(nullptr);
    // Without a document the getters give fixed answers, a null rectangle and 96 dpi, and the
    // setters below have to return without touching anything.
    QCOMPARE(manager.mutableCanvas()->workingRect(), QRect());
    QCOMPARE(manager.mutableCanvas()->dpi(), 96);
    manager.mutableCanvas()->setDpi(300);
    manager.mutableCanvas()->modifyCanvas({0, 0, 5, 5}, QTransform());
}

static const TestCase<DocumentCanvasTest> documentCanvasTest("DocumentCanvasTest");
#include "DocumentCanvasTest.moc"

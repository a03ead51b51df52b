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
    sample.layer(SampleDocument::Small).setChecked(true);
    QCOMPARE(canvas(sample)->workingRect(), QRect(0, 0, 800, 600));

    const QRect text = sample.layer(SampleDocument::TextOverPixels).text().rect();
    canvas(sample)->modifyCanvas({0, 0, 800, 600}, QTransform::fromScale(0.5, 0.5));
    QCOMPARE(sample.document->size(), QSize(400, 300));
    QCOMPARE(sample.layer(SampleDocument::Full).realRect(), QRect(0, 0, 400, 300));
    QCOMPARE(sample.layer(SampleDocument::Small).realRect(), QRect(15, 10, 6, 5));
    QCOMPARE(sample.layer(SampleDocument::Hidden).realRect(), QRect(3, 3, 10, 10));
    QCOMPARE(sample.layer(SampleDocument::Locked).realRect(), QRect(20, 15, 8, 8));
    QCOMPARE(sample.layer(SampleDocument::Shape).vectorLayer()->currentShapePath().boundingRect(),
             QRectF(5, 5, 10, 5));
    // The pixels of the text cover half of what the text did.
    const QRect written = sample.layer(SampleDocument::TextOverPixels).realRect();
    QVERIFY(qAbs(written.right() - qMax(text.right(), 39) / 2) <= 1);

    UndoStack::instance()->stack()->undo();
    QVERIFY(sample.layer(SampleDocument::TextOverPixels).isTextLayer());
    QCOMPARE(sample.layer(SampleDocument::TextOverPixels).text().text(), QString("Ag"));
}

void DocumentCanvasTest::cropsToTheGivenPart()
{
    SampleDocument sample;
    const QImage before = sample.document->merge({20, 10, 40, 30}, true);
    canvas(sample)->modifyCanvas({20, 10, 40, 30}, QTransform());
    QCOMPARE(sample.document->rect(), QRect(0, 0, 40, 30));
    QCOMPARE(sample.document->merge(sample.document->rect(), true), before);
    QVERIFY2(sample.layer(SampleDocument::TextOverPixels).isTextLayer(), "it can be corrected");
    canvas(sample)->modifyCanvas({39, 0, 1, 30}, QTransform());
    QVERIFY(sample.layer(SampleDocument::Small).realRect().isEmpty());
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
}

void DocumentCanvasTest::turnsExactly()
{
    SampleDocument sample;
    sample.layer(SampleDocument::TextOverPixels).setVisible(false);
    const QImage before = sample.document->merge(sample.document->rect(), true);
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
    QTest::newRow("shrunk to nothing") << QRect(0, 0, 80, 60) << QTransform::fromScale(0.001, 1);
    QTest::newRow("larger than any picture")
        << QRect(0, 0, 80, 60) << QTransform::fromScale(1e4, 1);
    QTest::newRow("beyond all numbers") << QRect(0, 0, 80, 60) << QTransform::fromScale(1e300, 1);
}

void DocumentCanvasTest::refusesEmptyAndHugeSizes()
{
    QFETCH(QRect, rect);
    QFETCH(QTransform, transform);
    SampleDocument sample;
    const QStringList before = sample.dump();
    canvas(sample)->modifyCanvas(rect, transform);
    QCOMPARE(sample.dump(), before);
    QCOMPARE(UndoStack::instance()->stack()->count(), 0);
}

void DocumentCanvasTest::worksWithoutDocument()
{
    LayerMgr manager(nullptr);
    QCOMPARE(manager.mutableCanvas()->workingRect(), QRect());
    QCOMPARE(manager.mutableCanvas()->dpi(), 96);
    manager.mutableCanvas()->setDpi(300);
    manager.mutableCanvas()->modifyCanvas({0, 0, 5, 5}, QTransform());
}

static const TestCase<DocumentCanvasTest> documentCanvasTest("DocumentCanvasTest");
#include "DocumentCanvasTest.moc"

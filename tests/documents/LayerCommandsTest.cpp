#include "TestCase.h"

#include "SampleDocument.h"
#include "documents/UndoMacro.h"
#include "imaging/PictureLayer.h"

#include <QTransform>

/// Every step there and back, twice, on a document with an item of every kind.
class LayerCommandsTest : public QObject
{
    Q_OBJECT

private slots:
    void undoAndRedo_data();
    void undoAndRedo();
    void removalsAreOneStep();
    void groupKeepsItsLookWhenItsItemIsMadeAnew();
    void detachedLayersKeepTheirPixelsWhileTheCanvasShrinks();
    void groupsJoinAsSingleLayers();
    void rasterizedGroupLooksTheSame();
    void rasterizedGroupHidesNoLaterOne();
    void importsWhatLiesBeyondTheEdge();
};

using Step = std::function<void(SampleDocument&)>;

static UndoStack* undo()
{
    return UndoStack::instance();
}

static void drawAt(SampleDocument& sample, int item, const QRect& rect)
{
    undo()->drawLayer(sample.layer(item), filled(rect.size(), Qt::red), rect);
}

void LayerCommandsTest::undoAndRedo_data()
{
    using Sample = SampleDocument;
    QTest::addColumn<QString>("label");
    QTest::addColumn<Step>("step");
    const auto row = [](const char* name, const char* label, const Step& step) {
        QTest::newRow(name) << label << step;
    };

    row("add", "New Layer", [](Sample& s) { undo()->addLayer(s.document->id(), 2, {}, {}); });
    row("add a picture", "New Layer", [](Sample& s) {
        undo()->addLayer(s.document->id(), 2, pattern({9, 9}), {});
    });
    for (int item = 0; item < Sample::COUNT; ++item) {
        QTest::addRow("remove item %d", item)
            << "Remove Layer" << Step([item](Sample& s) { undo()->removeLayer(s.layer(item)); });
        if (item == Sample::Group) continue;
        QTest::addRow("clone item %d", item)
            << "Clone"
            << Step([item](Sample& s) { undo()->cloneLayer(s.document->id(), item, item + 1); });
        QTest::addRow("clear item %d", item)
            << "Clear layer"
            << Step([item](Sample& s) { undo()->clearLayer(s.document->id(), item); });
    }
    row("move up", "Switch layers", [](Sample& s) { undo()->swapLayers(s.document->id(), 1, 4); });
    row("move down", "Switch layers",
        [](Sample& s) { undo()->swapLayers(s.document->id(), 4, 1); });
    row("show", "Layer show", [](Sample& s) { undo()->onLayer(s.layer(Sample::Hidden)); });
    row("hide", "Layer hide", [](Sample& s) { undo()->offLayer(s.layer(Sample::Small)); });
    row("hide a group", "Layer hide", [](Sample& s) { undo()->offLayer(s.layer(Sample::Group)); });
    row("opacity", "Change opacity",
        [](Sample& s) { undo()->changeLayerOpacity(s.layer(Sample::Small), 0.25); });
    row("opacity of a group", "Change opacity",
        [](Sample& s) { undo()->changeLayerOpacity(s.layer(Sample::Group), 0.25); });
    row("rename", "Rename layer",
        [](Sample& s) { undo()->changeLayerName(s.layer(Sample::Small), "other"); });
    row("draw inside", "Drawing", [](Sample& s) { drawAt(s, Sample::Small, {31, 21, 5, 5}); });
    row("draw across", "Drawing", [](Sample& s) { drawAt(s, Sample::Small, {25, 15, 10, 10}); });
    row("draw apart", "Drawing", [](Sample& s) { drawAt(s, Sample::Small, {70, 50, 5, 5}); });
    row("draw one pixel", "Drawing", [](Sample& s) { drawAt(s, Sample::Empty, {70, 50, 1, 1}); });
    row("draw on empty", "Drawing", [](Sample& s) { drawAt(s, Sample::Empty, {7, 5, 20, 20}); });
    row("draw on a group", "Drawing", [](Sample& s) { drawAt(s, Sample::Group, {45, 0, 20, 20}); });
    row("text", "Add text",
        [](Sample& s) { undo()->setText(s.document->id(), Sample::Empty, Sample::text("new")); });
    row("text on pixels", "Add text",
        [](Sample& s) { undo()->setText(s.document->id(), Sample::Small, Sample::text("new")); });
    row("other text", "Add text", [](Sample& s) {
        undo()->setText(s.document->id(), Sample::TextOverPixels, Sample::text("longer"));
    });
    row("rasterize", "Rasterize",
        [](Sample& s) { undo()->rasterizeLayer(s.document->id(), Sample::TextOverPixels); });
    row("rasterize group", "Rasterize Group",
        [](Sample& s) { undo()->rasterizeLayer(s.document->id(), Sample::Group); });
    row("group", "Group", [](Sample& s) { undo()->groupLayers(s.document->id(), {0, 1, 2}); });
    row("group with a group", "Group", [](Sample& s) {
        undo()->groupLayers(s.document->id(), {Sample::Locked, Sample::Group, Sample::Empty});
    });
    row("ungroup", "Ungroup",
        [](Sample& s) { undo()->ungroupLayer(s.document->id(), Sample::Group); });
    row("crop", "Resize document", [](Sample& s) {
        undo()->resize(s.document->rect(), {20, 10, 30, 40}, s.document->id());
    });
    row("enlarge", "Resize document", [](Sample& s) {
        undo()->resize(s.document->rect(), {-10, -5, 120, 90}, s.document->id());
    });
    row("overlay", "Vector drawing", [](Sample& s) {
        VectorLayer overlay;
        overlay.addNewPath(Sample::rectangle({1, 2, 30, 40}));
        undo()->drawLayerVector(s.layer(Sample::Shape), overlay.serealize(), s.document->rect());
    });
    row("import", "Importing", [](Sample& s) {
        undo()->importLayers(s.document->id(), {{QRect(0, 0, 9, 9), pattern({9, 9})}},
                             QRect(5, 5, 1, 1));
    });
    row("canvas crop", "Modify canvas", [](Sample& s) {
        s.manager.mutableCanvas()->modifyCanvas({10, 10, 50, 40}, QTransform());
    });
    row("canvas size", "Modify canvas", [](Sample& s) {
        s.manager.mutableCanvas()->modifyCanvas(s.document->rect(), QTransform::fromScale(2, 0.5));
    });
    row("canvas turned", "Modify canvas", [](Sample& s) {
        s.manager.mutableCanvas()->modifyCanvas(s.document->rect(), QTransform(0, 1, -1, 0, 60, 0));
    });
}

void LayerCommandsTest::undoAndRedo()
{
    QFETCH(QString, label);
    QFETCH(Step, step);
    SampleDocument sample;
    QUndoStack* history = undo()->stack();
    undo()->changeLayerName(sample.layer(0), "a step before");

    const QStringList before = sample.dump();
    step(sample);
    const QStringList after = sample.dump();
    QVERIFY(after != before || label == "Rasterize" || label == "Clear layer");
    QCOMPARE(history->count(), 2);
    QCOMPARE(history->text(1), label);
    for (int round = 0; round < 2; ++round) {
        history->undo();
        QCOMPARE(sample.dump(), before);
        history->redo();
        QCOMPARE(sample.dump(), after);
    }
}

void LayerCommandsTest::removalsAreOneStep()
{
    SampleDocument sample;
    const QStringList before = sample.dump();
    while (sample.document->layersCount() > 1)
        undo()->removeLayer(sample.layer(sample.document->layersCount() - 1));
    QCOMPARE(undo()->stack()->count(), int(SampleDocument::COUNT) - 1);
    while (undo()->stack()->canUndo()) undo()->stack()->undo();
    QCOMPARE(sample.dump(), before);
}

void LayerCommandsTest::groupKeepsItsLookWhenItsItemIsMadeAnew()
{
    SampleDocument sample;
    const QStringList before = sample.dump();
    undo()->ungroupLayer(sample.document->id(), SampleDocument::Group);
    undo()->removeLayer(sample.layer(SampleDocument::Group + 2));
    undo()->stack()->undo();
    undo()->stack()->undo();
    QCOMPARE(sample.dump(), before);
}

void LayerCommandsTest::detachedLayersKeepTheirPixelsWhileTheCanvasShrinks()
{
    SampleDocument sample;
    const QStringList before = sample.dump();
    undo()->rasterizeLayer(sample.document->id(), SampleDocument::Group);
    sample.manager.mutableCanvas()->modifyCanvas({0, 0, 20, 10}, QTransform());
    undo()->stack()->undo();
    undo()->stack()->undo();
    QCOMPARE(sample.dump(), before);
}

void LayerCommandsTest::groupsJoinAsSingleLayers()
{
    SampleDocument sample;
    undo()->groupLayers(sample.document->id(),
                        {SampleDocument::Locked, SampleDocument::Group, SampleDocument::Empty});
    QStringList names;
    for (const NormalLayer* layer : sample.document->item(SampleDocument::Locked)->layers())
        names += layer->name();
    QCOMPARE(names, QStringList({"layer 4", "hidden below", "below", "layer 5", "layer 6"}));
}

void LayerCommandsTest::rasterizedGroupLooksTheSame()
{
    SampleDocument sample;
    const QImage before = sample.document->merge(sample.document->rect(), true);
    undo()->rasterizeLayer(sample.document->id(), SampleDocument::Group);
    QCOMPARE(sample.layer(SampleDocument::Group).opacity(), 0.75);
    QCOMPARE(sample.document->merge(sample.document->rect(), true), before);
}

void LayerCommandsTest::rasterizedGroupHidesNoLaterOne()
{
    SampleDocument sample;
    undo()->offLayer(sample.layer(SampleDocument::Group));
    const QImage before = sample.document->merge(sample.document->rect(), true);
    undo()->rasterizeLayer(sample.document->id(), SampleDocument::Group);
    undo()->groupLayers(sample.document->id(), {SampleDocument::Locked, SampleDocument::Group});
    QCOMPARE(sample.document->merge(sample.document->rect(), true), before);
    QCOMPARE(sample.layer(SampleDocument::Locked).opacity(), 1.0);
}

void LayerCommandsTest::importsWhatLiesBeyondTheEdge()
{
    SampleDocument sample;
    const int count = sample.document->layersCount();
    const imaging::LayerTraits traits{"Shade", 0.25, false, QPainter::CompositionMode_Multiply};
    const QList<imaging::PictureLayer> pictures{{QRect(0, 0, 9, 9), pattern({9, 9})},
                                                {QRect(500, 0, 9, 9), pattern({9, 9})},
                                                {QRect(50000, 0, 9, 9), pattern({9, 9})},
                                                {QRect(9, 9, 9, 9), pattern({9, 9}, 1), traits}};
    sample.document->setChecked({SampleDocument::Small});
    undo()->importLayers(sample.document->id(), pictures, QRect(5, 5, 1, 1));
    QCOMPARE(sample.document->layersCount(), count + 3);
    QCOMPARE(sample.layer(count + 1).realRect(), QRect(505, 5, 9, 9));
    const LayerAdapter top = sample.layer(count + 2);
    QCOMPARE(top.realRect(), QRect(14, 14, 9, 9));
    QCOMPARE(top.name(), QString("Shade"));
    QCOMPARE(top.opacity(), 0.25);
    QVERIFY(!top.isVisible());
    QCOMPARE(top.compositionMode(), QPainter::CompositionMode_Multiply);
    QCOMPARE(undo()->stack()->count(), 1);
    sample.document->setChecked({count});
    undo()->undo();
    QCOMPARE(sample.document->selectedLayer().index(), int(SampleDocument::Small));

    // An empty document begins with its first import.
    sample.document->clear();
    undo()->importLayers(sample.document->id(), pictures, QRect(5, 5, 1, 1));
    QCOMPARE(sample.document->layersCount(), 3);
    QCOMPARE(undo()->stack()->count(), 1);
}

static const TestCase<LayerCommandsTest> layerCommandsTest("LayerCommandsTest");
#include "LayerCommandsTest.moc"

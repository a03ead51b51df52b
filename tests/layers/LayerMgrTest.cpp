/*
 * Covers the layer manager as the owner of numbered documents, as a source of signals and tool
 * events, and as a link in a paint chain. Small documents are made from lists of pictures, or a
 * SampleDocument supplies one with many kinds of layers. Two recorders take in what the manager
 * passes on: Listener notes the types of events, and Root, the lower end of a chain, gathers the
 * painted picture and the areas painted. Transforms go through visualize(), which only shows them,
 * and save(), which changes the layers and can be undone.
 */
#include "TestCase.h"

#include "DialogAnswers.h"
#include "SampleDocument.h"
#include "tools/LayerEvent.h"
#include "tools/VectorPaintChain.h"

class LayerMgrTest : public QObject
{
    Q_OBJECT

private slots:
    void countsDocumentsUp();
    void removesTheCurrentDocument();
    void switchesOnlyBetweenDocuments();
    void buildsADocumentFromPictures();
    void staysSilentForADyingDocument();
    void tellsToolsAboutTheSelection();
    void handsEachChangeDownOnce();
    void refusesToTransformALockedLayer();
    void transformsPixelsAndShape();
    void turnsWithoutSeams();
    void previewsAtDisplaySize();
};

namespace {

int makeDocument(LayerMgr& manager)
{
    // The new document has one layer of 20 × 10 pixels and becomes the current one. The id has to
    // be fetched first, as the document is filed under it.
    const int id = manager.generateDocumentId();
    manager.slotSetImageList(id, LayerList({pattern({20, 10})}));
    return id;
}

/// Keeps what the layer manager tells the tools.
struct Listener : AbstractEventListener
{
    void generatedEvent(QEvent& event) override { types.append(event.type()); }
    QList<QEvent::Type> types;
};

/// Keeps what a chain hands down.
struct Root : VectorPaintTarget
{
    explicit Root(const QSize& size)
        : picture(filled(size, Qt::transparent))
    {
    }
    QImage input() override { return picture; }
    QRect inputRect() const override { return picture.rect(); }
    void chain(const QImage& image, const QRect& rect) override
    {
        rects.append(rect);
        QPainter painter(&picture);
        // Replaces the pixels, transparent ones included. Painting over them instead would leave
        // in the picture what a later change has erased.
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        painter.drawImage(rect.topLeft(), image);
    }
    QByteArray vectorInput() override { return {}; }
    void vectorChain(const QByteArray&, const QRect&) override {}
    QList<QRect> vectorAffectedArea() override { return {}; }
    QByteArray vectorOutput() override { return {}; }
    QImage picture;
    QList<QRect> rects;
};

} // namespace

void LayerMgrTest::countsDocumentsUp()
{
    LayerMgr manager(nullptr);
    // With no document there is no next one, hence −1. With just one it is that one itself, and
    // from the last one it goes round to the first.
    QCOMPARE(manager.nextDocumentId(), -1);
    QCOMPARE(makeDocument(manager), 0);
    QCOMPARE(manager.currentDocument()->name(), QString("Untitled"));
    QCOMPARE(manager.nextDocumentId(), 0);
    QCOMPARE(makeDocument(manager), 1);
    QCOMPARE(manager.currentDocument()->name(), QString("Untitled2"));
    QCOMPARE(manager.nextDocumentId(), 0);
    manager.deleteDocument(1);
    // The id of a deleted document isn't given out again: after 0 and 1 comes 2, though 1 is free.
    QCOMPARE(makeDocument(manager), 2);
    manager.deleteDocument(0);
    manager.deleteDocument(2);
}

void LayerMgrTest::removesTheCurrentDocument()
{
    LayerMgr manager(nullptr);
    makeDocument(manager);
    makeDocument(manager);
    // The signals are connected only now, so the making of the two documents isn't heard.
    QStringList heard;
    connect(&manager, &LayerMgr::documentActivated, this,
            [&](int id) { heard += "activated " + QString::number(id); });
    connect(&manager, &LayerMgr::dpiChanged, this, [&] { heard += "dpi"; });
    connect(&manager, &LayerMgr::sizeChanged, this,
            [&](QSize size) { heard += "width " + QString::number(size.width()); });
    connect(&manager, &LayerMgr::documentRemoved, this,
            [&](int id) { heard += "removed " + QString::number(id); });
    manager.deleteDocument(1);
    // Deleting the same id again does nothing and sends no signal.
    manager.deleteDocument(1);
    manager.deleteDocument(0);
    QCOMPARE(heard,
             QStringList({"activated 0", "dpi", "width 20", "removed 1", "width -1", "removed 0"}));
    QVERIFY(!manager.currentDocument());
}

void LayerMgrTest::switchesOnlyBetweenDocuments()
{
    LayerMgr manager(nullptr);
    makeDocument(manager);
    makeDocument(manager);
    manager.editImage(0);
    QCOMPARE(manager.currentImageList(), 0);
    // The global undo stack follows the current document, so undoing can't reach into another one.
    QCOMPARE(UndoStack::instance()->stack(), manager.currentDocument()->undoStack());
    manager.editImage(-1);
    QCOMPARE(manager.currentImageList(), -1);
    manager.editImage(1);
    // With no document current, editImage() doesn't bring one back, even though document 1 still
    // exists.
    QCOMPARE(manager.currentImageList(), -1);
    manager.deleteDocument(0);
    manager.deleteDocument(1);
}

void LayerMgrTest::buildsADocumentFromPictures()
{
    LayerMgr manager(nullptr);
    manager.slotSetImageList(manager.generateDocumentId(),
                             LayerList({filled({30, 20}, Qt::red), filled({30, 20}, Qt::blue)}));
    const TEDocument* document = manager.currentDocument();
    QCOMPARE(document->size(), QSize(30, 20));
    QCOMPARE(document->layersCount(), 2);
    QVERIFY(!document->isChanged());
    // The first picture of the list becomes the lowest layer, number 0.
    QCOMPARE(document->layer(0).toImage().pixelColor(5, 5), QColor(Qt::red));
    manager.addLayer();
    // An empty list is ignored and the three layers stay. A filled one replaces them within the
    // same document, whose pointer remains in use here, and clears the undo steps, among them that
    // of the added layer.
    manager.slotSetImageList(0, LayerList());
    QCOMPARE(document->layersCount(), 3);
    manager.slotSetImageList(0, LayerList({filled({5, 5}, Qt::red)}));
    QCOMPARE(document->layersCount(), 1);
    QVERIFY(!document->undoStack()->canUndo());
    manager.deleteDocument(0);
}

void LayerMgrTest::staysSilentForADyingDocument()
{
    LayerMgr manager(nullptr);
    Listener listener;
    makeDocument(manager);
    makeDocument(manager);
    manager.editImage(0);
    manager.setMouseEventListener(&listener);
    // Document 1 is not the current one, so its end doesn't concern the tools.
    manager.deleteDocument(1);
    QCOMPARE(listener.types, QList<QEvent::Type>());
    // The listener is destroyed before the manager, being declared after it, and must be unhooked
    // first. This also keeps the deletion below from being reported.
    manager.setMouseEventListener(nullptr);
    manager.deleteDocument(0);
}

void LayerMgrTest::tellsToolsAboutTheSelection()
{
    SampleDocument sample;
    Listener listener;
    sample.manager.setMouseEventListener(&listener);
    sample.document->setChecked({2});
    // The old selection is given up before the new one is taken, with a change of state after
    // either.
    QCOMPARE(listener.types, QList<QEvent::Type>({LayerEvent::Deselected, LayerEvent::StateChanged,
                                                  LayerEvent::Selected, LayerEvent::StateChanged}));
    listener.types.clear();
    UndoStack::instance()->changeLayerName(sample.layer(0), "other");
    UndoStack::instance()->stack()->undo();
    // QUndoStack runs redo() as soon as a command is pushed, so the first change already arrives
    // as Redone.
    QCOMPARE(listener.types, QList<QEvent::Type>({LayerEvent::Redone, LayerEvent::Undone}));
    sample.manager.setMouseEventListener(nullptr);
}

void LayerMgrTest::handsEachChangeDownOnce()
{
    SampleDocument sample;
    Root root(sample.document->size());
    VectorPaintChain chain;
    chain.addVectorTarget(&root);
    // The manager is placed above the root, so what the document shows is handed down to the
    // root's picture.
    chain.addVectorTarget(&sample.manager);
    chain.updateChain();
    const auto shown = [&] { return sample.document->merge(sample.document->rect(), true); };
    QCOMPARE(root.picture, shown());

    sample.document->setChecked({SampleDocument::Small});
    // Forgets what was handed down for setting up the chain and for the selection, so that only
    // the commit is counted.
    root.rects.clear();
    chain.commit(filled({8, 8}, Qt::green), QRect(2, 3, 8, 8));
    chain.updateChain();
    // The extra updateChain() must not pass the same change on again: there is one area, exactly
    // that of the commit.
    QCOMPARE(root.rects, QList<QRect>({QRect(2, 3, 8, 8)}));
    QCOMPARE(root.picture, shown());

    UndoStack::instance()->stack()->undo();
    // Undoing reaches the root by itself, without a call to updateChain().
    QCOMPARE(root.picture, shown());
    chain.removeVectorTarget(&sample.manager);
}

void LayerMgrTest::refusesToTransformALockedLayer()
{
    SampleDocument sample;
    sample.document->setChecked({SampleDocument::Locked});
    const QStringList before = sample.dump();
    VectorPaintChain chain;
    // Has to exist before the calls below, since it takes in the text of the message shown.
    const DialogAnswers answers;
    sample.manager.visualize(QTransform::fromTranslate(5, 5), &chain);
    sample.manager.save(QTransform::fromTranslate(5, 5), &chain);
    // value(0) gives an empty string if no message came, so the comparison fails instead of
    // reading past the end of the list.
    QCOMPARE(answers.texts.value(0),
             QString("The layer is locked, to unlock use the unlock button."));
    QCOMPARE(sample.dump(), before);
    QCOMPARE(UndoStack::instance()->stack()->count(), 0);
}

void LayerMgrTest::transformsPixelsAndShape()
{
    SampleDocument sample;
    sample.layer(SampleDocument::Shape).update(pattern({10, 10}), QRect(5, 5, 10, 10));
    const QStringList before = sample.dump();
    // The union of the pixels at (5, 5) to (14, 14) and the shape of 20 × 10 at (10, 10), which
    // makes 25 × 15.
    QCOMPARE(sample.manager.workingRect(), QRect(5, 5, 25, 15));
    VectorPaintChain chain;
    sample.manager.save(QTransform::fromTranslate(20, 10), &chain);
    const LayerAdapter layer = sample.layer(SampleDocument::Shape);
    // Pixels and path move by the same (20, 10) in one save(): the pixels from (5, 5) to (25, 15),
    // the path from (10, 10) to (30, 20).
    QCOMPARE(layer.realRect(), QRect(25, 15, 10, 10));
    QCOMPARE(layer.realData(), pattern({10, 10}));
    QCOMPARE(layer.vectorLayer()->currentShapePath().boundingRect(), QRectF(30, 20, 20, 10));
    while (UndoStack::instance()->stack()->canUndo()) UndoStack::instance()->stack()->undo();
    QCOMPARE(sample.dump(), before);
}

void LayerMgrTest::turnsWithoutSeams()
{
    SampleDocument sample({300, 400});
    sample.layer(SampleDocument::Empty).update(filled({300, 400}, Qt::red), QRect(0, 0, 300, 400));
    sample.document->setChecked({SampleDocument::Empty});
    VectorPaintChain chain;
    // QTransform applies the last call first: the middle (150, 200) is moved to the origin, the
    // picture turned by 30 degrees and moved back.
    sample.manager.save(QTransform().translate(150, 200).rotate(30).translate(-150, -200), &chain);
    const QImage turned = sample.layer(SampleDocument::Empty).toImage();
    // Column 150 runs through the middle of the turned area and stays inside it for these rows.
    // Each pixel has to be pure red, so even a faint line where parts of the picture meet would
    // show.
    for (int y = 50; y < 350; ++y) QCOMPARE(turned.pixelColor(150, y), QColor(Qt::red));
    // Seen from the turned picture, this corner lies about 228 columns from the middle, more than
    // the 150 it covers, and so stays clear.
    QCOMPARE(turned.pixelColor(1, 1).alpha(), 0);
}

void LayerMgrTest::previewsAtDisplaySize()
{
    SampleDocument sample;
    sample.document->setChecked({SampleDocument::Small});
    // Half the document's size, 40 × 30, so a pixel of the display stands for two in each
    // direction of the document.
    Root display(sample.document->size() / 2);
    PaintChain chain;
    chain.addTarget(&display);
    const QStringList before = sample.dump();
    sample.manager.visualize(QTransform::fromTranslate(2, 0), &chain);
    // The layer starts at (30, 20) and is shown from (32, 20), which is (16, 10) on the display.
    QVERIFY(qAlpha(display.picture.pixel(16, 11)) > 0);
    sample.manager.visualize(QTransform::fromTranslate(-30, -20), &chain);
    // The second preview replaces the first: the former place is clear again and the layer shows
    // at the top left corner.
    QCOMPARE(qAlpha(display.picture.pixel(16, 11)), 0);
    QVERIFY(qAlpha(display.picture.pixel(1, 1)) > 0);
    // Showing a transform leaves the layers themselves as they were.
    QCOMPARE(sample.dump(), before);
    chain.removeTarget(&display);
}

static const TestCase<LayerMgrTest> layerMgrTest("LayerMgrTest");
#include "LayerMgrTest.moc"

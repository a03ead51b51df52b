/*
 * Exercises a document's stack of items: inserting, moving, selecting, grouping, merging, painting
 * and previewing. A fresh manager with one transparent layer of 100 by 50 pixels is built before
 * each test, and many tests replace that layer with lettered items from makeItems. Results are
 * read as names from the bottom up, as the composed picture, or as signals, messages and undo
 * steps. Selection ties these together, since drawing, input and preview work on the selected
 * layer.
 */
#include "DialogAnswers.h"
#include "SampleDocument.h"
#include "TestCase.h"
#include "documents/MaterialHandler.h"
#include "documents/MaterialLayer.h"
#include "layers/LayerManagerRealSizeVisialisation.h"

class TEDocumentTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<LayerMgr> m_manager;
    // Obtained from the manager under id 0, and to be used only between init and cleanup.
    TEDocument* m_document = nullptr;

    /// Items named A, B, C ... from the bottom, each with a square of its own.
    void makeItems(int count)
    {
        m_document->clear();
        for (int i = 0; i < count; ++i) {
            m_document->insertLayer(-1, QString(QChar('A' + i)), 1.0, true, QImage(), QString());
            // Squares lie side by side, so no item covers another. The hue reaches 300 for the
            // sixth item; a seventh would give 360, which QColor does not accept.
            m_document->item(i)->update(filled({10, 10}, QColor::fromHsv(i * 60, 255, 255)),
                                        {i * 10, 0, 10, 10});
        }
    }
    QString names() const
    {
        QString all;
        for (const LayerAdapter& layer : m_document->layers()) all += layer.name();
        return all;
    }
    QString checkedNames() const
    {
        QString all;
        for (const LayerAdapter& layer : m_document->layers())
            if (layer.isChecked()) all += layer.name();
        return all;
    }
    // The second argument lets material layers show: with false, materialsShowThroughThePaint gets
    // a transparent picture.
    QImage picture() { return m_document->merge(m_document->rect(), true); }

private slots:
    void init()
    {
        m_manager = std::make_unique<LayerMgr>(nullptr);
        m_manager->slotSetImageList(0, LayerList({filled({100, 50}, Qt::transparent)}));
        m_document = m_manager->document(0);
    }
    void cleanup()
    {
        m_manager->deleteDocument(0);
        m_manager.reset();
    }

    void newDocument()
    {
        TEDocument document(0, QSize(-5, 10), nullptr, QImage(), nullptr);
        // One negative side is enough to bring both down to 1, the valid height of 10 included.
        QCOMPARE(document.size(), QSize(1, 1));
        QCOMPARE(document.dpi(), 96);
        QSignalSpy changed(&document, &TEDocument::changed);
        document.setChanged(true);
        document.setChanged(true);
        QCOMPARE(document.name(), "Untitled*");
        document.setChanged(false);
        // Setting the flag, repeating it and clearing it give one signal altogether.
        QCOMPARE(changed.size(), 1);
        QVERIFY(document.merge(QRect(), true).isNull());
    }

    void backgroundLiesUnderTheFirstLayer()
    {
        m_document->clear();
        // Set before the first layer goes in: the background shows through that layer's
        // transparent pixels, while the layer added after it holds no pixels.
        m_document->setBackground(1);
        QImage image = filled({100, 50}, Qt::transparent);
        image.setPixelColor(5, 5, Qt::red);
        m_document->insertLayer(-1, "a", 1.0, true, image, QString());
        QCOMPARE(picture().pixelColor(5, 5), QColor(Qt::red));
        QCOMPARE(picture().pixelColor(6, 5), QColor(Qt::white));
        m_document->addNormalLayer();
        QVERIFY(!m_document->item(1)->toLayer()->holdsPixels());
    }

    void refusesALayerOfAnotherSize()
    {
        m_document->setChanged(false);
        QSignalSpy added(m_document, &TEDocument::addedLayer);
        m_document->insertLayer(-1, "a", 1.0, true, filled({10, 10}, Qt::red), QString());
        QCOMPARE(m_document->layersCount(), 1);
        QCOMPARE(added.size(), 1);
        QVERIFY(m_document->isChanged());
    }

    void movesAnItem_data()
    {
        QTest::addColumn<int>("first");
        QTest::addColumn<int>("second");
        QTest::addColumn<QString>("order");
        // The item at the second index goes to the first one and the rest close up: for 0 and 2, C
        // leaves the top and lands at the bottom, giving CAB. Despite its name the call does not
        // exchange two items, which would give CBA.
        QTest::newRow("down") << 0 << 2 << "CAB";
        QTest::newRow("up") << 2 << 0 << "BCA";
        QTest::newRow("nowhere") << 1 << 1 << "ABC";
        // Three items end at index 2, so 3 names no item and nothing moves.
        QTest::newRow("beyond the end") << 0 << 3 << "ABC";
    }
    void movesAnItem()
    {
        QFETCH(int, first);
        QFETCH(int, second);
        makeItems(3);
        m_document->swapLayers(first, second);
        QTEST(names(), "order");
    }

    void selectionFollowsRemovals()
    {
        makeItems(4);
        QCOMPARE(checkedNames(), "D");
        // Removing A shifts D from index 3 to 2, and the selection goes with it. Removing D itself
        // then passes the selection to C, now on top at index 1.
        m_document->removeLayer(0);
        QCOMPARE(checkedNames(), "D");
        m_document->removeLayer(2);
        QCOMPARE(checkedNames(), "C");
        QCOMPARE(m_document->selectedLayer().index(), 1);
        m_document->clear();
        QCOMPARE(m_document->selectedLayer().index(), -1);
    }

    void toolsLearnOnlyOfAnotherSelectedLayer()
    {
        makeItems(4);
        QSignalSpy told(m_document, &TEDocument::layerSelected);
        // D stays the selected layer as long as it is among the checked ones, so no signal is
        // sent. An empty list and an index past the end leave the selection alone.
        m_document->setChecked({0, 1, 3});
        QCOMPARE(checkedNames(), "ABD");
        m_document->setChecked({3});
        m_document->setChecked({});
        m_document->setChecked({4});
        QCOMPARE(checkedNames(), "D");
        QCOMPARE(told.size(), 0);

        // D drops out, so the lower of the two checked items, B, takes over. The signal comes
        // twice, with false first and then true.
        m_document->setChecked({1, 2});
        QCOMPARE(m_document->checked(), (QList<int>{1, 2}));
        QCOMPARE(m_document->selectedLayer().name(), "B");
        QCOMPARE(told, (QList<QVariantList>{{false}, {true}}));
    }

    void strokeKeepsItsLayer()
    {
        makeItems(2);
        // While the layer is locked, checking another item changes nothing and sends no signal.
        m_document->lockLayer();
        QSignalSpy checked(m_document, &TEDocument::layerSelected);
        m_document->setChecked({0});
        QCOMPARE(m_document->selectedLayer().name(), "B");
        QCOMPARE(checkedNames(), "B");
        QCOMPARE(checked.size(), 0);
        m_document->unlockLayer();
    }

    void groupsAndUngroups()
    {
        makeItems(4);
        // The group lies above C, which was not part of it. Its toLayer is the top member, D, and
        // its list starts at the bottom with B.
        m_document->groupLayers({1, 3});
        QCOMPARE(names(), "ACGroup");
        QCOMPARE(m_document->item(2)->toLayer()->name(), "D");
        QCOMPARE(m_document->item(2)->layers().first()->name(), "B");
        QCOMPARE(checkedNames(), "Group");
        // Ungrouping does not restore the old order ABCD: both members stay in the group's place,
        // at 2 and 3.
        QCOMPARE(m_document->ungroupLayers(2), (QList<int>{2, 3}));
        QCOMPARE(names(), "ACBD");
    }

    void removedLayersLeaveMemory()
    {
        makeItems(2);
        const QPointer<NormalLayer> layer = m_document->item(0)->toLayer();
        m_document->removeLayer(0);
        // Deferred deletion waits for the event loop, which does not run inside the test, so it is
        // pushed through here. The QPointer turns null once the layer is destroyed.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        QVERIFY(!layer);
    }

    void mergeLooksAsBefore_data()
    {
        QTest::addColumn<double>("opacity");
        QTest::addColumn<bool>("hidden");
        QTest::newRow("plain") << 1.0 << false;
        QTest::newRow("translucent target") << 0.5 << false;
        QTest::newRow("hidden target") << 1.0 << true;
    }
    void mergeLooksAsBefore()
    {
        QFETCH(double, opacity);
        QFETCH(bool, hidden);
        makeItems(4);
        m_document->item(1)->setOpacity(opacity);
        m_document->item(1)->setVisible(!hidden);
        // C is locked and so is left out: D goes down into B past it, and ABC remains. The squares
        // do not overlap, so passing C alters nothing in the picture.
        m_document->item(2)->setLocked(true);
        const QImage before = picture();
        m_document->mergeLayers({1, 2, 3});
        QCOMPARE(names(), "ABC");
        QCOMPARE(picture(), before);
        m_document->undoStack()->undo();
        QCOMPARE(names(), "ABCD");
        QCOMPARE(picture(), before);
    }

    void emptyLayersMergeToo()
    {
        for (int i = 0; i < 3; ++i) m_document->addNormalLayer();
        // Together with the layer from init there are four, and merging two of them leaves three.
        m_document->mergeLayers({1, 3});
        QCOMPARE(m_document->layersCount(), 3);
        m_document->undoStack()->undo();
        QCOMPARE(m_document->layersCount(), 4);
    }

    void mergeOfLockedLayersDoesNothing()
    {
        makeItems(2);
        m_document->item(0)->setLocked(true);
        m_document->item(1)->setLocked(true);
        m_document->mergeLayers({0, 1});
        QCOMPARE(m_document->undoStack()->count(), 0);
    }

    void refusesEditsWithOneMessage()
    {
        makeItems(1);
        const QImage dab = filled({4, 4}, Qt::black);
        const DialogAnswers boxes;
        LayerGroup* item = m_document->item(0);
        item->setText(SampleDocument::text("a"));
        m_document->update(dab, dab.rect());
        // Lock and visibility count before text: the item still holds text at the second and third
        // attempts, yet the messages speak of the lock and of the hidden layer.
        item->setLocked(true);
        m_document->update(dab, dab.rect());
        item->setLocked(false);
        item->setVisible(false);
        m_document->update(dab, dab.rect());
        item->rasterize();
        item->setVisible(true);
        item->setLocked(true);
        m_document->update(dab, dab.rect());
        QCOMPARE(boxes.texts,
                 (QStringList{"You are trying to draw on text layer. You can only edit text here.",
                              "The layer is locked, to unlock use the unlock button.",
                              "You are trying to draw on invisible layer.",
                              "The layer is locked, to unlock use the unlock button."}));
        // Refused edits leave no step, and neither do the setters called on the item itself.
        QCOMPARE(m_document->undoStack()->count(), 0);
        item->setLocked(false);
        m_document->update(dab, dab.rect());
        QCOMPARE(m_document->undoStack()->undoText(), "Drawing");
    }

    void refusesEditsOfAHiddenLayerOnTopOfAGroup()
    {
        makeItems(3);
        m_document->item(2)->setVisible(false);
        // C, hidden, becomes the top of the group, while the group still calls itself visible.
        // Painting goes by that top layer, so the edits are refused all the same.
        m_document->groupLayers({1, 2});
        LayerGroup* item = m_document->item(1);
        QVERIFY(item->isVisible());
        const DialogAnswers boxes;
        const QImage dab = filled({4, 4}, Qt::black);
        m_document->update(dab, dab.rect());
        item->setVisibleVector(false);
        m_document->updateVector(emptyOverlay(), dab.rect());
        // All of the group could be moved, if it were not for this.
        item->setLocked(true);
        m_document->update(dab, dab.rect());
        QCOMPARE(boxes.texts,
                 (QStringList{"You are trying to draw on invisible layer.",
                              "You are trying to draw on invisible layer.",
                              "The layer is locked, to unlock use the unlock button."}));
        QCOMPARE(m_document->undoStack()->count(), 0);
        item->setLocked(false);

        LayerManagerVisualization stage;
        m_document->setupVisualisation(&stage);
        // Unlocked again, the item turns strokes away because its top layer is hidden; handling
        // the item as a whole lifts that.
        QVERIFY(!stage.acceptsStrokes());
        stage.setWholeItem(true);
        QVERIFY(stage.acceptsStrokes());
    }

    void previewShowsTheStrokeAsItWillLook()
    {
        makeItems(3);
        m_document->setChecked({1});
        m_document->item(1)->setOpacity(0.5);
        LayerManagerVisualization stage;
        m_document->setupVisualisation(&stage);
        const QImage stroke = filled({30, 10}, Qt::black);
        stage.chain(stroke, stroke.rect());
        // Read before the update, since the document would otherwise hold the stroke already and
        // show it twice.
        const QImage preview = stage.output(stage.affectedArea().value(0));
        m_document->update(stroke, stroke.rect());
        QCOMPARE(preview, m_document->merge(stroke.rect(), true));

        m_document->item(1)->setVisible(false);
        m_document->setupVisualisation(&stage);
        // On a hidden layer the stroke must not show, so the preview equals the document without
        // it.
        stage.chain(stroke, stroke.rect());
        QCOMPARE(stage.output(stage.affectedArea().value(0)),
                 m_document->merge(stroke.rect(), true));
    }

    void layersMayChangeUnderAStroke()
    {
        makeItems(4);
        const QImage stroke = filled({30, 10}, QColor(0, 0, 0, 100));
        const auto preview = [&] {
            return m_document->mergeWith(m_document->item(3), stroke, stroke.rect());
        };
        m_document->lockLayer();
        const QImage before = preview();
        m_document->item(1)->setOpacity(0.5);
        const QImage after = preview();
        m_document->unlockLayer();
        QVERIFY(after != before);
        // Compares with a preview made after unlocking, so nothing remembered during the lock may
        // be out of date.
        QCOMPARE(after, preview());
    }

    void previewAtScreenSize()
    {
        makeItems(3);
        m_document->item(0)->update(filled({100, 50}, Qt::red), m_document->rect());
        LayerManagerVisualization stage;
        m_document->setupVisualisation(&stage);
        LayerManagerRealSizeVisialisation small(&stage);
        small.sizeChanged(m_document->size());
        small.scaleChanged(50);
        QCOMPARE(small.inputRect(), QRect(0, 0, 50, 25));
        QCOMPARE(small.input().size(), QSize(50, 25));
        // At half scale this stands for 40, 20, 8, 8 in the document, clear of the squares of B
        // and C, where only the red of A lies. The stroke has alpha 0 and must leave that red as
        // it is.
        const QRect place(20, 10, 4, 4);
        small.chain(filled(place.size(), QColor(0, 0, 255, 0)), place);
        QCOMPARE(small.output(place), filled(place.size(), Qt::red));
    }

    void toolsPaintOnTheSelectedLayer()
    {
        makeItems(2);
        m_document->item(0)->update(filled({100, 50}, Qt::red), m_document->rect());
        QCOMPARE(m_document->input(), m_document->item(1)->toImage());
        m_document->item(1)->update(filled({5, 5}, Qt::green), {50, 20, 5, 5});
        // Asked again after a direct update, because an input remembered from the first call would
        // now be stale.
        QCOMPARE(m_document->input(), m_document->item(1)->toImage());
        m_document->setChecked({0});
        QCOMPARE(m_document->input(), m_document->item(0)->toImage());
    }

    void materialsShowThroughThePaint()
    {
        QImage tile = filled({2, 1}, Qt::blue);
        tile.setPixelColor(1, 0, Qt::green);
        m_manager->addMaterialTemplate("wood", "Wood", tile);
        m_document->insertLayer(-1, "material", 1.0, true, QImage(), "wood");
        m_document->item(1)->update(filled({10, 10}, QColor(255, 0, 0, 128)), {10, 10, 10, 10});
        // The tile repeats every two pixels, so column 11 falls on its green half. The paint lends
        // only its alpha, 128 give or take one for rounding, while the colour comes from the tile.
        const QColor shown = picture().pixelColor(11, 10);
        QCOMPARE(shown.green(), 255);
        QVERIFY(qAbs(shown.alpha() - 128) < 2);
        QCOMPARE(m_document->merge(m_document->rect(), false), filled({100, 50}, Qt::transparent));
        QCOMPARE(m_document->layer(1).materialUuid(), "wood");
        QCOMPARE(m_document->materialMasks().size(), 1);
        // Takes the layer made of that material along, leaving the one from init.
        m_manager->removeMaterialTemplate("wood");
        QCOMPARE(m_document->layersCount(), 1);
    }

    void partsStayAsTheyWereRead()
    {
        picture();
        // Must be a copy: if it shared pixels with a picture the document keeps, painting red
        // afterwards would reach it.
        const QImage part = m_document->merge({10, 10, 20, 20}, true);
        m_document->update(filled({30, 30}, Qt::red), {0, 0, 30, 30});
        QCOMPARE(picture().pixelColor(15, 15), QColor(Qt::red));
        QCOMPARE(part, filled({20, 20}, Qt::transparent));
    }

    void largePicturesHaveNoSeams()
    {
        const QSize size(701, 503);
        TEDocument document(1, size, nullptr, QImage(), nullptr);
        QImage expected(size, QImage::Format_ARGB32_Premultiplied);
        expected.fill(Qt::transparent);
        // A single painter working over the whole picture is the reference, so a difference where
        // pieces meet would show.
        QPainter painter(&expected);
        for (int i = 0; i < 3; ++i) {
            QImage layer = pattern(size, i);
            layer.setPixel(0, 0, 0);
            document.insertLayer(-1, "layer", 1.0 - i * 0.3, true, layer, QString());
            painter.setOpacity(1.0 - i * 0.3);
            painter.drawImage(0, 0, layer);
        }
        painter.end();
        QCOMPARE(document.merge(document.rect(), true), expected);
        const QRect part(13, 7, 650, 480);
        QCOMPARE(document.merge(part, true), expected.copy(part));

        document.groupLayers({0, 1, 2});
        QCOMPARE(document.merge(document.rect(), true), expected);
    }

    void handleOfAMissingLayerIsNeutral()
    {
        // The arguments are the layer's index and the document's id: no layer 5, no document 77,
        // and a negative index. Getters give neutral values, and the two changing calls must
        // simply return.
        for (LayerAdapter layer : {LayerAdapter(5, 0), LayerAdapter(0, 77), LayerAdapter(-1, 0)}) {
            QVERIFY(!layer.isValid());
            QVERIFY(layer.isNull());
            QCOMPARE(layer.size(), QSize(-1, -1));
            QCOMPARE(layer.groupItemsCount(), -1);
            QCOMPARE(layer.name(), QString());
            layer.setName("x");
            layer.update(filled({1, 1}, Qt::red), {0, 0, 1, 1});
        }
    }
};

static const TestCase<TEDocumentTest> documentTest("TEDocumentTest");
#include "TEDocumentTest.moc"

#include "TestCase.h"

#include "DialogAnswers.h"
#include "PaintHost.h"
#include "SampleDocument.h"
#include "layers/DocumentView.h"
#include "layers/LayerMgrSettings.h"
#include "layers/LayerView.h"
#include "layers/TableWidget.h"
#include "tools/transform/MoveTransformTool.h"

#include <QAction>
#include <QLineEdit>
#include <QMenu>
#include <QMessageBox>
#include <QPushButton>
#include <QSlider>
#include <QSpinBox>
#include <QUndoStack>

using Sample = SampleDocument;

/// A document with its layer panel on show, worked with mouse and keyboard.
struct Panel : Sample
{
    Panel()
        : widget(qobject_cast<LayerMgrSettings*>(manager.toolSettings()))
    {
        widget->resize(300, 900);
        widget->show();
        turn();
    }

    /// Rows follow the document once per turn of the event loop.
    static void turn() { QCoreApplication::processEvents(); }

    TableWidget* table() const
    {
        for (auto* each : widget->findChildren<TableWidget*>())
            if (each->isVisible()) return each;
        return nullptr;
    }
    LayerView* row(int item) const
    {
        return qobject_cast<LayerView*>(table()->cellWidget(table()->rowCount() - 1 - item, 0));
    }
    template <class T>
    T* control(int item, const char* name) const
    {
        return row(item)->findChild<T*>(name);
    }
    void press(const char* button) const
    {
        for (auto* each : widget->findChildren<QPushButton*>(button))
            if (each->isVisible()) QTest::mousePress(each, Qt::LeftButton);
        turn();
    }
    void click(int item, Qt::KeyboardModifiers modifiers = {}) const
    {
        QTest::mouseClick(row(item), Qt::LeftButton, modifiers, QPoint(2, 35));
        turn();
    }
    void check(const QList<int>& items) const
    {
        click(items.first());
        for (int item : items.mid(1)) click(item, Qt::ControlModifier);
    }
    void drag(int item, int target) const
    {
        LayerView* source = row(item);
        const QPoint start(5, 35);
        const QPoint end = start + QPoint(0, row(target)->y() - source->y());
        QTest::mousePress(source, Qt::LeftButton, {}, start);
        for (const QPoint& point : {start + QPoint(0, 1), (start + end) / 2, end}) {
            QMouseEvent move(QEvent::MouseMove, point, source->mapToGlobal(point), Qt::NoButton,
                             Qt::LeftButton, Qt::NoModifier);
            QApplication::sendEvent(source, &move);
        }
        QTest::mouseRelease(source, Qt::LeftButton, {}, end);
        turn();
    }

    QList<int> checked() const { return document->checked(); }
    QStringList names() const
    {
        QStringList result;
        for (int i = 0; i < document->layersCount(); ++i) result.append(layer(i).name());
        return result;
    }
    QStringList shownNames() const
    {
        QStringList result;
        for (int i = 0; i < table()->rowCount(); ++i)
            result.append(control<QLineEdit>(i, "txtName")->text());
        return result;
    }
    /// "A b50 C!" are a layer that shows, a hidden one at 50 % and a locked one, "(A b)" a group
    /// that shows, "-(A b)" a hidden one.
    QString outline() const
    {
        const auto marked = [](QString text, const auto& each) {
            const int percent = NormalLayer::toPercent(each.opacity());
            if (percent != 100) text += QString::number(percent);
            return each.isLocked() ? text + '!' : text;
        };
        QStringList items;
        for (int i = 0; i < document->layersCount(); ++i) {
            const LayerGroup* item = document->item(i);
            QStringList layers;
            for (const NormalLayer* each : item->layers())
                layers += marked(each->isVisible() ? each->name().toUpper() : each->name(), *each);
            items += item->isGroup()
                         ? marked((item->isVisible() ? "(" : "-(") + layers.join(' ') + ')', *item)
                         : layers.first();
        }
        return items.join(' ');
    }
    QStringList history() const
    {
        QStringList labels;
        for (int i = 0; i < document->undoStack()->count(); ++i)
            labels.append(document->undoStack()->text(i));
        return labels;
    }

    LayerMgrSettings* widget;
};

class LayerPanelTest : public QObject
{
    Q_OBJECT

private slots:
    void rowsFollowTheDocument();
    void rowsOfThousandsOfFramesComeWhenTheyAreSeen();
    void buttonsMakeSteps_data();
    void buttonsMakeSteps();
    void clicksChoose_data();
    void clicksChoose();
    void theMenuIsAboutTheRowUnderThePointer();
    void draggingMovesALayer();
    void draggedLayersLandUnderThePointerAfterScrolling();
    void groupsAreFormedAcrossGapsAndFallApartTogether();
    void groupsAndLayersAreHiddenFadedAndLockedApart_data();
    void groupsAndLayersAreHiddenFadedAndLockedApart();
    void layersKeepTheOpacityOfTheirGroup();
    void mergingAsksBeforeItLosesAnything_data();
    void mergingAsksBeforeItLosesAnything();
    void heldMovesLandBeforeLayersChange_data();
    void heldMovesLandBeforeLayersChange();
    void renames();
    void changesOpacityOnce();
    void undoBringsTheChoiceBack();
    void lockedRowsTakeNoChange();
    void buttonsFinishANameFirst();
    void menusFinishANameFirst();
    void firstClicksOnlyChoose();
    void onlyShapesAreHiddenAsShapes();
    void lastLayersAreNotRemoved();
    void nothingHappensWhileADialogIsOpen();
    void menuWorksOnTheDocumentOnShow();
    void rasterizingNoTextEndsNothing();
    void editsLandBeforeAnotherLayerIsChosen();
    void newLayersComeAboveWhatLands();
    void newPicturesStartAsPreferred();
};

void LayerPanelTest::rowsFollowTheDocument()
{
    Panel panel;
    QCOMPARE(panel.shownNames(), panel.names());
    QVERIFY(panel.row(Sample::Shape)->y() < panel.row(Sample::Full)->y());

    UndoStack::instance()->removeLayer(panel.layer(2));
    UndoStack::instance()->changeLayerName(panel.layer(Sample::Group - 1), "other");
    panel.turn();
    QCOMPARE(panel.shownNames(), panel.names());

    // A picture of another size is refused, but announced.
    panel.document->insertLayer(-1, "refused", 1.0, true, pattern({3, 3}), QString());
    while (panel.document->undoStack()->canUndo()) panel.document->undoStack()->undo();
    panel.turn();
    QCOMPARE(panel.shownNames(), panel.names());
}

void LayerPanelTest::rowsOfThousandsOfFramesComeWhenTheyAreSeen()
{
    Panel panel;
    panel.manager.slotSetImageList(panel.manager.generateDocumentId(),
                                   LayerList(QList<QImage>(300, pattern({4, 4}))));
    panel.document = panel.manager.currentDocument();
    panel.layer(0).setName("first");
    panel.layer(150).setName("middle");
    panel.turn();
    QVERIFY(panel.row(299) && !panel.row(150) && !panel.row(0));
    const auto choose = [&](int item) {
        panel.document->setChecked({item});
        panel.turn();
        return panel.control<QLineEdit>(item, "txtName")->text();
    };
    QCOMPARE(choose(0), "first");
    QVERIFY(!panel.row(150));
    UndoStack::instance()->removeLayer(panel.layer(20));
    QCOMPARE(choose(149), "middle");
    QCOMPARE(choose(0), "first");
}

void LayerPanelTest::buttonsMakeSteps_data()
{
    QTest::addColumn<QString>("button");
    QTest::addColumn<QList<int>>("items");
    QTest::addColumn<QStringList>("labels");
    const QList<int> two{Sample::Full, Sample::Small};
    const auto row = [](const char* button, const QList<int>& items, const QStringList& labels) {
        QTest::addRow("%s %s", button, qPrintable(labels.join(' '))) << button << items << labels;
    };
    row("btnAddNormalLayer", two, {"New Layer"});
    row("btnRemove", two, {"Remove Layer", "Remove Layer"});
    row("btnMerge", two, {"Merge"});
    row("btnMerge", {Sample::Full}, {});
    row("btnGroup", two, {"Group"});
    row("btnGroup", {Sample::Full}, {});
    row("btnGroup", {Sample::Group}, {"Ungroup"});
    row("btnLock", {Sample::Full, Sample::Locked}, {"Lock Layer", "Unlock Layer"});
    row("btnVisible", {Sample::Full, Sample::Hidden}, {"Layer hide", "Layer show"});
    row("btnClone", two, {"Clone", "Clone"});
    row("btnVectorVisibility", two, {});
}

void LayerPanelTest::buttonsMakeSteps()
{
    QFETCH(QString, button);
    QFETCH(QList<int>, items);
    Panel panel;
    panel.check(items);
    const QStringList before = panel.dump();
    panel.press(qPrintable(button));
    QTEST(panel.history(), "labels");
    QCOMPARE(panel.shownNames(), panel.names());
    while (panel.document->undoStack()->canUndo()) panel.document->undoStack()->undo();
    QCOMPARE(panel.dump(), before);
}

void LayerPanelTest::clicksChoose_data()
{
    using Click = QPair<int, Qt::KeyboardModifiers>;
    QTest::addColumn<QList<Click>>("clicks");
    QTest::addColumn<QList<int>>("chosen");
    const auto plain = Qt::NoModifier;
    const auto control = Qt::ControlModifier;
    const auto shift = Qt::ShiftModifier;
    const auto row = [](const char* name, const QList<Click>& clicks, const QList<int>& chosen) {
        QTest::newRow(name) << clicks << chosen;
    };
    row("one", {{2, plain}, {4, plain}}, {4});
    row("add and take away", {{2, plain}, {4, control}, {5, control}, {2, control}}, {4, 5});
    row("one stays", {{2, plain}, {2, control}}, {2});
    row("range upwards", {{2, plain}, {6, shift}}, {2, 3, 4, 5, 6});
    row("range downwards", {{6, plain}, {2, shift}}, {2, 3, 4, 5, 6});
    row("range shrinks from above", {{2, plain}, {6, shift}, {4, shift}}, {2, 3, 4});
    row("range shrinks from below", {{6, plain}, {2, shift}, {5, shift}}, {5, 6});
}

void LayerPanelTest::clicksChoose()
{
    using Click = QPair<int, Qt::KeyboardModifiers>;
    QFETCH(QList<Click>, clicks);
    Panel panel;
    for (const auto& [item, modifiers] : clicks) panel.click(item, modifiers);
    QTEST(panel.checked(), "chosen");
    QCOMPARE(panel.document->undoStack()->count(), 0);
}

void LayerPanelTest::theMenuIsAboutTheRowUnderThePointer()
{
    Panel panel;
    const auto rightClick = [&](int item) {
        QTest::mouseClick(panel.row(item), Qt::RightButton, {}, QPoint(2, 35));
        QVERIFY(QApplication::activePopupWidget());
        QApplication::activePopupWidget()->close();
    };
    panel.check({2, 4});
    rightClick(4);
    QCOMPARE(panel.checked(), QList<int>({2, 4}));
    rightClick(5);
    QCOMPARE(panel.checked(), QList<int>{5});
}

void LayerPanelTest::draggingMovesALayer()
{
    Panel panel;
    const QStringList before = panel.names();
    panel.drag(2, 2);
    QCOMPARE(panel.history(), QStringList());

    panel.drag(2, 0);
    QStringList moved = before;
    moved.move(2, 0);
    QCOMPARE(panel.shownNames(), moved);
    QCOMPARE(panel.history(), QStringList("Switch layers"));

    panel.drag(0, 5);
    moved.move(0, 5);
    QCOMPARE(panel.shownNames(), moved);
}

void LayerPanelTest::draggedLayersLandUnderThePointerAfterScrolling()
{
    Panel panel;
    panel.widget->resize(300, 300);
    panel.turn();
    const int top = Sample::COUNT - 1;
    const QString name = panel.names().last();
    LayerView* source = panel.row(top);
    QWidget* list = panel.table()->viewport();
    const QPoint pointer(5, 75);
    QTest::mousePress(source, Qt::LeftButton, {}, QPoint(5, 5));
    for (const QPoint& point : {QPoint(5, 60), pointer}) {
        QMouseEvent move(QEvent::MouseMove, point, source->mapToGlobal(point), Qt::NoButton,
                         Qt::LeftButton, Qt::NoModifier);
        QApplication::sendEvent(source, &move);
    }
    QWheelEvent wheel(pointer, list->mapToGlobal(pointer), {}, {0, -1200}, Qt::LeftButton,
                      Qt::NoModifier, Qt::NoScrollPhase, false);
    QApplication::sendEvent(list, &wheel);
    const auto* target = qobject_cast<LayerView*>(panel.table()->widgetAt(pointer));
    QVERIFY(target && target->layerId() < top - 1);
    const int place = target->layerId();
    QTest::mouseRelease(source, Qt::LeftButton, {}, source->mapFrom(list, pointer));
    panel.turn();
    QCOMPARE(panel.names()[place], name);
}

void LayerPanelTest::groupsAreFormedAcrossGapsAndFallApartTogether()
{
    Panel panel;
    const QStringList before = panel.dump();
    panel.check({0, 2, 3});
    panel.press("btnGroup");
    QCOMPARE(panel.history(), QStringList("Group"));
    QCOMPARE(panel.layer(0).groupItemsCount(), 3);
    QCOMPARE(panel.layer(1).name(), "layer 1");

    const QStringList grouped = panel.dump();
    panel.check({0, Sample::Group - 2});
    panel.press("btnGroup");
    QCOMPARE(panel.history(), QStringList({"Group", "Ungroup"}));
    for (const LayerAdapter& layer : panel.document->layers()) QVERIFY(!layer.isGroup());
    panel.document->undoStack()->undo();
    QCOMPARE(panel.dump(), grouped);
    panel.document->undoStack()->undo();
    QCOMPARE(panel.dump(), before);
}

void LayerPanelTest::groupsAndLayersAreHiddenFadedAndLockedApart_data()
{
    // What is done with which items, and how the document looks then.
    using Steps = QList<QStringList>;
    QTest::addColumn<Steps>("steps");
    const auto row = [](const char* name, const Steps& steps) { QTest::newRow(name) << steps; };
    row("hidden layer on top", {{"2", "btnVisible", "A B c"},
                                {"012", "btnGroup", "(A B c)"},
                                {"0", "btnVisible", "-(A B c)"},
                                {"0", "btnVisible", "(A B c)"},
                                {"0", "btnGroup", "A B c"}});
    row("ungrouped while hidden", {{"01", "btnGroup", "(A B) C"},
                                   {"0", "btnVisible", "-(A B) C"},
                                   {"0", "btnGroup", "a b C"},
                                   {"012", "btnGroup", "(a b C)"}});
    row("hidden layers only", {{"1", "btnVisible", "A b C"},
                               {"2", "btnVisible", "A b c"},
                               {"12", "btnGroup", "A -(B C)"},
                               {"1", "btnVisible", "A (B C)"},
                               {"1", "btnGroup", "A B C"}});
    row("hidden items with a group among them", {{"0", "btnVisible", "a B C"},
                                                 {"01", "btnGroup", "(a B) C"},
                                                 {"0", "btnVisible", "-(a B) C"},
                                                 {"1", "btnVisible", "-(a B) c"},
                                                 {"01", "btnGroup", "-(a B C)"},
                                                 {"0", "btnVisible", "(a B C)"}});
    row("hidden group joins", {{"01", "btnGroup", "(A B) C"},
                               {"0", "btnVisible", "-(A B) C"},
                               {"01", "btnGroup", "(a b C)"}});
    row("faint group joins", {{"0", "50", "A50 B C"},
                              {"01", "btnGroup", "(A50 B) C"},
                              {"0", "80", "(A50 B)80 C"},
                              {"01", "btnGroup", "(A40 B80 C)"}});
    row("locked layer in a faint group", {{"0", "btnLock", "A! B C"},
                                          {"01", "btnGroup", "(A! B) C"},
                                          {"0", "80", "(A! B)80 C"},
                                          {"0", "btnGroup", "A80! B80 C"},
                                          {"01", "btnGroup", "(A80! B80) C"}});
    row("locked, faint and hidden group", {{"01", "btnGroup", "(A B) C"},
                                           {"0", "80", "(A B)80 C"},
                                           {"0", "btnVisible", "-(A B)80 C"},
                                           {"0", "btnLock", "-(A B!)80! C"},
                                           {"0", "btnGroup", "a80! b80! C"}});
    row("removed", {{"01", "btnGroup", "(A B) C"},
                    {"0", "btnVisible", "-(A B) C"},
                    {"0", "btnLock", "-(A B!)! C"},
                    {"0", "btnRemove", "C"}});
    row("merged",
        {{"0", "btnVisible", "a B C"}, {"01", "btnGroup", "(a B) C"}, {"01", "btnMerge", "B"}});
}

void LayerPanelTest::groupsAndLayersAreHiddenFadedAndLockedApart()
{
    QFETCH(QList<QStringList>, steps);
    Panel panel;
    panel.manager.slotSetImageList(
        panel.manager.generateDocumentId(),
        LayerList({pattern({20, 20}), pattern({20, 20}, 1), pattern({20, 20}, 2)}));
    panel.document = panel.manager.currentDocument();
    for (int i = 0; i < 3; ++i) panel.layer(i).setName(QString("abc"[i]));
    DialogAnswers answers({QMessageBox::Yes});

    QList<std::pair<QString, QList<int>>> before;
    for (const QStringList& step : std::as_const(steps)) {
        QList<int> items;
        for (const QChar item : step[0]) items += item.digitValue();
        panel.check(items);
        before += {panel.outline(), panel.checked()};
        if (const int percent = step[1].toInt()) {
            UndoStack::instance()->changeLayerOpacity(panel.layer(items.first()), percent / 100.0);
        } else {
            panel.press(qPrintable(step[1]));
        }
        QCOMPARE(panel.outline(), step[2]);
        QCOMPARE(panel.document->undoStack()->count(), int(before.size()));
    }
    for (int round = 0; round < 2; ++round) {
        for (qsizetype i = steps.size() - 1; i >= 0; --i) {
            UndoStack::instance()->undo();
            QCOMPARE(panel.outline(), before[i].first);
            if (steps[i][1] == "btnGroup" || steps[i][1] == "btnRemove")
                QCOMPARE(panel.checked(), before[i].second);
        }
        for (const QStringList& step : std::as_const(steps)) {
            UndoStack::instance()->redo();
            QCOMPARE(panel.outline(), step[2]);
        }
    }
}

void LayerPanelTest::layersKeepTheOpacityOfTheirGroup()
{
    Panel panel;
    const auto picture = [&] { return panel.document->merge(panel.document->rect(), true); };
    // They don't cover each other.
    panel.layer(Sample::Full).clear();
    panel.check({Sample::Full, Sample::Small});
    panel.layer(Sample::Small).setOpacity(0.8);
    panel.press("btnGroup");
    panel.layer(0).setOpacity(0.5);
    const QImage before = picture();
    panel.press("btnGroup");
    QCOMPARE(panel.history(), QStringList({"Group", "Ungroup"}));
    QCOMPARE(panel.layer(Sample::Full).opacity(), 0.5);
    QCOMPARE(panel.layer(Sample::Small).opacity(), 0.4);
    QCOMPARE(picture(), before);

    panel.check({Sample::Full, Sample::Small});
    panel.press("btnGroup");
    QCOMPARE(panel.layer(0).opacity(), 1.0);
    panel.document->undoStack()->undo();
    panel.document->undoStack()->undo();
    QCOMPARE(panel.layer(0).opacity(), 0.5);
    QCOMPARE(picture(), before);
}

void LayerPanelTest::mergingAsksBeforeItLosesAnything_data()
{
    QTest::addColumn<int>("item");
    QTest::newRow("shape") << int(Sample::Shape);
    QTest::newRow("hidden layer") << int(Sample::Hidden);
}

void LayerPanelTest::mergingAsksBeforeItLosesAnything()
{
    QFETCH(int, item);
    Panel panel;
    panel.check({Sample::Full, item});
    DialogAnswers answers({QMessageBox::No, QMessageBox::Yes});
    panel.press("btnMerge");
    QCOMPARE(panel.history(), QStringList());
    panel.press("btnMerge");
    QCOMPARE(panel.history(), QStringList("Merge"));
    QVERIFY(answers.isDone());
}

void LayerPanelTest::heldMovesLandBeforeLayersChange_data()
{
    QTest::addColumn<QString>("button");
    QTest::addColumn<bool>("isGroup");
    QTest::newRow("merge") << "btnMerge" << false;
    QTest::newRow("group") << "btnGroup" << false;
    QTest::newRow("ungroup") << "btnGroup" << true;
}

void LayerPanelTest::heldMovesLandBeforeLayersChange()
{
    QFETCH(QString, button);
    QFETCH(bool, isGroup);
    PaintHost host;
    TEDocument* document = host.document();
    UndoStack::instance()->clearLayer(document->id(), 0);
    document->update(filled({20, 20}, Qt::red), {10, 10, 20, 20});
    document->addNormalLayer();
    // What was chosen first moves.
    document->setChecked({0});
    document->setChecked({0, 1});
    if (isGroup) UndoStack::instance()->groupLayers(document->id(), {0, 1});
    host->tool<MoveTransformTool>()->activate();
    host.steps()->clear();
    host.drag({{15, 15}, {65, 15}});
    const QImage moved = host.canvas()->input();
    QCOMPARE(moved.pixelColor(65, 15), QColor(Qt::red));

    auto* panel = qobject_cast<LayerMgrSettings*>(host->layerManager()->toolSettings());
    panel->visibleDocument()->findChild<QPushButton*>(button)->click();
    QCOMPARE(document->layersCount(), isGroup ? 2 : 1);
    QCOMPARE(document->merge(document->rect(), true), moved);
    QCOMPARE(host.steps()->count(), 2);
    host.steps()->undo();
    QCOMPARE(document->merge(document->rect(), true), moved);
}

void LayerPanelTest::renames()
{
    Panel panel;
    for (int item : {int(Sample::Small), int(Sample::Group)}) {
        auto* name = panel.control<QLineEdit>(item, "txtName");
        const QString before = name->text();
        QTest::keyClick(name, Qt::Key_Return);
        QCOMPARE(panel.document->undoStack()->count(), 0);
        name->selectAll();
        QTest::keyClicks(name, "Lake");
        QTest::keyClick(name, Qt::Key_Return);
        QCOMPARE(panel.layer(item).name(), "Lake");
        QCOMPARE(panel.history(), QStringList("Rename layer"));
        panel.document->undoStack()->undo();
        panel.turn();
        QCOMPARE(name->text(), before);
        panel.document->undoStack()->clear();
    }
}

void LayerPanelTest::changesOpacityOnce()
{
    Panel panel;
    auto* slider = panel.control<QSlider>(Sample::Small, "hsOpacity");
    auto* number = panel.control<QSpinBox>(Sample::Small, "sbOpacity");
    for (const auto& [opacity, shown] :
         {std::pair(0.999, 99), std::pair(0.29, 29), std::pair(0.5, 50)}) {
        panel.layer(Sample::Small).setOpacity(opacity);
        panel.turn();
        QCOMPARE(number->value(), shown);
        QCOMPARE(slider->value(), shown);
        QTest::keyClick(number, Qt::Key_Return);
        QCOMPARE(panel.layer(Sample::Small).opacity(), opacity);
    }

    QTest::mousePress(slider, Qt::LeftButton, {}, QPoint(2, slider->height() / 2));
    for (int value : {60, 70, 73}) slider->setValue(value);
    QCOMPARE(number->value(), 73);
    QCOMPARE(panel.history(), QStringList());
    QTest::mouseRelease(slider, Qt::LeftButton);
    QCOMPARE(panel.history(), QStringList("Change opacity"));
    QCOMPARE(panel.layer(Sample::Small).opacity(), 0.73);
}

void LayerPanelTest::undoBringsTheChoiceBack()
{
    Panel panel;
    const auto undo = [] {
        UndoStack::instance()->stack()->undo();
        Panel::turn();
    };
    panel.click(Sample::Small);
    panel.press("btnAddNormalLayer");
    undo();
    QCOMPARE(panel.checked(), QList<int>{Sample::Small});

    // Tools go on with the same one of several.
    panel.check({Sample::Full, Sample::Small});
    panel.press("btnAddNormalLayer");
    undo();
    QCOMPARE(panel.checked(), QList<int>({Sample::Full, Sample::Small}));
    QCOMPARE(panel.document->selectedLayer().index(), int(Sample::Full));

    for (int round = 0; round < 2; ++round) {
        panel.press("btnGroup");
        QCOMPARE(panel.document->layersCount(), Sample::COUNT - 1);
        undo();
        QCOMPARE(panel.document->layersCount(), int(Sample::COUNT));
    }
    panel.press("btnGroup");
    for (int round = 0; round < 2; ++round) {
        panel.press("btnGroup");
        QCOMPARE(panel.document->layersCount(), int(Sample::COUNT));
        undo();
        QCOMPARE(panel.document->layersCount(), Sample::COUNT - 1);
    }
}

void LayerPanelTest::lockedRowsTakeNoChange()
{
    Panel panel;
    for (const char* name :
         {"lblThumbnail", "txtName", "hsOpacity", "sbOpacity", "btnVisiblility"}) {
        QVERIFY(!panel.control<QWidget>(Sample::Locked, name)->isEnabled());
        QVERIFY(panel.control<QWidget>(Sample::Small, name)->isEnabled());
    }
    panel.click(Sample::Locked);
    QCOMPARE(panel.checked(), QList<int>{Sample::Locked});
}

void LayerPanelTest::buttonsFinishANameFirst()
{
    Panel panel;
    panel.widget->activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(panel.widget));
    auto* name = panel.control<QLineEdit>(Sample::Small, "txtName");
    name->setFocus();
    name->selectAll();
    QTest::keyClicks(name, "Lake");
    panel.press("btnAddNormalLayer");
    QCOMPARE(panel.history(), QStringList({"Rename layer", "New Layer"}));
    QCOMPARE(panel.layer(Sample::Small).name(), "Lake");
}

void LayerPanelTest::menusFinishANameFirst()
{
    Panel panel;
    panel.widget->activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(panel.widget));
    auto* name = panel.control<QLineEdit>(Sample::Small, "txtName");
    name->setFocus();
    name->selectAll();
    QTest::keyClicks(name, "La");
    panel.layer(Sample::Full).setOpacity(0.5);
    panel.turn();
    QCOMPARE(name->text(), "La");
    QTest::keyClicks(name, "ke");
    QMenu menu(panel.widget);
    menu.addAction("Add");
    menu.popup(QPoint());
    QCOMPARE(panel.history(), QStringList("Rename layer"));
    QCOMPARE(panel.layer(Sample::Small).name(), "Lake");
}

void LayerPanelTest::firstClicksOnlyChoose()
{
    Panel panel;
    panel.widget->activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(panel.widget));
    auto* name = panel.control<QLineEdit>(Sample::Small, "txtName");
    panel.click(Sample::Full);
    QVERIFY(!qobject_cast<QLineEdit*>(panel.widget->focusWidget()));
    QTest::mouseClick(name, Qt::LeftButton);
    panel.turn();
    QCOMPARE(panel.checked(), QList<int>{Sample::Small});
    QVERIFY(!name->hasFocus());

    QTest::mouseClick(name, Qt::LeftButton);
    QVERIFY(name->hasFocus());
    name->setText({});
    QTest::keyClicks(name, "Lake");
    panel.click(Sample::Full);
    QVERIFY(!name->hasFocus());
    QCOMPARE(panel.layer(Sample::Small).name(), "Lake");
}

void LayerPanelTest::onlyShapesAreHiddenAsShapes()
{
    Panel panel;
    panel.click(Sample::Small);
    panel.press("btnVectorVisibility");
    QVERIFY(panel.layer(Sample::Small).isVisibleVector());
    QVERIFY(!panel.document->isChanged());

    panel.click(Sample::Shape);
    panel.press("btnVectorVisibility");
    QVERIFY(!panel.layer(Sample::Shape).isVisibleVector());
    QVERIFY(panel.document->isChanged());
    panel.layer(Sample::Shape).vectorLayer()->deserealize(VectorLayer().serealize());
    panel.press("btnVectorVisibility");
    QVERIFY(panel.layer(Sample::Shape).isVisibleVector());
}

void LayerPanelTest::lastLayersAreNotRemoved()
{
    Panel panel;
    panel.click(0);
    panel.click(panel.document->layersCount() - 1, Qt::ShiftModifier);
    const int count = panel.document->layersCount();
    QSignalSpy closing(&panel.manager, &LayerMgr::documentRemovRequest);
    for (const auto answer : {QMessageBox::No, QMessageBox::Yes}) {
        QTimer::singleShot(0, &panel.manager, [answer] {
            auto* box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
            QVERIFY(box);
            box->button(answer)->click();
        });
        QCOMPARE(closing.count(), 0);
        panel.press("btnRemove");
        QCOMPARE(panel.document->layersCount(), count);
    }
    QCOMPARE(closing.count(), 1);
}

/// Only screen readers reach the panel then.
void LayerPanelTest::nothingHappensWhileADialogIsOpen()
{
    Panel panel;
    panel.check({Sample::Full, Sample::Small});
    const QStringList before = panel.dump();
    QDialog dialog;
    DialogAnswers answers({DialogAnswers::Work([&](QWidget* open) {
        for (auto* button : panel.widget->findChildren<QAbstractButton*>()) button->click();
        qobject_cast<QDialog*>(open)->accept();
    })});
    QCOMPARE(dialog.exec(), int(QDialog::Accepted));
    QCOMPARE(panel.dump(), before);
    panel.turn();
    QVERIFY(panel.control<QAbstractButton>(Sample::Small, "btnVisiblility")->isChecked());
}

void LayerPanelTest::menuWorksOnTheDocumentOnShow()
{
    Panel panel;
    QTest::mouseClick(panel.row(2), Qt::RightButton);
    auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
    QVERIFY(menu);
    const QList<QAction*> actions = panel.widget->actionList().actions();
    QCOMPARE(menu->actions(), actions);
    QCOMPARE(actions.size(), 9);
    menu->close();

    const int first = panel.document->id();
    const int second = panel.manager.generateDocumentId();
    panel.manager.slotSetImageList(second, LayerList({pattern({20, 20})}));
    QAction* lock = actions[3];
    const auto isLocked = [&](int id) { return panel.manager.document(id)->layer(0).isLocked(); };
    panel.document->setChecked({0});
    lock->trigger();
    QVERIFY(isLocked(second) && !isLocked(first));
    panel.manager.editImage(first);
    lock->trigger();
    QVERIFY(isLocked(second) && isLocked(first));
    panel.manager.deleteDocument(first);
    lock->trigger();
    QVERIFY(!isLocked(second));
    panel.manager.deleteDocument(second);
    lock->trigger();
}

/// What was undone can still be done again.
void LayerPanelTest::rasterizingNoTextEndsNothing()
{
    Panel panel;
    const LayerAdapter locked = panel.layer(Sample::TextOverPixels);
    UndoStack::instance()->lockLayer(locked.documentId(), locked.index());
    UndoStack::instance()->changeLayerName(panel.layer(Sample::Small), "Lake");
    UndoStack::instance()->undo();
    for (const int item : {Sample::Small, Sample::TextOverPixels}) {
        panel.check({item});
        for (QAction* action : panel.widget->actionList().actions())
            if (action->text() == "Rasterize Selected Layers") action->trigger();
        QVERIFY(panel.document->undoStack()->canRedo());
    }
}

/// Letters that are being composed may need a layer of their own.
void LayerPanelTest::editsLandBeforeAnotherLayerIsChosen()
{
    Panel panel;
    panel.click(Sample::Small);
    QList<int> left;
    const QObject tool;
    connect(UndoStack::instance(), &UndoStack::aboutToChangeLayers, &tool, [&] {
        left = panel.checked();
        panel.document->insertLayer(0, "Text", 1.0, true, QImage(), QString());
    });
    // What floats over the layer stays there while others are only added.
    panel.click(Sample::Locked, Qt::ControlModifier);
    QCOMPARE(left, QList<int>());
    panel.click(Sample::Full);
    QCOMPARE(left, QList<int>({Sample::Small, Sample::Locked}));
    QCOMPARE(panel.checked(), QList<int>{Sample::Full + 1});
}

void LayerPanelTest::newLayersComeAboveWhatLands()
{
    Panel panel;
    const QObject tool;
    connect(UndoStack::instance(), &UndoStack::aboutToChangeLayers, &tool,
            [&panel] { panel.document->insertLayer(-1, "Text", 1.0, true, QImage(), QString()); });
    panel.press("btnAddNormalLayer");
    panel.manager.addLayer();
    QCOMPARE(panel.names().mid(Sample::COUNT),
             QStringList({"Text", "New Layer", "Text", "New Layer"}));
}

void LayerPanelTest::newPicturesStartAsPreferred()
{
    Panel panel;
    QWidget* chooser = panel.manager.toolWidgets().at(1).second;
    for (const auto& [stored, colour] :
         {std::pair(2, Qt::black), std::pair(1, Qt::white), std::pair(5, Qt::transparent)}) {
        chooser->setProperty("preferenceBackground", stored);
        const int id = panel.manager.generateDocumentId();
        panel.manager.slotSetImageList(id, LayerList({filled({9, 9}, Qt::transparent)}));
        QCOMPARE(panel.manager.merged(id).pixelColor(4, 4), QColor(colour));
    }
}

static const TestCase<LayerPanelTest> layerPanelTest("LayerPanelTest");
#include "LayerPanelTest.moc"

#include "TestCase.h"

#include "PaintHost.h"
#include "SampleDocument.h"
#include "TryFilter.h"
#include "canvas/VisibleSizeLayer.h"
#include "documents/UndoMacro.h"
#include "tools/MutableCanvas.h"
#include "tools/PaintChain.h"
#include "tools/VisibleSizeVisualiser.h"
#include "tools/Visualiser.h"
#include "tools/paint/BrushTool.h"
#include "tools/paint/ShadingTool.h"
#include "tools/select/AIFile.h"
#include "tools/select/EllipticSelector.h"
#include "tools/select/FreeSelector.h"
#include "tools/select/MagicWand.h"
#include "tools/select/RectSelector.h"
#include "tools/select/SelectionMimeData.h"
#include "tools/select/SelectionTool.h"
#include "tools/text/TextTool.h"
#include "tools/transform/MoveTransformTool.h"
#include "tools/view/ToolGlobalSettings.h"

#include <QAction>
#include <QClipboard>
#include <QMimeData>
#include <QPushButton>
#include <QTemporaryDir>
#include <QToolTip>

/// The selection tools in the real tool host, on a red layer.
class SelectionToolTest : public QObject
{
    Q_OBJECT

private:
    /// Gets the preview chains, as a transform tool does.
    struct Viewer : Visualiser, VisibleSizeVisualiser
    {
        void setVisualisationCanvas(PaintChain* canvas) override { full = canvas; }
        void setVisibleSizeCanvas(PaintChain* canvas) override { reduced = canvas; }
        PaintChain* full = nullptr;
        PaintChain* reduced = nullptr;
    };
    Viewer m_viewer;
    std::unique_ptr<PaintHost> m_host;

    SelectionTool* tool() { return (*m_host)->tool<SelectionTool>(); }
    Selector* selector() { return tool()->selectors().value(RectSelector::UUID); }
    QRectF selected() { return tool()->currentSelection().boundingRect(false); }
    QUndoStack* steps() { return m_host->steps(); }
    QImage layer(int index = 0) { return m_host->document()->layer(index).toImage(); }
    /// What is on screen, floating pixels included.
    QRgb shown(int x, int y) { return m_host->canvas()->input().pixel(x, y); }

    void select(const QRect& rect)
    {
        selector()->activate();
        m_host->drag({rect.topLeft(), rect.center(), rect.bottomRight() + QPoint(1, 1)});
    }
    /// A button of the settings panel.
    void press(const QString& text)
    {
        for (QPushButton* button : tool()->settings().widget()->findChildren<QPushButton*>())
            if (button->text() == text) button->click();
    }
    void fill(const QColor& color, const QRect& rect)
    {
        m_host->document()->update(filled(rect.size(), color), rect);
    }
    /// The pixels that differ from the colour.
    static QRect differing(const QImage& image, QRgb color)
    {
        QRect result;
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                if (image.pixel(x, y) != color) result |= QRect(x, y, 1, 1);
        return result;
    }

    static constexpr QRgb RED = 0xffff0000;
    static constexpr QRgb BLUE = 0xff0000ff;

private slots:
    void init()
    {
        m_host = std::make_unique<PaintHost>(QSize(100, 80));
        fill(Qt::red, {0, 0, 100, 80});
        steps()->clear();
    }
    void cleanup() { m_host.reset(); }

    void paintingStaysInside()
    {
        select({20, 20, 30, 30});
        QCOMPARE(selected(), QRectF(20, 20, 30, 30));
        (*m_host)->tool<ToolGlobalSettings>()->setColorPen(Qt::blue);
        auto* brush = (*m_host)->tool<BrushTool>();
        brush->activate();
        option<QSpinBox>(brush->toolSettings(), "Size")->setValue(100);
        const int before = steps()->count();
        m_host->drag({{0, 35}, {99, 35}});
        QCOMPARE(steps()->count(), before + 1);
        QCOMPARE(differing(layer(), RED), QRect(20, 20, 30, 30));
        steps()->undo();

        // The preview shows what will be there.
        m_host->press({0, 35});
        m_host->move({99, 35});
        QVERIFY(shown(35, 35) != RED);
        QCOMPARE(shown(10, 35), RED);
        m_host->release({99, 35});
        QCOMPARE(differing(layer(), RED), QRect(20, 20, 30, 30));

        option<QSpinBox>(brush->toolSettings(), "Size")->setValue(2);
        const int painted = steps()->count();
        m_host->drag({{2, 5}, {80, 5}});
        QCOMPARE(steps()->count(), painted);
    }

    void strokesBesideARoundSelectionLeaveNoStep()
    {
        tool()->selectors().value(EllipticSelector::UUID)->activate();
        m_host->drag({{20, 10}, {50, 30}, {80, 70}});
        auto* brush = (*m_host)->tool<BrushTool>();
        brush->activate();
        option<QSpinBox>(brush->toolSettings(), "Size")->setValue(2);
        QToolTip::hideText();
        QTRY_VERIFY(!QToolTip::isVisible());
        const int before = steps()->count();
        // In a corner of its rectangle, and round a part of it and all.
        m_host->click({23, 13});
        m_host->drag({{22, 25}, {22, 12}, {35, 12}});
        m_host->drag({{10, 80}, {10, 5}, {90, 5}});
        QCOMPARE(steps()->count(), before);
        QTRY_VERIFY(QToolTip::text().startsWith("Only the selected part"));
        m_host->drag({{22, 12}, {50, 40}});
        QCOMPARE(steps()->count(), before + 1);
    }

    void filtersStayInside()
    {
        select({20, 20, 30, 30});
        auto* filter = (*m_host)->createTool<TryFilter>();
        QImage preview;
        filter->run = [&](FilterRun& run) {
            QImage blue = run.source();
            blue.fill(Qt::blue);
            preview = run.overview(blue.size()).result(blue);
            run.commit(blue);
        };
        filter->activateInStack();
        QCOMPARE(differing(layer(), RED), QRect(20, 20, 30, 30));
        QCOMPARE(preview, layer());

        // Not missed, though it finds nothing to change there.
        const int before = steps()->count();
        filter->activateInStack();
        QCOMPARE(steps()->count(), before + 1);
    }

    void drawingASelection()
    {
        select({10, 10, 20, 20});
        m_host->drag({{40, 10}, {50, 20}, {60, 30}}, Qt::NoModifier);
        QCOMPARE(selected(), QRectF(40, 10, 20, 20));
        m_host->drag({{45, 15}, {50, 25}});
        QCOMPARE(selected(), QRectF(45, 20, 20, 20));
        m_host->key(Qt::Key_Right, Qt::ShiftModifier);
        QCOMPARE(selected(), QRectF(55, 20, 20, 20));
        m_host->click({5, 5});
        QVERIFY(!tool()->currentSelection().isValid());
        QStringList labels;
        for (int i = 0; i < steps()->count(); ++i) labels += steps()->text(i);
        QCOMPARE(labels, QStringList({"Selection changed", "Selection changed", "Selection moved",
                                      "Selection moved", "Selection changed"}));
        const QList<QRectF> history{
            {55, 20, 20, 20}, {45, 20, 20, 20}, {40, 10, 20, 20}, {10, 10, 20, 20}, {}};
        for (const QRectF& rect : history) {
            steps()->undo();
            QCOMPARE(selected(), rect);
        }
        QVERIFY(!steps()->canUndo());
    }

    void theEdgeThatAttractsBelongsToTheSelection()
    {
        m_host->snapToBoundaries();
        select({3, 4, 94, 73});
        QCOMPARE(selected(), QRectF(0, 0, 100, 80));
    }

    void keysCombineShapes()
    {
        select({10, 10, 20, 20});
        const auto dragWith = [this](int key, Qt::KeyboardModifier modifier, QList<QPointF> way) {
            QKeyEvent down(QEvent::KeyPress, key, modifier);
            QApplication::sendEvent(m_host->canvas(), &down);
            m_host->drag(way, modifier);
            QKeyEvent up(QEvent::KeyRelease, key, Qt::NoModifier);
            QApplication::sendEvent(m_host->canvas(), &up);
        };
        dragWith(Qt::Key_Shift, Qt::ShiftModifier, {{20, 15}, {30, 20}, {50, 25}});
        QCOMPARE(selected(), QRectF(10, 10, 40, 20));
        dragWith(Qt::Key_Alt, Qt::AltModifier, {{0, 0}, {10, 10}, {20, 79}});
        QCOMPARE(selected(), QRectF(20, 10, 30, 20));
        m_host->drag({{60, 60}, {70, 70}});
        QCOMPARE(selected(), QRectF(60, 60, 10, 10));
        // Where another field has got the key, and another window its release.
        m_host->drag({{40, 60}, {50, 70}}, Qt::ShiftModifier);
        QCOMPARE(selected(), QRectF(40, 60, 30, 10));
        m_host->drag({{80, 60}, {90, 70}});
        QCOMPARE(selected(), QRectF(80, 60, 10, 10));
        // Only the left button draws.
        m_host->press({5, 5}, Qt::RightButton);
        m_host->move({30, 30});
        QCOMPARE(selected(), QRectF(80, 60, 10, 10));
    }

    void buttonsCombineFromInside()
    {
        select({10, 10, 40, 40});
        const WidgetList widgets = selector()->toolWidgets();
        for (const auto& [flags, widget] : widgets)
            if (widget->accessibleName() == "Subtraction")
                qobject_cast<QAbstractButton*>(widget)->click();
        m_host->drag({{20, 20}, {25, 25}, {30, 30}});
        const QPainterPath path = tool()->currentSelection().fullPath();
        QVERIFY(path.contains(QPointF(12, 12)) && !path.contains(QPointF(25, 25)));
    }

    void clearsWithoutARim()
    {
        m_host->trigger("Select All");
        QCOMPARE(selected(), QRectF(0, 0, 100, 80));
        tool()->onClearRegionRequest();
        QVERIFY(!differing(layer(), 0).isValid());
    }

    /// Pasted pixels land where they were shown, whatever comes next.
    void floatingPixelsLand_data()
    {
        QTest::addColumn<QString>("next");
        for (const char* next : {"Select All", "Remove Selection", "Invert Selection", "brush",
                                 "layer", "save", "click"})
            QTest::newRow(next) << next;
    }
    void floatingPixelsLand()
    {
        QFETCH(QString, next);
        fill(Qt::blue, {10, 10, 20, 20});
        select({10, 10, 20, 20});
        m_host->trigger("Copy");
        m_host->trigger("Paste in Current Layer");
        m_host->drag({{15, 15}, {30, 30}, {55, 45}});
        QCOMPARE(shown(60, 50), BLUE);
        QCOMPARE(layer().pixel(60, 50), RED);
        steps()->undo();
        steps()->redo();
        QCOMPARE(shown(60, 50), BLUE);

        if (next == "brush") {
            (*m_host)->tool<BrushTool>()->activate();
        } else if (next == "layer") {
            (*m_host)->createNewLayer();
        } else if (next == "save") {
            (*m_host)->finishEdits();
        } else if (next == "click") {
            m_host->click({2, 2});
        } else {
            m_host->trigger(next);
        }
        QCOMPARE(layer().pixel(50, 40), BLUE);
        QCOMPARE(layer().pixel(69, 59), BLUE);
        QCOMPARE(layer().pixel(70, 60), RED);
        QCOMPARE(layer().pixel(0, 0), RED);
        while (steps()->canUndo()) steps()->undo();
        QVERIFY(!differing(layer(), RED).isValid());
    }

    /// The canvas shows a quarter of it; the layer keeps the rest, and what it held there before.
    void pastedPicturesStayWhole_data()
    {
        QTest::addColumn<QString>("next");
        for (const char* next : {"Select All", "Remove Selection", "Invert Selection", "move tool",
                                 "layer", "save", "Create Layer"})
            QTest::newRow(next) << next;
    }
    void pastedPicturesStayWhole()
    {
        QFETCH(QString, next);
        fill(Qt::red, {190, 10, 20, 20});
        QApplication::clipboard()->setImage(filled({200, 160}, Qt::blue));
        m_host->trigger("Paste in Current Layer");
        if (next == "move tool") {
            (*m_host)->tool<MoveTransformTool>()->activate();
        } else if (next == "layer") {
            (*m_host)->createNewLayer();
        } else if (next == "save") {
            (*m_host)->finishEdits();
        } else if (next == "Create Layer") {
            press(next);
        } else {
            m_host->trigger(next);
        }
        const bool isNew = next == "Create Layer";
        const NormalLayer* pasted = m_host->document()->item(isNew)->toLayer();
        QCOMPARE(pasted->dataForRect({0, 0, 200, 160}), filled({200, 160}, Qt::blue));
        const NormalLayer* below = m_host->document()->item(0)->toLayer();
        QCOMPARE(below->dataForRect({200, 10, 10, 20}), filled({10, 20}, Qt::red));

        // The next tool gets all of it.
        if (next == "layer" || next == "Select All" || next == "Invert Selection") return;
        QVERIFY(!tool()->currentSelection().isValid());
        (*m_host)->tool<MoveTransformTool>()->activate();
        m_host->drag({{90, 70}, {50, 40}, {-10, -10}});
        (*m_host)->finishEdits();
        QCOMPARE(pasted->dataForRect({-100, -80, 200, 160}), filled({200, 160}, Qt::blue));
    }

    /// Afterwards they could not.
    void floatingPixelsLandBeforeTheirLayerCloses()
    {
        const DialogAnswers answers;
        for (const bool isLocked : {true, false}) {
            QApplication::clipboard()->setImage(filled({10, 10}, Qt::blue));
            m_host->trigger("Paste in New Layer");
            const LayerAdapter layer = m_host->document()->layer(1);
            UndoStack* undo = UndoStack::instance();
            isLocked ? undo->lockLayer(layer.documentId(), 1) : undo->offLayer(layer);
            (*m_host)->finishEdits();
            QCOMPARE(layer.toImage().pixel(50, 40), BLUE);
            (*m_host)->undo();
            QCOMPARE(layer.toImage().pixel(50, 40), BLUE);
            while (steps()->canUndo()) (*m_host)->undo();
            QVERIFY(!differing(this->layer(), RED).isValid());
        }
        QVERIFY(answers.texts.isEmpty());
    }

    /// What the screen shows, not what lay there before.
    void copiesInTheMiddleOfATransform()
    {
        fill(Qt::blue, {10, 10, 20, 20});
        select({10, 10, 20, 20});
        (*m_host)->tool<MoveTransformTool>()->activate();
        m_host->drag({{15, 15}, {30, 30}, {55, 45}});
        m_host->trigger("Copy");
        m_host->trigger("Paste in New Layer");
        QCOMPARE(selected(), QRectF(50, 40, 20, 20));
        (*m_host)->finishEdits();
        QCOMPARE(differing(layer(1), 0), QRect(50, 40, 20, 20));

        m_host->document()->setChecked({0});
        (*m_host)->tool<MoveTransformTool>()->activate();
        m_host->drag({{55, 45}, {30, 30}, {15, 15}});
        press("Create Layer");
        QCOMPARE(differing(layer(2), 0), QRect(10, 10, 20, 20));
    }

    void lassosSurroundWhereTheyOverlap()
    {
        Selector* lasso = tool()->selectors().value(FreeSelector::UUID);
        lasso->activate();
        const QList<QPointF> way = {{20, 20}, {60, 20}, {60, 60}, {20, 60},
                                    {20, 10}, {40, 10}, {40, 40}};
        m_host->press(way.first());
        for (const QPointF& point : way) m_host->move(point);
        QVERIFY(tool()->currentSelection().contains({35, 25}));
        m_host->release(way.last());
        const TESelection selection = tool()->currentSelection();
        QVERIFY(selection.contains({35, 25}));
        QVERIFY(selection.contains({50, 50}));
        QVERIFY(!selection.contains({50, 15}));
        QCOMPARE(selection.fullPath().toSubpathPolygons().size(), 1);
    }

    void floatingPixelsAreCopiedAndCut()
    {
        QApplication::clipboard()->setImage(filled({10, 10}, Qt::blue));
        m_host->trigger("Paste in Current Layer");
        QCOMPARE(selected(), QRectF(46, 36, 10, 10));
        m_host->trigger("Cut");
        QCOMPARE(shown(50, 40), RED);
        const QMimeData* copied = QApplication::clipboard()->mimeData();
        QCOMPARE(SelectionMimeData::pictureIn(copied).pixel(5, 5), BLUE);
        tool()->finishEdit();
        QVERIFY(!differing(layer(), RED).isValid());
    }

    /// Those that were copied elsewhere, and parts of a larger picture whose place isn't there.
    void picturesThatFitLieOnTheCanvas()
    {
        for (const QSize& size : {QSize(100, 80), QSize(100, 21), QSize(20, 80)}) {
            QPainterPath elsewhere;
            elsewhere.addEllipse(QRectF(250.25, 120.25, size.width() - 0.5, size.height() - 0.5));
            for (const TESelection& copied : {TESelection(), TESelection(elsewhere, 1)}) {
                QApplication::clipboard()->setMimeData(
                    new SelectionMimeData(filled(size, Qt::blue), copied));
                m_host->trigger("Paste in New Layer");
                const QRect place = tool()->currentSelection().alignedRect();
                QCOMPARE(place.size(), size);
                QVERIFY(QRect(0, 0, 100, 80).contains(place));
            }
        }
    }

    /// There they would only be lost. Nor does the attempt end what can be redone.
    void nothingFloatsOverALayerThatRefusesIt()
    {
        select({10, 10, 20, 20});
        QApplication::clipboard()->setImage(filled({10, 10}, Qt::blue));
        LayerAdapter layer = m_host->document()->layer(0);
        fill(Qt::red, {0, 0, 200, 150});
        (*m_host)->undo();
        for (const bool locked : {true, false}) {
            locked ? layer.item()->setLocked(true) : layer.setVisible(false);
            const DialogAnswers answers;
            m_host->trigger("Paste in Current Layer");
            QCOMPARE(answers.texts.size(), 1);
            QCOMPARE(selected(), QRectF(10, 10, 20, 20));
            QVERIFY(steps()->canRedo());
            layer.item()->setLocked(false);
        }
    }

    /// Each place in the history looks as it did when the user first came there, however often he
    /// goes back and forth, and whether the pasted pixels have landed since or not. Once there is
    /// later work, they come and go as a whole.
    void historyAroundAPaste_data()
    {
        QTest::addColumn<QString>("paste");
        QTest::addColumn<QString>("next");
        for (const char* paste : {"Paste in New Layer", "Paste in Current Layer"})
            for (const char* next : {"", "brush", "stroke", "layer", "clear", "new selection"})
                QTest::addRow("%s, %s", paste, next) << paste << next;
    }
    void historyAroundAPaste()
    {
        QFETCH(QString, paste);
        QFETCH(QString, next);
        UndoStack::instance()->addLayer(m_host->document()->id(), 1, QImage(), QString());
        fill(Qt::blue, {10, 10, 20, 20});
        select({10, 10, 20, 20});
        m_host->trigger("Copy");
        QStringList looks;
        const auto look = [&] {
            const QRect rect = selected().toRect();
            return QString("%1 layers, (%2, %3) selected, picture %4")
                .arg(m_host->document()->layersCount())
                .arg(rect.x())
                .arg(rect.y())
                .arg(hashOf(m_host->canvas()->input()));
        };
        looks += look();
        m_host->trigger(paste);
        looks += look();
        m_host->drag({{15, 15}, {18, 16}, {21, 19}});
        looks += look();
        m_host->key(Qt::Key_Right, Qt::ShiftModifier);
        looks += look();
        auto* brush = (*m_host)->tool<BrushTool>();
        if (next == "brush" || next == "stroke") brush->activate();
        if (next == "layer") {
            m_host->document()->setChecked({0});
        }
        QCOMPARE(look(), looks.last());
        if (next == "stroke") m_host->drag({{20, 20}, {40, 30}});
        if (next == "clear") tool()->onClearRegionRequest();
        if (next == "new selection") m_host->drag({{60, 50}, {70, 60}, {80, 70}});
        if (next == "stroke" || next == "new selection") looks.remove(1, 2);
        if (look() != looks.last()) looks += look();

        for (int way = 1; way < looks.size(); ++way) {
            for (int i = 1; i <= way; ++i) {
                (*m_host)->undo();
                QCOMPARE(look(), looks[looks.size() - 1 - i]);
            }
            for (int i = way; i > 0; --i) {
                (*m_host)->redo();
                QCOMPARE(look(), looks[looks.size() - i]);
            }
            QVERIFY(!steps()->canRedo());
        }
        // In the document as on the screen.
        (*m_host)->finishEdits();
        QCOMPARE(look(), looks.last());
        QCOMPARE(hashOf(m_host->document()->merge(m_host->document()->rect(), true)),
                 hashOf(m_host->canvas()->input()));
    }

    /// Wherever in the history somebody looks around, chooses tools and layers and saves, he gets
    /// back all that came after it, and the pasted picture, too.
    void lookingBackEndsNoLaterWork_data()
    {
        QTest::addColumn<QString>("next");
        for (const char* next : {"brush", "Cut", "Create Layer", "Paste in New Layer"})
            QTest::newRow(next) << next;
    }
    void lookingBackEndsNoLaterWork()
    {
        QFETCH(QString, next);
        QApplication::clipboard()->setImage(filled({10, 10}, Qt::blue));
        m_host->trigger("Paste in Current Layer");
        m_host->drag({{50, 40}, {30, 30}, {24, 24}});
        QCOMPARE(shown(24, 24), BLUE);
        auto* brush = (*m_host)->tool<BrushTool>();
        if (next == "Create Layer") {
            press(next);
        } else if (next != "brush") {
            m_host->trigger(next);
        }
        brush->activate();
        tool()->removeSelection();
        for (int y : {60, 70}) m_host->drag({{10.0, double(y)}, {90.0, double(y)}});
        const QImage last = m_host->canvas()->input().copy();

        bool isPasteSeen = false;
        for (int undone = 0; steps()->index() > 0; ++undone) {
            for (int i = 0; i < undone; ++i) (*m_host)->undo();
            isPasteSeen |= shown(24, 24) == BLUE;
            if (steps()->index() == 0) break;
            tool()->currentSelector()->activate();
            brush->activate();
            for (int i = 0; i < m_host->document()->layersCount(); ++i)
                m_host->document()->setChecked({i});
            (*m_host)->finishEdits();
            while (steps()->canRedo()) (*m_host)->redo();
            QCOMPARE(m_host->canvas()->input(), last);
        }
        QVERIFY(isPasteSeen);
    }

    /// Undo brings them back while another tool is active.
    void floatingPixelsLandBeforeAStroke()
    {
        fill(Qt::blue, {10, 10, 20, 20});
        select({10, 10, 20, 20});
        m_host->trigger("Copy");
        m_host->trigger("Paste in New Layer");
        m_host->drag({{15, 15}, {30, 30}, {55, 45}});
        (*m_host)->tool<ToolGlobalSettings>()->setColorPen(Qt::green);
        auto* brush = (*m_host)->tool<BrushTool>();
        brush->activate();
        option<QSpinBox>(brush->toolSettings(), "Size")->setValue(4);
        (*m_host)->undo();
        QCOMPARE(qAlpha(layer(1).pixel(12, 28)), 0);
        m_host->drag({{12, 12}, {28, 12}});
        QVERIFY(layer(1).pixel(20, 12) != BLUE);
        QCOMPARE(layer(1).pixel(12, 28), BLUE);
        (*m_host)->undo();
        QCOMPARE(shown(20, 12), BLUE);
        (*m_host)->undo();
        QCOMPARE(m_host->document()->layersCount(), 1);
    }

    /// Though they still count as selected. A part of a layer is cut there, as its outline is.
    void pastedPicturesStayWholeOverTheEdge_data()
    {
        QTest::addColumn<QString>("paste");
        QTest::addColumn<bool>("isRound");
        QTest::newRow("picture") << "Paste in New Layer" << false;
        QTest::newRow("round part") << "Paste in New Layer" << true;
        QTest::newRow("part of a layer") << "Paste in Current Layer" << false;
    }
    void pastedPicturesStayWholeOverTheEdge()
    {
        QFETCH(QString, paste);
        QFETCH(bool, isRound);
        if (isRound) {
            tool()->selectors().value(EllipticSelector::UUID)->activate();
            m_host->drag({{30, 25}, {50, 40}, {70, 55}});
            m_host->trigger("Copy");
        } else {
            QApplication::clipboard()->setImage(filled({40, 30}, Qt::blue));
        }
        m_host->trigger(paste);
        (*m_host)->tool<MoveTransformTool>()->activate();
        const NormalLayer* pasted = tool()->selectedLayer().item()->toLayer();
        const QImage before = pasted->dataForRect({30, 25, 40, 30});
        m_host->drag({{50, 40}, {30, 40}, {5, 40}});
        (*m_host)->finishEdits();
        const bool isWhole = paste == "Paste in New Layer";
        QCOMPARE(pasted->dataForRect({-15, 25, 40, 30}) == before, isWhole);
        QCOMPARE(tool()->currentSelection().isValid(), !isWhole);
        m_host->drag({{5, 40}, {30, 40}, {50, 40}});
        (*m_host)->finishEdits();
        QCOMPARE(pasted->dataForRect({30, 25, 40, 30}) == before, isWhole);
    }

    /// Though typing leaves no step.
    void typedPlacesOfFloatingPixelsComeBack()
    {
        QApplication::clipboard()->setImage(filled({10, 10}, Qt::blue));
        m_host->trigger("Paste in New Layer");
        option<QSpinBox>(tool()->settings().widget(), "X")->setValue(7);
        QCOMPARE(shown(8, 40), BLUE);
        (*m_host)->undo();
        QCOMPARE(shown(8, 40), RED);
        (*m_host)->redo();
        QCOMPARE(shown(8, 40), BLUE);
        QCOMPARE(shown(50, 40), RED);
    }

    /// Undo takes the layer of the floating pixels away, redo brings it back.
    void stepsGoBackAndForth()
    {
        select({10, 10, 20, 20});
        m_host->trigger("Copy");
        m_host->trigger("Remove Selection");
        steps()->undo();
        m_host->trigger("Paste in New Layer");
        m_host->drag({{15, 15}, {20, 20}});
        const int count = steps()->count();
        while (steps()->canUndo()) steps()->undo();
        while (steps()->canRedo()) steps()->redo();
        QCOMPARE(steps()->count(), count);
        m_host->trigger("Paste in Current Layer");
        steps()->undo();
        m_host->trigger("Paste in Current Layer");
        steps()->redo();
        tool()->finishEdit();

        QList<QImage> pictures{m_host->canvas()->input()};
        while (steps()->canUndo()) {
            steps()->undo();
            pictures.prepend(m_host->canvas()->input().copy());
        }
        for (int i = 0; i < pictures.size(); ++i) {
            QCOMPARE(m_host->canvas()->input(), pictures.at(i));
            steps()->redo();
        }
    }

    void aRemovedLayerKeepsWhatFloated()
    {
        select({10, 10, 20, 20});
        m_host->trigger("Copy");
        m_host->trigger("Paste in New Layer");
        UndoStack::instance()->removeLayer(m_host->document()->layer(1));
        QCOMPARE(m_host->document()->layersCount(), 1);
        steps()->undo();
        QCOMPARE(layer(1).pixel(15, 15), RED);
        QVERIFY(m_host->document()->layer(1).isChecked());
    }

    void createsALayerFromASelection()
    {
        select({10, 10, 20, 20});
        press("Create Layer");
        QCOMPARE(m_host->document()->layersCount(), 2);
        QCOMPARE(differing(layer(1), 0), QRect(10, 10, 20, 20));
        steps()->undo();
        QCOMPARE(m_host->document()->layersCount(), 1);

        // What was just pasted leaves no second copy behind.
        QApplication::clipboard()->setImage(filled({10, 10}, Qt::blue));
        m_host->trigger("Paste in Current Layer");
        press("Create Layer");
        QCOMPARE(layer(1).pixel(50, 40), BLUE);
        QVERIFY(!differing(layer(), RED).isValid());
    }

    void reselectsAndInverts()
    {
        select({0, 0, 100, 40});
        m_host->trigger("Invert Selection");
        QCOMPARE(selected(), QRectF(0, 40, 100, 40));
        m_host->trigger("Remove Selection");
        QVERIFY(!tool()->currentSelection().isValid());
        m_host->trigger("Reselect");
        QCOMPARE(selected(), QRectF(0, 40, 100, 40));
        option<QSpinBox>(tool()->settings().widget(), "X")->setValue(7);
        QCOMPARE(selected(), QRectF(7, 40, 100, 40));
        option<QSpinBox>(tool()->settings().widget(), "Y")->setValue(-11000);
        QCOMPARE(selected(), QRectF(7, -11000, 100, 40));
    }

    /// The pen and the shapes of other tools select, too.
    void takesPathsOfOtherTools()
    {
        QPainterPath path;
        path.moveTo(10, 10);
        path.lineTo(30, 10);
        path.lineTo(30, 30);
        tool()->receviePath(path, nullptr);
        QCOMPARE(selected(), QRectF(10, 10, 20, 20));
        tool()->onClearRegionRequest();
        QCOMPARE(qAlpha(layer().pixel(28, 12)), 0);
        QCOMPARE(layer().pixel(12, 28), RED);
        steps()->undo();
        steps()->undo();
        QVERIFY(!tool()->currentSelection().isValid());
    }

    void cropsToTheSelection()
    {
        select({60, 50, 90, 90});
        m_host->trigger("Crop to Selection");
        QCOMPARE(m_host->document()->size(), QSize(40, 30));
        QCOMPARE(selected(), QRectF(0, 0, 40, 30));
        QCOMPARE((*m_host)->currentToolUuid(), RectSelector::UUID);
        // All of the canvas is selected: nothing to cut, and the selector works on.
        m_host->trigger("Crop to Selection");
        QCOMPARE(m_host->document()->size(), QSize(40, 30));
        QCOMPARE((*m_host)->currentToolUuid(), RectSelector::UUID);
        while (steps()->canUndo()) steps()->undo();
        QCOMPARE(m_host->document()->size(), QSize(100, 80));
    }

    void cropsToAPastedPartOverTheEdge()
    {
        QApplication::clipboard()->setImage(filled({100, 80}, Qt::blue));
        m_host->trigger("Paste in New Layer");
        m_host->drag({{50, 40}, {30, 40}, {20, 60}});
        m_host->trigger("Crop to Selection");
        QCOMPARE(m_host->document()->size(), QSize(70, 60));
        QCOMPARE(m_host->canvas()->input(), filled({70, 60}, Qt::blue));
    }

    void theCanvasAndItsSelectionAreOneStep_data()
    {
        QTest::addColumn<QString>("command");
        for (const char* command : {"Rotate 90 Right", "Flip Vertical", "Crop to Selection"})
            QTest::newRow(command) << command;
    }
    void theCanvasAndItsSelectionAreOneStep()
    {
        QFETCH(QString, command);
        QApplication::clipboard()->setImage(filled({30, 40}, Qt::blue));
        m_host->trigger("Paste in New Layer");
        const QRectF pasted = selected();
        const QImage before = m_host->canvas()->input().copy();
        m_host->trigger(command);
        const QRectF after = selected();
        const QImage picture = m_host->canvas()->input().copy();
        QVERIFY(after != pasted && picture != before);
        QCOMPARE(steps()->undoText(), "Modify canvas");
        for (int i = 0; i < 2; ++i) {
            (*m_host)->undo();
            QCOMPARE(selected(), pasted);
            QCOMPARE(m_host->canvas()->input(), before);
            (*m_host)->redo();
            QCOMPARE(selected(), after);
            QCOMPARE(m_host->canvas()->input(), picture);
        }
    }

    void transformsTakeThePixelsAlong()
    {
        fill(Qt::blue, {10, 10, 20, 20});
        select({10, 10, 20, 20});
        m_host->trigger("Copy");
        fill(Qt::green, {15, 15, 2, 2});
        TransformReceiver* receiver = tool()->transformReceiver();
        QVERIFY(receiver->canBeTransformed());
        QCOMPARE(receiver->workingRect(), QRect(10, 10, 20, 20));
        const QTransform move = QTransform::fromTranslate(40, 30);
        const int before = steps()->count();
        {
            const UndoMacro macro("Transforming");
            receiver->save(move, nullptr);
        }
        QCOMPARE(steps()->count(), before + 1);
        QCOMPARE(selected(), QRectF(50, 40, 20, 20));
        QCOMPARE(qAlpha(layer().pixel(10, 10)), 0);
        QCOMPARE(layer().pixel(50, 40), BLUE);
        QCOMPARE(layer().pixel(55, 45), QColor(Qt::green).rgba());
        steps()->undo();
        QCOMPARE(selected(), QRectF(10, 10, 20, 20));
        QCOMPARE(layer().pixel(10, 10), BLUE);
        QCOMPARE(layer().pixel(50, 40), RED);
    }

    void transformsAreShownBefore()
    {
        tool()->showWhole(selector());
        (*m_host)->wantVisualize(RectSelector::UUID, &m_viewer);
        (*m_host)->registerVisibleSizeVisualiser(RectSelector::UUID, &m_viewer);
        fill(Qt::blue, {10, 10, 20, 20});
        select({10, 10, 20, 20});
        const QImage before = m_host->canvas()->input().copy();
        TransformReceiver* receiver = tool()->transformReceiver();
        for (int way : {10, 40, 20}) {
            receiver->visualize(QTransform::fromTranslate(way, 0), m_viewer.full);
            QCOMPARE(shown(10 + way, 15), BLUE);
            QCOMPARE(shown(29 + way, 15), BLUE);
            QCOMPARE(shown(30 + way, 15), RED);
            QCOMPARE(qAlpha(shown(10, 15)), 0);
        }
        receiver->visualize(QTransform(), m_viewer.full);
        QCOMPARE(m_host->canvas()->input(), before);
        QCOMPARE(layer().pixel(10, 10), BLUE);

        // What is undone is not seen again.
        fill(Qt::green, {10, 10, 20, 20});
        receiver->visualize(QTransform::fromTranslate(40, 0), m_viewer.full);
        steps()->undo();
        receiver->visualize(QTransform::fromTranslate(30, 0), m_viewer.full);
        QCOMPARE(shown(45, 15), BLUE);

        m_host->setZoom(50);
        receiver->visualize(QTransform::fromTranslate(40, 0), m_viewer.reduced);
        const QImage reduced = m_host->canvas()->visibleSizeLayer()->image();
        QCOMPARE(reduced.size(), QSize(50, 40));
        QCOMPARE(reduced.pixel(30, 8), BLUE);
        QCOMPARE(qAlpha(reduced.pixel(10, 8)), 0);
    }

    void eachDocumentHasItsSelection()
    {
        select({10, 10, 20, 20});
        const int first = m_host->document()->id();
        m_host->newDocument({50, 50});
        QVERIFY(!tool()->currentSelection().isValid());
        m_host->showDocument(first);
        QCOMPARE(selected(), QRectF(10, 10, 20, 20));
    }

    void textsStayWhole()
    {
        (*m_host)->createNewLayer();
        select({0, 0, 10, 10});
        (*m_host)->tool<TextTool>()->activate();
        m_host->click({30, 30});
        m_host->key(Qt::Key_W, Qt::NoModifier, "W");
        QVERIFY(!QRect(0, 0, 10, 10).contains(differing(layer(1), 0)));
    }

    void askBeforeAFileIsReplaced()
    {
        const QTemporaryDir folder;
        QDir::setCurrent(folder.path());
        DialogAnswers answers({folder.filePath("a 1.2"), folder.filePath("a 1.2"), QMessageBox::No,
                               folder.filePath("b")});
        select({10, 10, 20, 20});
        press("Save");
        select({50, 50, 40, 40});
        press("Save");
        QVERIFY(answers.isDone());
        QPainterPath path;
        QVERIFY(AIFile::loadPath(folder.filePath("a 1.2.ai"), path));
        QCOMPARE(path.boundingRect(), QRectF(10, 10, 20, 20));
        QVERIFY(AIFile::loadPath(folder.filePath("b.ai"), path));
        QCOMPARE(path.boundingRect(), QRectF(50, 50, 40, 40));
    }

    void saysWhenAFileCannotBeWritten()
    {
        const QTemporaryDir folder;
        QDir::setCurrent(folder.path());
        DialogAnswers answers({folder.filePath("a"), QMessageBox::Ok, folder.filePath("b"),
                               folder.filePath("b.ai"), folder.filePath("no/c"), QMessageBox::Ok});
        press("Save");
        select({10, 10, 20, 20});
        press("Save");
        m_host->trigger("Remove Selection");
        press("Load");
        QCOMPARE(selected(), QRectF(10, 10, 20, 20));
        QVERIFY(!QFile::exists(folder.filePath("a.ai")));
        QVERIFY(answers.texts.contains("There is no selection to save"));
    }
};

static const TestCase<SelectionToolTest> test("SelectionToolTest");
#include "SelectionToolTest.moc"

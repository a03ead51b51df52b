#include "TestCase.h"

#include "PaintHost.h"
#include "tools/MutableCanvas.h"
#include "tools/paint/BrushCursor.h"
#include "tools/paint/BrushOption.h"
#include "tools/paint/BrushTool.h"
#include "tools/paint/CloneTool.h"
#include "tools/paint/EraserTool.h"
#include "tools/view/ToolGlobalSettings.h"

#include <QTableWidget>

class BrushToolTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<PaintHost> m_host;

    template <class T>
    T* take()
    {
        T* tool = (*m_host)->tool<T>();
        tool->activate();
        return tool;
    }
    void set(Tool* tool, const QString& option, int value)
    {
        ::option<QSpinBox>(tool->toolSettings(), option)->setValue(value);
    }
    void colours(const QColor& foreground, const QColor& background)
    {
        (*m_host)->tool<ToolGlobalSettings>()->setColorPen(foreground);
        (*m_host)->tool<ToolGlobalSettings>()->setColorBrush(background);
    }
    /// A picture in which every pixel has a colour of its own.
    void fillLayer()
    {
        QImage image(m_host->document()->size(), QImage::Format_ARGB32_Premultiplied);
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                image.setPixel(x, y, qRgb(x, y, 100 + (x + y) % 100));
        m_host->document()->update(image, image.rect());
    }
    QImage layer() { return m_host->document()->layer(0).toImage(); }
    QRgb pixel(int x, int y) { return layer().pixel(x, y); }
    QImage shown() { return m_host->canvas()->input().copy(); }

    void pen(QEvent::Type type, const QPointF& pos, double pressure,
             Qt::KeyboardModifiers keys = Qt::NoModifier)
    {
        sendPen(type, m_host->canvas(), pos, pressure, keys);
    }

private slots:
    void init() { m_host = std::make_unique<PaintHost>(); }
    void cleanup() { m_host.reset(); }

    void theReleaseKeepsWhatThePreviewShows_data()
    {
        QTest::addColumn<QString>("uuid");
        QTest::newRow("brush") << BrushTool::UUID;
        QTest::newRow("clone") << CloneTool::UUID;
        QTest::newRow("eraser") << EraserTool::UUID;
    }
    void theReleaseKeepsWhatThePreviewShows()
    {
        QFETCH(QString, uuid);
        colours(QColor(200, 90, 30), Qt::white);
        fillLayer();
        Tool* tool = (*m_host)->toolsMap().value(uuid);
        tool->activate();
        set(tool, "Size", 31);
        set(tool, "Opacity", 60);
        if (uuid == CloneTool::UUID) m_host->click({20, 120}, Qt::ControlModifier);
        const QImage before = shown();

        m_host->press({40.4, 30.5});
        QVERIFY2(shown() != before, "the first dab shows at once");
        for (const QPointF& pos : {QPointF(90.3, 60.7), QPointF(150, 20), QPointF(60, 90),
                                   QPointF(199, 149), QPointF(230, 90), QPointF(100.5, 75.5)})
            m_host->move(pos);
        const QImage preview = shown();
        m_host->release({100, 75});
        QCOMPARE(shown(), preview);
        QCOMPARE(m_host->steps()->count(), 2);
        m_host->steps()->undo();
        QCOMPARE(shown(), before);
    }

    void crossingStrokeIsNoMoreOpaqueThanTheBrush()
    {
        colours(Qt::red, Qt::white);
        BrushTool* tool = take<BrushTool>();
        set(tool, "Size", 20);
        set(tool, "Opacity", 50);
        m_host->drag({{20, 70}, {150, 70}, {150, 20}, {80, 20}, {80, 130}});
        const QImage painted = layer();
        int most = 0;
        for (int y = 0; y < painted.height(); ++y)
            for (int x = 0; x < painted.width(); ++x)
                most = std::max(most, qAlpha(painted.pixel(x, y)));
        QVERIFY(most <= 128);
        QCOMPARE(qAlpha(painted.pixel(80, 70)), most);
        QCOMPARE(qAlpha(painted.pixel(120, 70)), most);
        QCOMPARE(m_host->steps()->count(), 1);
        QCOMPARE(m_host->steps()->text(0), "Drawing");
        m_host->steps()->undo();
        QCOMPARE(pixel(80, 70), 0u);
    }

    void strokesThatDoNothingLeaveNoStep()
    {
        take<BrushTool>();
        m_host->click({-60, 20});
        m_host->drag({{230, 20}, {260, 90}});
        fillLayer();
        const int count = m_host->steps()->count();
        CloneTool* clone = take<CloneTool>();
        m_host->drag({{120, 90}, {130, 90}});
        QCOMPARE(m_host->steps()->count(), count);
        QVERIFY(!clone->isPainting());

        m_host->document()->setChanged(false);
        take<BrushTool>();
        m_host->document()->layer(0).setLocked(true);
        m_host->document()->setChanged(false);
        DialogAnswers answers({QMessageBox::Ok});
        m_host->click({50, 50});
        QCOMPARE(answers.texts.size(), 1);
        QVERIFY(!m_host->document()->isChanged());
    }

    void cloneCopiesFromBesideItsSource_data()
    {
        QTest::addColumn<int>("size");
        QTest::newRow("even") << 50;
        QTest::newRow("odd") << 21;
    }
    void cloneCopiesFromBesideItsSource()
    {
        QFETCH(int, size);
        fillLayer();
        CloneTool* tool = take<CloneTool>();
        set(tool, "Size", size);
        const QImage before = layer();
        m_host->click({30, 40}, Qt::ControlModifier);
        // As the hand trembles over Ctrl+Z.
        m_host->move({33, 44}, Qt::ControlModifier);
        m_host->drag({{120, 90}, {130, 90}, {140, 90}});
        QCOMPARE(pixel(120, 90), before.pixel(30, 40));
        QCOMPARE(pixel(140, 90), before.pixel(50, 40));

        // A line by Shift begins to copy at the source too.
        m_host->steps()->undo();
        QKeyEvent shift(QEvent::KeyPress, Qt::Key_Shift, Qt::NoModifier);
        QApplication::sendEvent(m_host->canvas(), &shift);
        m_host->click({120, 90}, Qt::ShiftModifier);
        m_host->click({150, 90}, Qt::ShiftModifier);
        QCOMPARE(pixel(120, 90), before.pixel(30, 40));
        QCOMPARE(pixel(150, 90), before.pixel(60, 40));
    }

    void cloneStrokesKeepTheirSource()
    {
        fillLayer();
        CloneTool* tool = take<CloneTool>();
        set(tool, "Size", 21);
        const QImage before = layer();
        m_host->click({30, 40}, Qt::ControlModifier);
        m_host->press({120, 30});
        m_host->press({90, 120}, Qt::RightButton, Qt::ControlModifier);
        m_host->release({90, 120}, Qt::RightButton, Qt::ControlModifier);
        m_host->move({140, 30});
        // Another window took the release: this press begins a stroke of its own.
        m_host->press({120, 90});
        m_host->move({140, 90});
        m_host->release({140, 90});
        for (int y : {30, 90}) {
            QCOMPARE(pixel(120, y), before.pixel(30, 40));
            QCOMPARE(pixel(140, y), before.pixel(50, 40));
        }
    }

    void eraserTakesOpacityAway()
    {
        fillLayer();
        EraserTool* tool = take<EraserTool>();
        set(tool, "Opacity", 50);
        m_host->drag({{60, 60}, {90, 60}});
        QVERIFY(std::abs(qAlpha(pixel(75, 60)) - 127) <= 1);
        QCOMPARE(qAlpha(pixel(75, 120)), 255);
    }

    void eraserClearsForGood_data()
    {
        QTest::addColumn<int>("opacity");
        QTest::addColumn<int>("strokes");
        QTest::newRow("10 %") << 10 << 45;
        QTest::newRow("30 %") << 30 << 15;
        QTest::newRow("50 %") << 50 << 10;
    }
    void eraserClearsForGood()
    {
        QFETCH(const int, opacity);
        QFETCH(const int, strokes);
        fillLayer();
        EraserTool* tool = take<EraserTool>();
        set(tool, "Opacity", opacity);
        for (int i = 0; i < strokes; ++i) m_host->drag({{60, 60}, {90, 60}});
        for (int x = 60; x <= 90; ++x) QCOMPARE(pixel(x, 60), 0u);
    }

    void onlyTheFirstOfTwoButtonsPaints_data()
    {
        QTest::addColumn<Qt::MouseButton>("first");
        QTest::addColumn<Qt::MouseButton>("firstUp");
        for (Qt::MouseButton first : {Qt::LeftButton, Qt::RightButton})
            for (Qt::MouseButton up : {Qt::LeftButton, Qt::RightButton})
                QTest::addRow("%d down first, %d up first", first, up) << first << up;
    }
    void onlyTheFirstOfTwoButtonsPaints()
    {
        QFETCH(Qt::MouseButton, first);
        QFETCH(Qt::MouseButton, firstUp);
        const auto other = [](Qt::MouseButton button) {
            return button == Qt::LeftButton ? Qt::RightButton : Qt::LeftButton;
        };
        colours(Qt::red, Qt::blue);
        take<BrushTool>();
        m_host->press({50, 50}, first);
        m_host->press({50, 50}, other(first));
        m_host->move({100, 50});
        m_host->release({100, 50}, firstUp);
        m_host->release({100, 50}, other(firstUp));
        QCOMPARE(m_host->steps()->count(), 1);
        QCOMPARE(pixel(60, 50), first == Qt::LeftButton ? qRgb(255, 0, 0) : qRgb(0, 0, 255));
    }

    void strokeSurvivesAnotherToolsKey()
    {
        take<BrushTool>();
        m_host->press({50, 50});
        m_host->move({100, 50});
        take<EraserTool>();
        m_host->release({100, 50});
        QCOMPARE(m_host->steps()->count(), 1);
        QCOMPARE(pixel(75, 50), qRgb(0, 0, 0));
        m_host->steps()->undo();
        QCOMPARE(shown().pixel(75, 50), 0u);
    }

    void undoTakesTheStrokeInProgress()
    {
        take<BrushTool>();
        m_host->drag({{20, 20}, {180, 20}});
        m_host->press({20, 100});
        m_host->move({100, 100});
        (*m_host)->undo();
        m_host->move({180, 100});
        m_host->release({180, 100});
        QCOMPARE(qAlpha(pixel(100, 20)), 255);
        QCOMPARE(layer(), shown());
        QCOMPARE(qAlpha(pixel(60, 100)), 0);
        (*m_host)->redo();
        QCOMPARE(qAlpha(pixel(60, 100)), 255);
        QCOMPARE(qAlpha(pixel(160, 100)), 0);
    }

    void strokeStaysInItsDocument()
    {
        const int first = m_host->document()->id();
        const int second = m_host->newDocument({200, 150});
        m_host->showDocument(first);
        (*m_host)->tool<Scale>()->setScale(100);
        take<BrushTool>();
        m_host->press({50, 50});
        m_host->move({100, 50});
        m_host->showDocument(second);
        m_host->move({100, 90});
        m_host->release({100, 90});
        QCOMPARE(qAlpha(pixel(75, 50)), 0);
        QCOMPARE(m_host->steps()->count(), 0);
        m_host->showDocument(first);
        QCOMPARE(qAlpha(pixel(75, 50)), 255);
    }

    void quickStrokesSideBySideAllCount()
    {
        BrushTool* tool = take<BrushTool>();
        set(tool, "Size", 5);
        m_host->drag({{50, 50}, {80, 50}});
        m_host->doubleClick({50, 54});
        m_host->move({80, 60});
        m_host->release({80, 60});
        QCOMPARE(m_host->steps()->count(), 2);
        QCOMPARE(qAlpha(pixel(79, 60)), 255);
    }

    void aMarkNeverSwallowsTheNextClick()
    {
        colours(Qt::red, Qt::white);
        take<BrushTool>();
        QKeyEvent down(QEvent::KeyPress, Qt::Key_Shift, Qt::NoModifier);
        QKeyEvent up(QEvent::KeyRelease, Qt::Key_Shift, Qt::NoModifier);
        QApplication::sendEvent(m_host->canvas(), &down);
        m_host->click({50, 50}, Qt::ShiftModifier);
        QCOMPARE(shown().pixel(50, 50), qRgb(255, 0, 0));
        QApplication::sendEvent(m_host->canvas(), &up);
        QCOMPARE(shown().pixel(50, 50), 0u);

        m_host->click({150, 100});
        QCOMPARE(pixel(150, 100), qRgb(255, 0, 0));
        QCOMPARE(pixel(50, 50), 0u);
        QCOMPARE(shown().pixel(50, 50), 0u);
    }

    void strokeAcrossTheEdgeIsWhole()
    {
        BrushTool* tool = take<BrushTool>();
        set(tool, "Size", 10);
        m_host->drag(
            {{150, 50}, {250, 50}, {250, 80}, {150, 80}, {-1500, 80}, {-1500, 100}, {150, 100}});
        for (int y : {50, 80, 100})
            for (int x = y == 50 ? 150 : 0; x < 150; ++x) QCOMPARE(qAlpha(pixel(x, y)), 255);
        QCOMPARE(qAlpha(pixel(199, 50)), 255);
        QCOMPARE(qAlpha(pixel(120, 65)), 0);
    }

    void strokesReachAllOfAGrownCanvas()
    {
        BrushTool* tool = take<BrushTool>();
        set(tool, "Size", 10);
        (*m_host)->layerManager()->mutableCanvas()->modifyCanvas({0, 0, 60, 50}, {});
        m_host->drag({{10, 10}, {50, 10}});
        m_host->steps()->undo();
        m_host->steps()->undo();
        (*m_host)->tool<Scale>()->setScale(100);
        QCOMPARE(m_host->document()->size(), QSize(200, 150));
        m_host->drag({{10, 100}, {190, 100}});
        QCOMPARE(qAlpha(pixel(180, 100)), 255);
    }

    void dabsLieAroundThePointer()
    {
        BrushTool* tool = take<BrushTool>();
        for (int size : {1, 2, 3, 4, 10, 11}) {
            set(tool, "Size", size);
            m_host->click({100, 75});
            QVERIFY(qAlpha(pixel(100, 75)) > 0);
            // Even tips have no middle pixel; they reach one further left and up.
            const QPoint mirrored = QPoint(200, 150) - (size % 2 ? QPoint(0, 0) : QPoint(1, 1));
            int width = 0;
            for (int x = 90; x < 110; ++x) {
                width += qAlpha(pixel(x, 75)) > 0;
                QCOMPARE(pixel(x, 75), pixel(mirrored.x() - x, 75));
                QCOMPARE(pixel(100, x - 25), pixel(100, mirrored.y() - (x - 25)));
            }
            QCOMPARE(width, size);
            m_host->steps()->undo();
        }
    }

    void thinLinesDontWobble()
    {
        BrushTool* tool = take<BrushTool>();
        set(tool, "Size", 3);
        m_host->drag({{20, 50}, {180, 66}});
        const QImage painted = layer();
        for (int x = 30; x < 170; ++x) {
            double sum = 0, weight = 0;
            for (int y = 40; y < 80; ++y) {
                sum += y * qAlpha(painted.pixel(x, y));
                weight += qAlpha(painted.pixel(x, y));
            }
            const double expected = 50 + (x - 20) / 10.0;
            QVERIFY2(std::abs(sum / weight - expected) < 0.25, qPrintable(QString::number(x)));
        }
    }

    void manyFaintStrokesReachTheirColour()
    {
        colours(QColor(255, 140, 0), Qt::white);
        BrushTool* tool = take<BrushTool>();
        set(tool, "Opacity", 1);
        QImage white(100, 150, QImage::Format_ARGB32_Premultiplied);
        white.fill(Qt::white);
        m_host->document()->update(white, white.rect());
        for (int i = 0; i < 100; ++i) m_host->drag({{50, 75}, {150, 75}});
        // 1 - 0.99 ^ 100
        constexpr double share = 0.634;
        const auto isNear = [](int a, double b) { return std::abs(a - b) <= 3; };
        const QRgb onWhite = pixel(70, 75);
        QCOMPARE(qRed(onWhite), 255);
        QVERIFY(isNear(qGreen(onWhite), 255 - 115 * share));
        QVERIFY(isNear(qBlue(onWhite), 255 - 255 * share));
        const QRgb onClearGround = layer().convertToFormat(QImage::Format_ARGB32).pixel(130, 75);
        QVERIFY(isNear(qAlpha(onClearGround), 255 * share));
        QVERIFY(isNear(qGreen(onClearGround), 140));
    }

    void dabsLieTheirOffsetApart()
    {
        BrushTool* tool = take<BrushTool>();
        set(tool, "Size", 20);
        set(tool, "Offset", 100);
        set(tool, "Falloff", 1);
        QPainterPath path(QPointF(20, 50));
        path.lineTo(100, 50);
        path.moveTo(100, 120);
        path.cubicTo(120, 120, 140, 120, 160, 120);
        tool->receviePath(path, (*m_host)->layerManager()->paintChain());
        for (int x : {20, 40, 60, 80}) {
            QCOMPARE(qAlpha(pixel(x, 50)), 255);
            QCOMPARE(qAlpha(pixel(x + 10, 42)), 0);
        }
        QCOMPARE(qAlpha(pixel(140, 120)), 255);
        QCOMPARE(qAlpha(pixel(130, 112)), 0);
    }

    void cursorOutlinesTheTip()
    {
        // The falloff shape that a new brush has fills its picture.
        const BrushOption option("Brush option", nullptr);
        const QImage ring = option.brushCursor()->renderCursor(1);
        const int last = ring.width() - 1;
        const int corner = last / 10;
        for (const QPoint& clear : {QPoint(corner, corner), QPoint(last - corner, corner),
                                    QPoint(corner, last - corner), QPoint(last, last) * 0.9})
            QCOMPARE(qAlpha(ring.pixel(clear)), 0);
        for (const QPoint& edge :
             {QPoint(last / 2, 2), QPoint(2, last / 2), QPoint(last - 2, last / 2)})
            QVERIFY(qAlpha(ring.pixel(edge)) > 0);
    }

    void cursorLiesWhereEachTipPaints()
    {
        BrushOption option("Brush option", nullptr);
        option.setGlobalSettings((*m_host)->tool<ToolGlobalSettings>());
        ::option<QSpinBox>(option.widget(), "Size")->setValue(200);
        ::option<QSpinBox>(option.widget(), "Falloff")->setValue(1);
        const auto bounds = [](const QImage& image) {
            QRect rect;
            for (int y = 0; y < image.height(); ++y)
                for (int x = 0; x < image.width(); ++x)
                    if (qAlpha(image.pixel(x, y)) > 128) rect |= QRect(x, y, 1, 1);
            return rect;
        };
        auto* shapes = ::option<QTableWidget>(option.widget(), "Falloff Shapes");
        for (int row = 0; row < shapes->rowCount(); ++row)
            for (int column = 0; column < shapes->columnCount(); ++column) {
                if (!shapes->cellWidget(row, column)) continue;
                shapes->setCurrentCell(row, column);
                const QImage tip = option.brushTemplate();
                const QImage ring = option.brushCursor()->renderCursor(1);
                const QPointF gap = QRectF(bounds(ring)).center() - QRectF(ring.rect()).center() -
                                    QRectF(bounds(tip)).center() + QRectF(tip.rect()).center();
                QVERIFY2(gap.manhattanLength() < 3,
                         qPrintable(shapes->cellWidget(row, column)->toolTip()));
            }
    }

    void lightPressurePaintsSmallAndFaint()
    {
        colours(Qt::red, Qt::white);
        BrushTool* tool = take<BrushTool>();
        set(tool, "Falloff", 1);
        set(tool, "Offset", 100);
        // Whatever the stroke before was like.
        pen(QEvent::TabletPress, {40, 75}, 1);
        pen(QEvent::TabletRelease, {40, 75}, 0);
        pen(QEvent::TabletPress, {100, 75}, 0.4);
        pen(QEvent::TabletRelease, {100, 75}, 0.4);
        QVERIFY(std::abs(qAlpha(pixel(100, 75)) - 102) < 3);
        QVERIFY(qAlpha(pixel(108, 75)) > 90);
        QCOMPARE(qAlpha(pixel(113, 75)), 0);
    }

    /// A pen's first event is always light, and so are its last.
    void aTapLeavesADotOfItsGreatestPressure_data()
    {
        QTest::addColumn<int>("zoom");
        QTest::addColumn<int>("size");
        QTest::addColumn<QPointF>("tremble");
        QTest::newRow("still") << 100 << 50 << QPointF(0, 0);
        QTest::newRow("by a trembling hand") << 100 << 50 << QPointF(2, 1);
        QTest::newRow("on a single pixel") << 800 << 1 << QPointF(2, 1);
    }
    void aTapLeavesADotOfItsGreatestPressure()
    {
        QFETCH(const int, zoom);
        QFETCH(const int, size);
        QFETCH(const QPointF, tremble);
        BrushTool* tool = take<BrushTool>();
        set(tool, "Falloff", 1);
        set(tool, "Size", size);
        m_host->setZoom(zoom);
        const QPointF place(84, 84);
        const int pixelAt = 84 * 100 / zoom;
        pen(QEvent::TabletPress, place, 0.05);
        for (double pressure : {0.2, 0.5, 0.8, 0.3, 0.1}) {
            pen(QEvent::TabletMove, place + tremble * pressure, pressure);
            m_host->canvas()->deliverMoves();
        }
        pen(QEvent::TabletRelease, place + tremble, 0);
        const int reach = size * 4 / 10;
        QVERIFY(qAlpha(pixel(pixelAt + reach * 9 / 10, pixelAt)) >= 203);
        QCOMPARE(qAlpha(pixel(pixelAt + reach + 4, pixelAt)), 0);
        QCOMPARE(shown(), layer());
    }

    /// Whether the hand trembles, makes a dash or a line.
    void equalPressureLooksEqual()
    {
        BrushTool* tool = take<BrushTool>();
        for (const auto& [falloff, changesSize] : {std::pair(100, true), {100, false}, {1, false}})
            for (const int size : {3, 100}) {
                set(tool, "Falloff", falloff);
                set(tool, "Size", size);
                ::option<QCheckBox>(tool->toolSettings(), "Pressure change size")
                    ->setChecked(changesSize);
                QList<int> darkness;
                for (const double way : {0.0, 0.7, 4.0, 12.0, 20.0, 50.0, 140.0}) {
                    pen(QEvent::TabletPress, {30, 75}, 0.05);
                    pen(QEvent::TabletMove, {30 + way, 75}, 0.05);
                    m_host->canvas()->deliverMoves();
                    const QImage preview = shown();
                    pen(QEvent::TabletRelease, {30 + way, 75}, 0);
                    QCOMPARE(shown(), preview);
                    darkness.append(qAlpha(pixel(30 + int(way / 2), 75)));
                    m_host->steps()->undo();
                }
                const auto [least, most] = std::minmax_element(darkness.begin(), darkness.end());
                QVERIFY2(*least * 3 > *most * 2, qPrintable(QString("%1 %2 %3: %4 to %5")
                                                                .arg(falloff)
                                                                .arg(size)
                                                                .arg(changesSize)
                                                                .arg(*least)
                                                                .arg(*most)));
            }
    }

    /// A hard tip's edge is too narrow to hide them.
    void dabsOfALightPenDontShow()
    {
        BrushTool* tool = take<BrushTool>();
        set(tool, "Size", 100);
        set(tool, "Falloff", 1);
        ::option<QCheckBox>(tool->toolSettings(), "Pressure change size")->setChecked(false);
        for (const double pressure : {0.05, 0.3}) {
            pen(QEvent::TabletPress, {20, 75}, pressure);
            pen(QEvent::TabletMove, {180, 75}, pressure);
            pen(QEvent::TabletRelease, {180, 75}, 0);
            const QImage drawn = layer();
            const auto darkness = [&](int x) { return qAlpha(drawn.pixel(x, 75)); };
            for (int x = 1; x < drawn.width(); ++x)
                QVERIFY(std::abs(darkness(x) - darkness(x - 1)) < darkness(100) / 12);
            m_host->steps()->undo();
        }
    }

    /// Or a light eraser leaves a ghost that no rubbing removes.
    void rubbingLightlyErasesAll()
    {
        fillLayer();
        EraserTool* tool = take<EraserTool>();
        for (const auto& [falloff, changesSize] : {std::pair(50, true), {50, false}, {1, false}}) {
            set(tool, "Falloff", falloff);
            ::option<QCheckBox>(tool->toolSettings(), "Pressure change size")
                ->setChecked(changesSize);
            pen(QEvent::TabletPress, {-40, 75}, 0.05);
            for (int i = 1; i <= 30; ++i) pen(QEvent::TabletMove, {i % 2 ? 240. : -40., 75}, 0.05);
            pen(QEvent::TabletRelease, {-40, 75}, 0);
            for (int x = 0; x < 200; ++x) QCOMPARE(pixel(x, 75), 0u);
            m_host->steps()->undo();
        }
    }

    /// They leave the paper bare where a mouse does.
    void lightStrokesOfChalkKeepItsGrain()
    {
        BrushTool* tool = take<BrushTool>();
        set(tool, "Size", 100);
        set(tool, "Falloff", 1);
        ::option<QCheckBox>(tool->toolSettings(), "Pressure change size")->setChecked(false);
        ::option<QTableWidget>(tool->toolSettings(), "Brush Shapes")->setCurrentCell(0, 1);
        m_host->drag({{30, 75}, {170, 75}});
        const QImage byMouse = layer();
        m_host->steps()->undo();
        pen(QEvent::TabletPress, {30, 75}, 0.3);
        pen(QEvent::TabletMove, {170, 75}, 0.3);
        pen(QEvent::TabletRelease, {170, 75}, 0);
        const QImage byPen = layer();
        for (int y = 0; y < byPen.height(); ++y)
            for (int x = 0; x < byPen.width(); ++x) {
                const int dark = qAlpha(byMouse.pixel(x, y));
                const int light = qAlpha(byPen.pixel(x, y));
                QVERIFY(dark > 0 || light == 0);
                QVERIFY(dark < 100 || light > 0);
            }
    }

    void lightLinesAreWhole()
    {
        BrushTool* tool = take<BrushTool>();
        for (int size : {1, 3, 10, 40})
            for (int falloff : {1, 20}) {
                set(tool, "Size", size);
                set(tool, "Falloff", falloff);
                pen(QEvent::TabletPress, {20, 70}, 0.2);
                pen(QEvent::TabletMove, {180, 83}, 0.2);
                pen(QEvent::TabletRelease, {180, 83}, 0.2);
                const QImage drawn = layer();
                QList<int> darkness;
                for (int x = 30; x < 170; ++x) {
                    int sum = 0;
                    for (int y = 40; y < 110; ++y) sum += qAlpha(drawn.pixel(x, y));
                    darkness.append(sum);
                }
                const auto [least, most] = std::minmax_element(darkness.begin(), darkness.end());
                QVERIFY2(
                    *least > 25 && *least * 2 > *most,
                    qPrintable(
                        QString("%1 %2: %3 to %4").arg(size).arg(falloff).arg(*least).arg(*most)));
                m_host->steps()->undo();
            }
    }

    /// A pen's second button can be pressed in the air.
    void whatTouchesNothingPaintsNothing()
    {
        take<BrushTool>();
        for (QEvent::Type type : {QEvent::TabletPress, QEvent::TabletRelease})
            sendPen(type, m_host->canvas(), {100, 75}, 0, {}, Qt::RightButton);
        QCOMPARE(m_host->steps()->count(), 0);
    }

    void linesByShiftAreEven()
    {
        set(take<BrushTool>(), "Size", 20);
        QKeyEvent shift(QEvent::KeyPress, Qt::Key_Shift, Qt::NoModifier);
        QApplication::sendEvent(m_host->canvas(), &shift);
        for (const QPointF& pos : {QPointF(20, 75), QPointF(180, 75)}) {
            pen(QEvent::TabletPress, pos, 0.05, Qt::ShiftModifier);
            pen(QEvent::TabletRelease, pos, 0, Qt::ShiftModifier);
        }
        for (int y = 60; y < 90; ++y) QCOMPARE(pixel(170, y), pixel(40, y));

        // A drag goes on as lightly as it began.
        m_host->steps()->undo();
        QKeyEvent up(QEvent::KeyRelease, Qt::Key_Shift, Qt::NoModifier);
        QApplication::sendEvent(m_host->canvas(), &up);
        QApplication::sendEvent(m_host->canvas(), &shift);
        pen(QEvent::TabletPress, {20, 75}, 0.4, Qt::ShiftModifier);
        pen(QEvent::TabletMove, {180, 75}, 0.4, Qt::ShiftModifier);
        pen(QEvent::TabletRelease, {180, 75}, 0, Qt::ShiftModifier);
        QVERIFY(qAlpha(pixel(20, 75)) > 0);
        QCOMPARE(qAlpha(pixel(20, 82)), 0);
    }
};

static const TestCase<BrushToolTest> brushToolTest("BrushToolTest");
#include "BrushToolTest.moc"

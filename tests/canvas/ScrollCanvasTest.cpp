#include "TestCase.h"

#include "canvas/HorizontalRulerBar.h"
#include "canvas/PaintCanvas.h"
#include "canvas/PaintableScrollArea.h"
#include "canvas/VerticalRulerBar.h"
#include "tools/AbstractEventListener.h"
#include "tools/PaintMouseEvent.h"
#include "widgets/CursorBuilder.h"

#include <QLabel>

namespace {

struct Recorder : AbstractEventListener
{
    void mousePressEvent(PaintMouseEvent& event) override { events.append({"press", event.pos()}); }
    void mouseMoveEvent(PaintMouseEvent& event) override { events.append({"move", event.pos()}); }
    void mouseReleaseEvent(PaintMouseEvent& event) override
    {
        events.append({"release", event.pos()});
    }
    void keyPressEvent(QKeyEvent& event) override
    {
        events.append({"key", {event.key(), 0}});
        event.ignore();
    }
    QList<QPair<QString, QPoint>> events;
};

/// A canvas with rulers in a window of 416 x 316: 400 x 300 are left for the document.
struct Window : PaintCanvas
{
    explicit Window(const QSize& document)
    {
        auto handle = new QLabel;
        handle->setFixedSize(16, 16);
        scrollArea()->setRulers(new HorizontalRulerBar, new VerticalRulerBar, handle);
        scrollArea()->setCanvasSize(document);
        canvas()->setMouseEventListener(&recorder);
        findChild<QTabBar*>()->hide();
        setFixedSize(416, 316);
        show();
    }
    ~Window() override { canvas()->setMouseEventListener(nullptr); }
    QWindow* window() { return windowHandle(); }

    Recorder recorder;
};

} // namespace

class ScrollCanvasTest : public QObject
{
    Q_OBJECT

private slots:
    /// Real events of the window: each reaches the tool once, wherever it happens. Qt puts a move
    /// before a press or release at a new place.
    void eachEventReachesTheToolOnce()
    {
        Window window({200, 100});
        const QPoint corner = window.canvas()->mapTo(&window, QPoint(0, 0));
        QCOMPARE(corner, QPoint(16 + 100, 16 + 100));
        auto& events = window.recorder.events;

        QTest::mousePress(window.window(), Qt::LeftButton, {}, corner + QPoint(5, 6));
        QTest::mouseMove(window.window(), corner + QPoint(-30, 6));
        QTest::mouseRelease(window.window(), Qt::LeftButton, {}, corner + QPoint(7, 6));
        const QList<QPair<QString, QPoint>> inside = {{"move", {5, 6}},
                                                      {"press", {5, 6}},
                                                      {"move", {-30, 6}},
                                                      {"move", {7, 6}},
                                                      {"release", {7, 6}}};
        QCOMPARE(events, inside);

        events.clear();
        QTest::mousePress(window.window(), Qt::LeftButton, {}, corner + QPoint(-20, 6));
        QTest::mouseMove(window.window(), corner + QPoint(10, 6));
        QTest::mouseRelease(window.window(), Qt::LeftButton, {}, corner + QPoint(12, 6));
        QTest::mouseMove(window.window(), corner + QPoint(-9, 6));
        const QList<QPair<QString, QPoint>> outside = {{"move", {-20, 6}},   {"press", {-20, 6}},
                                                       {"move", {10, 6}},    {"move", {12, 6}},
                                                       {"release", {12, 6}}, {"move", {-9, 6}}};
        QCOMPARE(events, outside);

        events.clear();
        window.canvas()->setFocus();
        QTest::keyClick(window.window(), Qt::Key_B);
        QCOMPARE(events.size(), 1);
    }

    void announcesTheViewOnce()
    {
        Window window({1000, 800});
        ScrollCanvas* scroll = window.scrollArea();
        const QSize visible = scroll->visibleViewportArea().size();
        QSignalSpy changed(scroll, &ScrollCanvas::visibleRectChanged);
        scroll->moveVisibleArea({50, 30});
        QCOMPARE(changed.size(), 1);
        QCOMPARE(changed[0].value(0).toRect(), QRect(0, 0, 1000, 800));
        QCOMPARE(changed[0].value(1).toRect(), QRect({50, 30}, visible));
        scroll->setVisibleRect({50, 30, 1, 1});
        QCOMPARE(changed.size(), 1);
        scroll->setVisibleRect({0, 10, 1, 1});
        QCOMPARE(changed.size(), 2);
        scroll->setScale(100);
        QCOMPARE(changed.size(), 2);
        for (const int scale : {14, 28, 29, 55, 57, 58, 200}) {
            scroll->setScale(scale);
            scroll->setScale(scale);
        }
        QCOMPARE(changed.size(), 9);
        QCOMPARE(changed.last().value(0).toRect(), QRect(0, 0, 2000, 1600));
    }

    void guidesComeOutOfTheRulers()
    {
        Window window({300, 200});
        ScrollCanvas* scroll = window.scrollArea();
        scroll->setScale(200);
        QSignalSpy adding(scroll, &ScrollCanvas::addingGuide);
        QSignalSpy added(scroll, &ScrollCanvas::endAddingGuide);
        const QPoint over = window.canvas()->mapTo(scroll, QPoint(101, 40));
        QTest::mousePress(scroll, Qt::LeftButton, {}, {200, 8});
        QTest::mouseMove(scroll, over);
        QTest::mouseRelease(scroll, Qt::LeftButton, {}, over);
        QCOMPARE(adding.last().value(0).toPoint(), QPoint(51, 20));
        QCOMPARE(adding.last().value(1).value<Qt::Orientation>(), Qt::Horizontal);
        QCOMPARE(added.size(), 1);
        QTest::mouseMove(scroll, over + QPoint(9, 9));
        QCOMPARE(added.size(), 1);

        QSignalSpy menu(scroll, &ScrollCanvas::showRulersMenu);
        QTest::mousePress(scroll, Qt::RightButton, {}, {8, 8});
        QCOMPARE(menu.size(), 0);
        QTest::mousePress(scroll, Qt::RightButton, {}, {8, 100});
        QCOMPARE(menu.size(), 1);
        scroll->findChild<VerticalRulerBar*>()->hide();
        QTest::mousePress(scroll, Qt::RightButton, {}, {8, 100});
        QCOMPARE(menu.size(), 1);
    }

    void originIsKeptInDocumentPixels()
    {
        Window window({300, 200});
        ScrollCanvas* scroll = window.scrollArea();
        scroll->setScale(200);
        const QPoint over = window.canvas()->mapTo(scroll, QPoint(100, 60));
        QTest::mousePress(scroll, Qt::LeftButton, {}, {5, 5});
        QTest::mouseMove(scroll, over);
        QTest::mouseRelease(scroll, Qt::LeftButton, {}, over);
        QCOMPARE(window.canvas()->origin(), QPoint(50, 30));
        QCOMPARE(scroll->findChild<HorizontalRulerBar*>()->transformValue(0), over.x() - 16);
        QTest::mouseDClick(scroll, Qt::LeftButton, {}, {5, 5});
        QCOMPARE(window.canvas()->origin(), QPoint());
        QCOMPARE(scroll->findChild<HorizontalRulerBar*>()->transformValue(0), window.canvas()->x());
    }

    void tabs()
    {
        PaintCanvas canvas;
        auto bar = canvas.findChild<QTabBar*>();
        QSignalSpy chosen(&canvas, &PaintCanvas::chooseDocument);
        QSignalSpy changed(&canvas, &PaintCanvas::documentChanged);
        canvas.addDocument(4, "A");
        canvas.addDocument(7, "B");
        canvas.addDocument(9, "C");
        QCOMPARE(chosen.size(), 0);
        QCOMPARE(bar->currentIndex(), 2);
        QVERIFY(bar->tabsClosable());
        changed.clear();
        bar->setCurrentIndex(0);
        QCOMPARE(chosen.takeFirst().value(0).toInt(), 4);
        QCOMPARE(changed.size(), 1);
        canvas.selectDocument(7);
        QCOMPARE(bar->currentIndex(), 1);
        QCOMPARE(chosen.size(), 0);
        canvas.updateDocumectName(7, "B*");
        QCOMPARE(bar->tabText(1), "B*");
        canvas.removeDocument(4);
        canvas.removeDocument(9);
        QCOMPARE(chosen.size(), 0);
        canvas.removeDocument(7);
        QCOMPARE(chosen.takeFirst().value(0).toInt(), -1);
    }

    void longNamesLeaveRoomForOtherTabs()
    {
        PaintCanvas canvas;
        canvas.resize(900, 300);
        const QString name = "A long & winding name " + QString(100, 'x') + " of a photo.jpg";
        for (int id = 1; id <= 5; ++id) canvas.addDocument(id, id < 5 ? name : "short.png");
        canvas.show();
        auto bar = canvas.findChild<QTabBar*>();
        const QRect last = bar->tabRect(4);
        QVERIFY(bar->rect().contains(last) && bar->rect().contains(bar->tabRect(0)));
        QVERIFY(last.width() > bar->fontMetrics().horizontalAdvance("short.png"));
        QCOMPARE(bar->tabToolTip(0), name);
    }

    /// Whose pixels may be finer.
    void cursorsFollowTheWindowToAnotherScreen()
    {
        struct Cursor : CursorBuilder
        {
            QCursor makeCursor(double) override { return ++made, Qt::CrossCursor; }
            int made = 0;
        } cursor;
        QScreen* another = QGuiApplication::screens().first();
        QWidget elsewhere;
        elsewhere.setScreen(another);
        elsewhere.move(another->geometry().topLeft());
        Window window({200, 100});
        window.canvas()->setCursorBuilder(&cursor);
        window.scrollArea()->setCursorBuilder(&cursor);
        const auto madeBesideThePicture = [&](const QPoint& pos) {
            cursor.made = 0;
            QTest::mouseMove(window.scrollArea()->window()->windowHandle(), pos);
            return cursor.made;
        };
        madeBesideThePicture({30, 60});
        QCOMPARE(madeBesideThePicture({31, 60}), 0);
        // A new window: newer Qt tells none on offscreen screens that it has come to a finer one.
        window.setParent(&elsewhere);
        window.show();
        elsewhere.show();
        QCOMPARE(madeBesideThePicture({30, 60}), elsewhere.devicePixelRatioF() > 1 ? 2 : 0);
        QCOMPARE(madeBesideThePicture({31, 60}), 0);
    }

    void drops()
    {
        Window window({100, 100});
        window.canvas()->setSupportSufixes({"vrk", "png"});
        QTemporaryDir folder;
        const auto makeFile = [&](const QString& name) {
            QFile file(folder.filePath(name));
            return file.open(QIODevice::WriteOnly) ? QUrl::fromLocalFile(file.fileName()) : QUrl();
        };
        QSignalSpy dropped(window.canvas(), &InnerPaintCanvas::dropFiles);
        auto area = window.findChild<PaintableScrollArea*>();
        const auto drop = [&](const QList<QUrl>& urls) {
            QMimeData data;
            data.setUrls(urls);
            QDragEnterEvent enter({5, 5}, Qt::CopyAction | Qt::MoveAction, &data, Qt::LeftButton,
                                  Qt::ShiftModifier);
            QCOMPARE(enter.proposedAction(), Qt::MoveAction);
            enter.ignore();
            QApplication::sendEvent(area->viewport(), &enter);
            if (!enter.isAccepted()) return;
            QCOMPARE(enter.dropAction(), Qt::CopyAction);
            QDropEvent event({5, 5}, Qt::CopyAction, &data, Qt::LeftButton, Qt::NoModifier);
            QApplication::sendEvent(area->viewport(), &event);
        };
        const QUrl picture = makeFile("a.PNG");
        drop({makeFile("a.txt")});
        drop({QUrl::fromLocalFile(folder.filePath("missing.png"))});
        drop({QUrl("https://example.org/a.png")});
        drop({});
        QCOMPARE(dropped.size(), 0);
        drop({picture, makeFile("b.png")});
        QCOMPARE(dropped.size(), 1);
        QCOMPARE(dropped[0].value(0).toStringList().size(), 2);
        QCOMPARE(dropped[0].value(0).toStringList().first(), picture.toLocalFile());
    }
};

static const TestCase<ScrollCanvasTest> scrollCanvasTest("ScrollCanvasTest");
#include "ScrollCanvasTest.moc"

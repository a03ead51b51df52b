#include "TestCase.h"

#include "OnScreen.h"
#include "UserInput.h"
#include "canvas/CanvasVisualisationLayer.h"
#include "canvas/InnerPaintCanvas.h"
#include "canvas/VisibleSizeLayer.h"
#include "canvas/ZoomedPicture.h"
#include "hv_utils/hvu_rounding.h"
#include "tools/AbstractEventListener.h"
#include "tools/PaintMouseEvent.h"
#include "vector/GenericRectItem.h"

#include <QMenu>
#include <QPainter>
#include <QScrollArea>
#include <QScrollBar>

namespace {

/// Remembers what the canvas sends.
struct Recorder : AbstractEventListener
{
    struct Event
    {
        QString name;
        QPoint pos;
        double pressure;
        Qt::MouseButtons buttons;
        Qt::KeyboardModifiers keys;
    };

    void record(const QString& name, PaintMouseEvent& event)
    {
        events.append({name, event.pos(), event.pressure(), event.buttons(), event.modifiers()});
        event.setAccepted(accepts);
    }
    void mousePressEvent(PaintMouseEvent& event) override { record("press", event); }
    void mouseMoveEvent(PaintMouseEvent& event) override { record("move", event); }
    void mousePassedEvent(PaintMouseEvent& event) override { record("passed", event); }
    void mouseReleaseEvent(PaintMouseEvent& event) override { record("release", event); }
    void mouseDoubleClickEvent(PaintMouseEvent& event) override { record("double", event); }
    void wheelEvent(QWheelEvent& event) override { event.setAccepted(accepts); }
    void keyReleaseEvent(QKeyEvent& event) override { repeats.append(event.isAutoRepeat()); }

    QStringList names() const
    {
        QStringList result;
        for (const Event& event : events) result.append(event.name);
        return result;
    }

    QList<Event> events;
    /// For each key that went up, whether it is still held.
    QList<bool> repeats;
    bool accepts = false;
};

/// Every pixel tells its place, so that a shifted or smeared one shows.
QImage pattern(const QSize& size)
{
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < size.height(); ++y)
        for (int x = 0; x < size.width(); ++x)
            image.setPixel(x, y, qRgb(x * 37 % 256, y * 59 % 256, (x + y) * 17 % 256));
    return image;
}

QImage shown(QWidget* widget, const QRegion& region)
{
    QImage image(widget->size() * widget->devicePixelRatioF(), QImage::Format_RGB32);
    image.setDevicePixelRatio(widget->devicePixelRatioF());
    image.fill(Qt::magenta);
    widget->render(&image, region.boundingRect().topLeft(), region);
    return image;
}

/// At a place given in the widget's units.
QColor colorAt(const QImage& image, const QPoint& pos)
{
    return image.pixelColor((QPointF(pos) * image.devicePixelRatio()).toPoint());
}

} // namespace

class InnerPaintCanvasTest : public QObject
{
    Q_OBJECT

private slots:
    void findsTheDocumentPosition_data()
    {
        QTest::addColumn<int>("scale");
        QTest::addColumn<QPoint>("pos");
        QTest::addColumn<QPoint>("documentPos");
        QTest::newRow("100 %") << 100 << QPoint(0, 7) << QPoint(0, 7);
        QTest::newRow("200 %") << 200 << QPoint(3, 5) << QPoint(1, 2);
        QTest::newRow("200 %, a half rounds up") << 200 << QPoint(2, 2) << QPoint(1, 1);
        QTest::newRow("25 %") << 25 << QPoint(2, 0) << QPoint(8, 0);
    }

    void findsTheDocumentPosition()
    {
        QFETCH(int, scale);
        QFETCH(QPoint, pos);
        QFETCH(QPoint, documentPos);
        InnerPaintCanvas canvas;
        Recorder recorder;
        canvas.setMouseEventListener(&recorder);
        QTest::mousePress(&canvas, Qt::LeftButton, {}, pos);
        QVERIFY(recorder.events.isEmpty());
        canvas.resize(QSize(50, 40));
        canvas.setScale(scale);
        QTest::mousePress(&canvas, Qt::LeftButton, {}, pos);
        // Other tests ask which buttons are down.
        QTest::mouseRelease(&canvas, Qt::LeftButton, {}, pos);
        QCOMPARE(recorder.events.value(0).pos, documentPos);
    }

    void thePixelThatIsShownIsHit_data()
    {
        QTest::addColumn<int>("zoom");
        for (int zoom : {110, 133, 200, 250, 437, 1337}) QTest::addRow("%d %%", zoom) << zoom;
    }
    /// Runs on finer screens, too: there the canvas may begin between two pixels.
    void thePixelThatIsShownIsHit()
    {
        QFETCH(int, zoom);
        QImage picture(100, 80, QImage::Format_RGB32);
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x) picture.setPixel(x, y, qRgb(x, y, 0));
        QWidget window;
        window.resize(97, 75);
        InnerPaintCanvas canvas(&window);
        canvas.move(-3, -5);
        canvas.resize(picture.size());
        canvas.setScale(zoom);
        canvas.chain(picture, picture.rect());
        const QImage seen = shown(&window, window.rect());
        for (int x = 0; x < seen.width(); ++x) {
            const int y = x % seen.height();
            // A pen tells parts of pixels, too.
            for (double part : {0.0, 0.3, 0.9}) {
                const QPointF place = QPointF(x + part, y + part) / seen.devicePixelRatio();
                // Qt 6.4 rounds the place on the widget.
                const QMouseEvent move(QEvent::MouseMove, canvas.mapFrom(&window, place).toPoint(),
                                       place, place, Qt::NoButton, Qt::NoButton, {});
                const QRgb pixel = seen.pixel(x, y);
                QCOMPARE(canvas.inDocument(move).pos(), QPoint(qRed(pixel), qGreen(pixel)));
            }
        }
    }

    void aSmallChangeIsPaintedWhole_data()
    {
        QTest::addColumn<int>("zoom");
        for (int zoom : {50, 100, 133, 200, 250}) QTest::addRow("%d %%", zoom) << zoom;
    }
    /// Runs on finer screens, too.
    void aSmallChangeIsPaintedWhole()
    {
        QFETCH(int, zoom);
        QWidget window;
        window.resize(300, 300);
        InnerPaintCanvas canvas(&window);
        canvas.move(3, 3);
        canvas.resize(QSize(50, 40));
        canvas.setScale(zoom);
        window.show();
        QVERIFY(QTest::qWaitForWindowExposed(&window));
        onScreen(&window);
        QImage dot(1, 1, QImage::Format_ARGB32_Premultiplied);
        dot.fill(Qt::red);
        for (int place = 0; place < 40; ++place) {
            canvas.chain(dot, {place, place, 1, 1});
            QVERIFY(isPaintedWhole(&canvas));
        }
    }

    /// Also where the screen enlarges by a part, and the last pixel is only begun.
    void reducedPicturesAreWhole()
    {
        for (const auto& [side, zoom, ratio] : {std::tuple(1000, 5, 1.1), {302, 15, 1.25}}) {
            QImage document(side, side, QImage::Format_ARGB32_Premultiplied);
            document.fill(Qt::red);
            ZoomedPicture picture(&document);
            const int width = HVUtils::roundHalfUp(side * zoom / 100.0);
            picture.setZoom(zoom, {width, width});
            QImage screen(document.size(), QImage::Format_RGB32);
            QPainter painter(&screen);
            picture.draw(&painter, screen.rect(), ratio);
            const int last = int(std::ceil(width * ratio)) - 1;
            QCOMPARE(screen.pixelColor(last, last), QColor(Qt::red));
        }
    }

    /// It does what a mouse does, but tells more.
    void penStroke()
    {
        InnerPaintCanvas canvas;
        Recorder recorder;
        canvas.setMouseEventListener(&recorder);
        canvas.resize(QSize(500, 400));
        canvas.setScale(25);
        sendPen(QEvent::TabletPress, &canvas, {10, 10}, 0.1, Qt::ShiftModifier);
        // On X11 the pen's button counts as the mouse's, too.
        for (const auto button : {Qt::NoButton, Qt::LeftButton}) {
            QMouseEvent touched(QEvent::MouseMove, {20, 20}, {20, 20}, Qt::NoButton, button, {});
            QApplication::sendEvent(&canvas, &touched);
        }
        sendPen(QEvent::TabletMove, &canvas, {10, 10}, 0.2);
        sendPen(QEvent::TabletMove, &canvas, {12.5, 10}, 0.3);
        sendPen(QEvent::TabletRelease, &canvas, {12.5, 10}, 0);
        sendPen(QEvent::TabletPress, &canvas, {10, 10}, 0, {}, Qt::RightButton);
        sendPen(QEvent::TabletRelease, &canvas, {10, 10}, 0, {}, Qt::RightButton);
        // The moves have waited for one another.
        QCOMPARE(recorder.names(),
                 QStringList({"press", "passed", "move", "release", "press", "release"}));
        QCOMPARE(recorder.events[0].keys, Qt::ShiftModifier);
        QCOMPARE(recorder.events[1].pressure, 0.2);
        QCOMPARE(recorder.events[2].buttons, Qt::LeftButton);
        QCOMPARE(recorder.events[2].pressure, 0.3);
        QCOMPARE(recorder.events[2].pos, QPoint(50, 40));
        QCOMPARE(recorder.events[4].buttons, Qt::RightButton);
    }

    /// The hand moves the picture along with it, and not on while it rests.
    void aPenThatRestsKeepsItsPlaceOnTheScreen()
    {
        QWidget window;
        InnerPaintCanvas canvas(&window);
        Recorder recorder;
        canvas.setMouseEventListener(&recorder);
        canvas.resize(QSize(50, 40));
        window.show();
        sendPen(QEvent::TabletPress, &canvas, {10, 10}, 0.1);
        canvas.move(4, 0);
        sendPen(QEvent::TabletMove, &canvas, {6, 10}, 0.2);
        canvas.deliverMoves();
        QCOMPARE(recorder.events.last().pos, QPoint(6, 10));
    }

    /// Below a dialog Qt makes no mouse's events of a pen's.
    void aPenWithoutAMousesEventsDoesNothing()
    {
        InnerPaintCanvas canvas;
        Recorder recorder;
        canvas.setMouseEventListener(&recorder);
        canvas.resize(QSize(50, 40));
        for (auto type : {QEvent::TabletPress, QEvent::TabletMove, QEvent::TabletRelease}) {
            QTabletEvent event(type, tabletPen(), {9, 9}, {9, 9}, type == QEvent::TabletMove, 0, 0,
                               0, 0, 0, {}, Qt::LeftButton, Qt::LeftButton);
            QApplication::sendEvent(&canvas, &event);
            QVERIFY(!event.isAccepted());
        }
        canvas.deliverMoves();
        QCOMPARE(recorder.names(), QStringList());
    }

    /// The press then comes to the picture as a mouse's, and the panel still gets the pen's events.
    void aPenStrokeThatClosesAPanelIsWhole()
    {
        InnerPaintCanvas canvas;
        QWidget panel;
        Recorder recorder;
        canvas.setMouseEventListener(&recorder);
        canvas.resize(QSize(50, 40));
        sendPen(QEvent::TabletMove, &canvas, {40, 5}, 0);
        const auto onPanel = [&](const QPointF& pos) {
            return panel.mapFromGlobal(canvas.mapToGlobal(pos));
        };
        sendPen(QEvent::TabletPress, &panel, onPanel({10, 10}), 0.1);
        Mouse().press(&canvas, {10, 10});
        sendPen(QEvent::TabletMove, &panel, onPanel({20, 10}), 0.5);
        QMouseEvent move(QEvent::MouseMove, {20, 10}, canvas.mapToGlobal(QPointF(20, 10)),
                         Qt::NoButton, Qt::LeftButton, {}, tabletPen());
        QApplication::sendEvent(&canvas, &move);
        canvas.deliverMoves();
        QCOMPARE(recorder.names(), QStringList({"move", "press", "move"}));
        QCOMPARE(recorder.events[1].pressure, 0.1);
        QCOMPARE(recorder.events[2].pressure, 0.5);
        QCOMPARE(recorder.events[2].pos, QPoint(20, 10));
        // Another window may have taken the pen's release.
        Mouse().press(&canvas, {40, 30});
        QCOMPARE(recorder.events.last().pos, QPoint(40, 30));
    }

    /// Qt 6.4 calls every second tap of a pen at a place a double one.
    void lateTapsAreSingle()
    {
        InnerPaintCanvas canvas;
        Recorder recorder;
        canvas.setMouseEventListener(&recorder);
        canvas.resize(QSize(50, 40));
        sendPen(QEvent::TabletPress, &canvas, {10, 10}, 1);
        for (int time : {100, 3000}) {
            QMouseEvent second(QEvent::MouseButtonDblClick, {10, 10}, {10, 10}, Qt::LeftButton,
                               Qt::LeftButton, {}, tabletPen());
            second.setTimestamp(time);
            QApplication::sendEvent(&canvas, &second);
        }
        QCOMPARE(recorder.names(), QStringList({"press", "double", "press"}));
    }

    /// As when the window that had the pointer closes at the press.
    void aDragWhoseReleaseIsLostEndsWhereItWas()
    {
        InnerPaintCanvas canvas;
        Recorder recorder;
        canvas.setMouseEventListener(&recorder);
        canvas.resize(QSize(50, 40));
        Mouse().press(&canvas, {5, 5});
        Mouse().move(&canvas, {30, 30});
        canvas.deliverMoves();
        QCOMPARE(recorder.names(), QStringList({"press", "release", "move"}));
        QCOMPARE(recorder.events[1].pos, recorder.events[0].pos);
        QVERIFY(!canvas.isPressed());
    }

    void aDragWhoseReleaseWentToAMenuEndsWithIt()
    {
        InnerPaintCanvas canvas;
        Recorder recorder;
        canvas.setMouseEventListener(&recorder);
        canvas.resize(QSize(50, 40));
        Mouse().press(&canvas, {5, 5});
        QFocusEvent menuIsClosed(QEvent::FocusIn, Qt::PopupFocusReason);
        QApplication::sendEvent(&canvas, &menuIsClosed);
        QCOMPARE(recorder.names(), QStringList({"press", "release"}));
        QVERIFY(!canvas.isPressed());
    }

    void rightClickOpensTheMenuUnlessAToolTakesIt()
    {
        InnerPaintCanvas canvas;
        Recorder recorder;
        canvas.setMouseEventListener(&recorder);
        canvas.resize(QSize(50, 40));
        auto menu = new QMenu;
        QAction action("Mine");
        menu->addAction(&action);
        canvas.setContextMenu(menu);
        int opened = 0;
        connect(menu, &QMenu::aboutToShow, this, [&] {
            ++opened;
            // What happens when an action of the open menu activates a tool.
            QTimer::singleShot(0, menu, [&] { canvas.setContextMenu(new QMenu); });
        });
        recorder.accepts = true;
        QTest::mouseRelease(&canvas, Qt::RightButton);
        QCOMPARE(opened, 0);
        recorder.accepts = false;
        QTest::mouseRelease(&canvas, Qt::RightButton);
        QCOMPARE(opened, 1);
    }

    /// With the empty events too that begin and end a touchpad's gesture: who takes the first gets
    /// the rest.
    void wheelScrollsWhenNoToolTakesIt()
    {
        InnerPaintCanvas canvas;
        Recorder recorder;
        canvas.setMouseEventListener(&recorder);
        canvas.resize(QSize(50, 40));
        for (const bool accepts : {true, false}) {
            recorder.accepts = accepts;
            for (const int delta : {0, 120})
                QCOMPARE(Mouse().turn(&canvas, {5, 5}, {0, delta}), accepts);
        }
    }

    /// X11 tells of a held key by releases and presses, each pair in one moment.
    void heldKeysRepeat()
    {
        InnerPaintCanvas canvas;
        Recorder recorder;
        canvas.setMouseEventListener(&recorder);
        canvas.resize(QSize(50, 40));
        const auto send = [&](QEvent::Type type, quint64 time) {
            QKeyEvent event(type, Qt::Key_Space, Qt::NoModifier);
            event.setTimestamp(time);
            QApplication::sendEvent(&canvas, &event);
        };
        const auto press = [&](quint64 time) {
            send(QEvent::ShortcutOverride, time);
            send(QEvent::KeyPress, time);
        };
        press(1000);
        send(QEvent::KeyRelease, 1600);
        press(1600);
        send(QEvent::KeyRelease, 1640);
        press(1640);
        QCOMPARE(recorder.repeats, QList<bool>({true, true}));
        send(QEvent::KeyRelease, 1700);
        press(1750);
        QCOMPARE(recorder.repeats, QList<bool>({true, true, false}));
        send(QEvent::KeyRelease, 1800);
        QTRY_COMPARE(recorder.repeats, QList<bool>({true, true, false, false}));
    }

    void inputMethodsLearnWhereTheCaretIsSeen()
    {
        QScrollArea view;
        auto* canvas = new InnerPaintCanvas;
        view.setWidget(canvas);
        view.resize(200, 200);
        view.show();
        canvas->resize(QSize(500, 500));
        canvas->setScale(200);
        const auto caret = [&] { return canvas->inputMethodQuery(Qt::ImCursorRectangle).toRect(); };
        canvas->setCaret({10, 20, 1, 15});
        QCOMPARE(caret(), QRect(20, 40, 2, 30));
        // Scrolled away, it counts as standing at the edge.
        view.horizontalScrollBar()->setValue(300);
        QCOMPARE(caret(), QRect(300, 40, 1, 30));
    }

    void partialRepaintsMatchTheWhole_data()
    {
        QTest::addColumn<int>("scale");
        for (const int scale : {12, 25, 33, 66, 99, 100, 150, 200, 1300, 1600})
            QTest::addRow("%d %%", scale) << scale;
    }

    /// Painted in pieces, after changes in pieces, the canvas looks as if painted at once; at full
    /// size and above every document pixel is a crisp square.
    void partialRepaintsMatchTheWhole()
    {
        QFETCH(int, scale);
        const QImage picture = pattern(scale > 1000 ? QSize(130, 110) : QSize(437, 333));
        InnerPaintCanvas whole;
        whole.resize(picture.size());
        whole.setScale(scale);
        whole.chain(picture, picture.rect());
        const QImage expected = shown(&whole, whole.rect());
        const double zoom = scale / 100.0 * whole.devicePixelRatioF();
        const int margin = int(zoom / 10);
        for (const QPoint pos : {QPoint(0, 0), QPoint(101, 99), QPoint(129, 109)}) {
            if (scale < 100) break;
            const QPoint first(int(std::ceil(pos.x() * zoom)) + margin,
                               int(std::ceil(pos.y() * zoom)) + margin);
            const QPoint last(int(std::ceil((pos.x() + 1) * zoom - 0.6)) - 1 - margin,
                              int(std::ceil((pos.y() + 1) * zoom - 0.6)) - 1 - margin);
            QCOMPARE(QColor(expected.pixel(first)), QColor(picture.pixel(pos)));
            QCOMPARE(QColor(expected.pixel(last)), QColor(picture.pixel(pos)));
        }

        InnerPaintCanvas pieces;
        pieces.resize(picture.size());
        pieces.setScale(scale);
        shown(&pieces, pieces.rect());
        for (int y = 0; y < picture.height(); y += 70) {
            for (int x = 0; x < picture.width(); x += 90) {
                const QRect part = QRect(x, y, 90, 70) & picture.rect();
                pieces.chain(picture.copy(part), part);
                shown(&pieces, QRect(x, y, 5, 5) & pieces.rect());
            }
        }
        QImage joined(expected.size(), QImage::Format_RGB32);
        joined.setDevicePixelRatio(expected.devicePixelRatio());
        QPainter painter(&joined);
        for (int y = 0; y < pieces.height(); y += 61) {
            for (int x = 0; x < pieces.width(); x += 53) {
                const QRect part = QRect(x, y, 53, 61) & pieces.rect();
                pieces.render(&painter, part.topLeft(), part, QWidget::RenderFlags());
            }
        }
        painter.end();
        QCOMPARE(joined, expected);
    }

    void previewLeavesTheRestAsItWas()
    {
        InnerPaintCanvas canvas;
        const QImage picture = pattern({400, 300});
        canvas.resize(picture.size());
        canvas.setScale(25);
        canvas.chain(picture, picture.rect());
        QImage expected = shown(&canvas, canvas.rect());
        const QRect part(20, 20, 10, 10);
        QPainter(&expected).fillRect(part, Qt::red);
        QImage red(part.size(), QImage::Format_ARGB32_Premultiplied);
        red.fill(Qt::red);
        canvas.visibleSizeLayer()->chain(red, part);
        QCOMPARE(shown(&canvas, canvas.rect()), expected);
    }

    void previewAtVisibleSizeEndsWithTheNextChange()
    {
        InnerPaintCanvas canvas;
        canvas.resize(QSize(200, 200));
        canvas.setScale(50);
        QImage red(10, 10, QImage::Format_ARGB32_Premultiplied);
        red.fill(Qt::red);
        canvas.visibleSizeLayer()->chain(red, {20, 20, 10, 10});
        QCOMPARE(colorAt(shown(&canvas, canvas.rect()), {25, 25}), QColor(Qt::red));
        QImage blue = red;
        blue.fill(Qt::blue);
        canvas.chain(blue, {0, 0, 10, 10});
        const QImage after = shown(&canvas, canvas.rect());
        QVERIFY(colorAt(after, {25, 25}) != QColor(Qt::red));
        QCOMPARE(colorAt(after, {2, 2}), QColor(Qt::blue));
    }

    void layersAboveTheDocument()
    {
        InnerPaintCanvas canvas;
        canvas.resize(QSize(100, 100));
        auto above = static_cast<CanvasVisualisationLayer*>(canvas.visualisation());
        QSignalSpy updated(above, &CanvasVisualisationLayer::updated);
        QImage green(4, 4, QImage::Format_ARGB32_Premultiplied);
        green.fill(Qt::green);
        above->chain(green, {10, 10, 4, 4});
        QCOMPARE(updated.takeFirst().value(0).toRect(), QRect(10, 10, 4, 4));
        VectorLayer frame;
        frame.addGenericItem(new GenericRectItem(QRectF(50, 50, 20, 20)));
        above->vectorChain(frame.serealize(), {40, 40, 40, 40});
        const QImage before = shown(&canvas, canvas.rect());
        QCOMPARE(colorAt(before, {12, 12}), QColor(Qt::green));
        QCOMPARE(colorAt(before, {60, 50}), QColor(Qt::black));
        QVERIFY(colorAt(before, {60, 51}) != QColor(Qt::black));
        canvas.clearVisualisation();
        const QImage after = shown(&canvas, canvas.rect());
        QVERIFY(colorAt(after, {12, 12}) != QColor(Qt::green));
        QCOMPARE(colorAt(after, {60, 50}), QColor(Qt::black));
    }

    void noDocument()
    {
        InnerPaintCanvas canvas;
        canvas.resize(QSize(10, 10));
        canvas.resize(QSize(-1, -1));
        QCOMPARE(canvas.size(), QSize(0, 0));
        QVERIFY(canvas.input().isNull());
        canvas.chain(QImage(), {0, 0, 5, 5});
        // Nothing would tell that it ends.
        Mouse().drag(&canvas, {{1, 1}, {5, 5}});
        QVERIFY(!canvas.isPressed());
    }
};

static const TestCase<InnerPaintCanvasTest> innerPaintCanvasTest("InnerPaintCanvasTest");
#include "InnerPaintCanvasTest.moc"

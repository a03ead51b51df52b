#include "TestCase.h"

#include "subsystems/CoreMouseEventFilter.h"
#include "subsystems/EventSubsystem.h"
#include "tools/AbstractMouseEventFilter.h"

namespace {

/// Writes down what it gets: "press 1,2".
struct Recorder : AbstractEventListener
{
    void mouseMoveEvent(PaintMouseEvent& event) override { record("move", event); }
    void mouseMovedEvent(PaintMouseEvent& event) override { record("drag", event); }
    void mousePressEvent(PaintMouseEvent& event) override { record("press", event); }
    void mouseReleaseEvent(PaintMouseEvent& event) override { record("release", event); }
    void markPointEvent(PaintMouseEvent& event) override { record("mark", event); }

    void record(const char* name, PaintMouseEvent& event)
    {
        received << QString("%1 %2,%3").arg(name).arg(event.pos().x()).arg(event.pos().y());
        event.setAccepted(accepting);
    }

    QStringList takeReceived() { return std::exchange(received, {}); }

    bool accepting = true;
    QStringList received;
};

struct Source : AbstractEventSource
{
    void setMouseEventListener(AbstractEventListener* next) override { listener = next; }
    AbstractEventListener* listener = nullptr;
};

struct TenToTheRight : AbstractMouseEventFilter
{
    PaintMouseEvent filteredEvent(const PaintMouseEvent& event) override
    {
        PaintMouseEvent result = event;
        result.setPos(event.pos() + QPoint(10, 0));
        return result;
    }
};

PaintMouseEvent mouse(QEvent::Type type, const QPoint& pos)
{
    const Qt::MouseButton held = type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton;
    return PaintMouseEvent(QMouseEvent(type, pos, pos, Qt::LeftButton, held, Qt::NoModifier));
}

} // namespace

class EventChainTest : public QObject
{
    Q_OBJECT

private:
    /// Steps like "shift+", "press 1,2", "move 3,4", "release 3,4", "shift-", "focus out".
    static QStringList play(const QStringList& steps, bool shiftMode)
    {
        CoreMouseEventFilter filter(nullptr);
        Recorder tool;
        filter.setMouseEventListener(&tool);
        filter.setShiftModeEnabled(shiftMode);
        for (const QString& step : steps) {
            if (step == "focus out") {
                QFocusEvent event(QEvent::FocusOut);
                filter.focusOutEvent(event);
                continue;
            }
            if (step.startsWith("shift")) {
                const bool down = step.endsWith('+');
                QKeyEvent event(down ? QEvent::KeyPress : QEvent::KeyRelease, Qt::Key_Shift,
                                Qt::ShiftModifier);
                down ? filter.keyPressEvent(event) : filter.keyReleaseEvent(event);
                continue;
            }
            const QStringList place = step.section(' ', 1).split(',');
            const QPoint pos(place[0].toInt(), place[1].toInt());
            if (step.startsWith("press")) {
                PaintMouseEvent event = mouse(QEvent::MouseButtonPress, pos);
                filter.mousePressEvent(event);
            } else if (step.startsWith("move")) {
                PaintMouseEvent event = mouse(QEvent::MouseMove, pos);
                filter.mouseMoveEvent(event);
            } else {
                PaintMouseEvent event = mouse(QEvent::MouseButtonRelease, pos);
                filter.mouseReleaseEvent(event);
            }
        }
        return tool.received;
    }

private slots:
    void coreFilterMakesDragsAndSegments_data()
    {
        QTest::addColumn<bool>("shiftMode");
        QTest::addColumn<QStringList>("steps");
        QTest::addColumn<QStringList>("received");
        using List = QStringList;

        QTest::newRow("a plain stroke")
            << true << List{"move 1,1", "press 1,1", "move 2,2", "release 2,2", "move 3,3"}
            << List{"move 1,1", "press 1,1", "drag 2,2", "move 2,2", "release 2,2", "move 3,3"};
        QTest::newRow("Shift-clicks draw straight segments until Shift is up")
            << true << List{"shift+",        "press 10,10", "release 10,10", "press 60,40",
                            "release 60,40", "shift-",      "press 5,5",     "release 5,5"}
            << List{"mark 10,10",    "press 10,10", "drag 60,40",
                    "release 60,40", "press 5,5",   "release 5,5"};
        QTest::newRow("a Shift-drag stays in its row")
            << true << List{"shift+", "press 10,10", "move 30,14", "move 12,50", "release 12,50"}
            << List{"mark 10,10", "press 10,10", "drag 30,10",   "move 30,14",
                    "drag 12,10", "move 12,50",  "release 12,10"};
        QTest::newRow("a Shift-drag downwards stays in its column")
            << true << List{"shift+", "press 10,10", "move 14,30", "release 14,30"}
            << List{"mark 10,10", "press 10,10", "drag 10,30", "move 14,30", "release 10,30"};
        QTest::newRow("a hand that trembles has no direction yet")
            << true << List{"shift+", "press 10,10", "move 10,11", "move 30,14", "release 30,14"}
            << List{"mark 10,10", "move 10,11", "press 10,10",
                    "drag 30,10", "move 30,14", "release 30,10"};
        QTest::newRow("equal ways lock the column")
            << true << List{"shift+", "press 10,10", "move 20,20", "release 20,20"}
            << List{"mark 10,10", "press 10,10", "drag 10,20", "move 20,20", "release 10,20"};
        QTest::newRow("Shift goes up before the drag: it still has a press and a release")
            << true << List{"shift+", "press 10,10", "shift-", "move 14,30", "release 14,30"}
            << List{"mark 10,10", "press 10,10", "drag 14,30", "move 14,30", "release 14,30"};
        QTest::newRow("leaving the canvas forgets the point")
            << true << List{"shift+", "press 1,1", "release 1,1", "focus out", "press 9,9"}
            << List{"mark 1,1", "press 9,9"};
        QTest::newRow("a tool with a Shift of its own gets everything as it is")
            << false << List{"shift+", "press 10,10", "move 30,14", "release 30,14"}
            << List{"press 10,10", "drag 30,14", "move 30,14", "release 30,14"};
    }

    void coreFilterMakesDragsAndSegments()
    {
        QFETCH(bool, shiftMode);
        QFETCH(QStringList, steps);
        QFETCH(QStringList, received);
        QCOMPARE(play(steps, shiftMode), received);
    }

    void activeToolGetsTheEventsThroughAllLinks()
    {
        EventSubsystem events;
        Source canvas;
        Recorder brush;
        Recorder hand;
        TenToTheRight grid;
        TenToTheRight guides;
        events.setEventSource(&canvas);
        events.registerEventLink(&grid);
        events.registerEventListener("brush", &brush);
        events.registerEventListener("hand", &hand);
        events.registerEventLink(&guides);
        const auto press = [&] {
            PaintMouseEvent event = mouse(QEvent::MouseButtonPress, {1, 1});
            event.accept();
            canvas.listener->mousePressEvent(event);
            return event.isAccepted();
        };

        QVERIFY(!press());
        events.activateTool("brush");
        QVERIFY(press());
        grid.setState(true);
        guides.setState(true);
        brush.accepting = false;
        QVERIFY(!press());
        QCOMPARE(brush.takeReceived(), QStringList({"press 1,1", "press 21,1"}));

        events.activateTool("a panel without a listener");
        events.deactivateTool("hand");
        press();
        QCOMPARE(brush.takeReceived().size(), 1);
        events.deactivateTool("brush");
        QVERIFY(!press());
        events.activateTool("hand");
        press();
        QVERIFY(brush.received.isEmpty());
        QCOMPARE(hand.received.size(), 1);
    }

    void chainClosesTheGapOfARemovedLink()
    {
        EventChain chain;
        Source canvas;
        Recorder tool;
        TenToTheRight first;
        TenToTheRight second;
        first.setState(true);
        second.setState(true);
        chain.addEventLink(&first);
        chain.addEventLink(&second);
        chain.setEventEndPoint(&tool);
        chain.setEventSource(&canvas);
        chain.removeEventLink(&first);
        PaintMouseEvent event = mouse(QEvent::MouseMove, {0, 0});
        canvas.listener->mouseMoveEvent(event);
        QCOMPARE(tool.received, QStringList("move 10,0"));
        chain.removeEventLink(&second);
        QCOMPARE(canvas.listener, static_cast<AbstractEventListener*>(&tool));
    }
};

static const TestCase<EventChainTest> eventChainTest("EventChainTest");
#include "EventChainTest.moc"

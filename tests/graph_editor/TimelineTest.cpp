#include "TestCase.h"

#include "UserInput.h"
#include "graph_editor/HVTimeline.h"
#include "graph_editor/HVTimelineWidget.h"
#include "hv_utils/hvu_paramcontainer.h"

#include <QtWidgets>

using namespace HVUtils;

namespace {

/// A timeline over a container of 100 frames with one animated number.
struct Rig
{
    Rig()
    {
        ParameterList list{"basic", true, {}};
        list.parameters.append(new NumGroupParameter<float>("size", "Size:", &params, nullptr, 1, 0,
                                                            100, 5, false, ParamEnabled));
        params.paramLists().append(list);
        timeline.setMasterContainer(&params);
        timeline.resize(776, 59);
        timeline.show();
        ruler = timeline.findChild<HVTimelineWidget*>();
    }

    QSpinBox* field(const char* name) { return timeline.findChild<QSpinBox*>(name); }
    QToolButton* button(const char* name) { return timeline.findChild<QToolButton*>(name); }
    bool isPlaying() { return button("stopTB")->isEnabled(); }

    /// Presses at the first frame, moves over the others and releases.
    void drag(const QList<int>& frames)
    {
        QList<QPointF> way;
        for (const int frame : frames) way.append(QPointF(ruler->positionOf(frame) + 1, 10));
        Mouse().drag(ruler, way);
    }

    ParameterContainer params{"test", "Test"};
    HVTimeline timeline;
    HVTimelineWidget* ruler;
};

} // namespace

class TimelineTest : public QObject
{
    Q_OBJECT

private slots:
    void everythingIsGreyWithoutContainer();
    void buttonsFollowTheKeys();
    void playsFrames_data();
    void playsFrames();
    void stopsAtOnce();
    void closesWhilePlaying();
    void fewerFramesMoveTheCurrentOne();
    void valuesAtTheEndLeaveOtherKeysAlone();
    void keysStayWithinTheFrames();
    void keysPassOthersUnharmed();
    void currentFramePassesKeysUnharmed();
    void clicksHitTheFrameThatIsShown();
    void barMovesByItsMiddle();
    void narrowRulersAreDrawn();
};

void TimelineTest::everythingIsGreyWithoutContainer()
{
    Rig rig;
    rig.timeline.setMasterContainer(nullptr);
    for (const char* type : {"QSpinBox", "QToolButton"})
        for (auto* control : rig.timeline.findChildren<QWidget*>())
            if (control->inherits(type))
                QVERIFY2(!control->isEnabled(), qPrintable(control->objectName()));
    rig.drag({3, 7});
    rig.timeline.grab();
}

void TimelineTest::buttonsFollowTheKeys()
{
    Rig rig;
    const auto states = [&] {
        QString text;
        for (const char* name :
             {"addKeyframeTB", "removeKeyframeTB", "gotoPrevKeyframeTB", "gotoNextKeyframeTB"})
            text += rig.button(name)->isEnabled() ? '1' : '0';
        return text;
    };
    QCOMPARE(states(), "1000");
    rig.timeline.setCurrentFrame(10);
    rig.button("addKeyframeTB")->click();
    QCOMPARE(states(), "0100");
    rig.timeline.setCurrentFrame(40);
    rig.button("addKeyframeTB")->click();
    QCOMPARE(states(), "0110");
    rig.button("gotoPrevKeyframeTB")->click();
    QCOMPARE(rig.params.currentFrame(), 10);
    QCOMPARE(states(), "0101");
    rig.button("gotoNextKeyframeTB")->click();
    QCOMPARE(rig.params.currentFrame(), 40);
    rig.button("removeKeyframeTB")->click();
    QCOMPARE(rig.params.keyframes(), QList<int>{10});
}

void TimelineTest::playsFrames_data()
{
    QTest::addColumn<QString>("direction");
    QTest::addColumn<QString>("mode");
    QTest::addColumn<int>("length");
    QTest::addColumn<QList<int>>("frames");
    const QString forward = "playForwardTB";
    const QString backward = "playBackwardTB";
    QTest::newRow("once") << forward << "playOnceTB" << 1000 << QList{1, 2, 3, 4};
    QTest::newRow("once backward") << backward << "playOnceTB" << 1000 << QList{4, 3, 2, 1};
    QTest::newRow("loop") << forward << "playLoopTB" << 5 << QList{1, 2, 3, 4, 1, 2};
    QTest::newRow("to and fro") << forward << "playPingPongTB" << 8
                                << QList{1, 2, 3, 4, 4, 3, 2, 1, 1};
}

void TimelineTest::playsFrames()
{
    QFETCH(QString, direction);
    QFETCH(QString, mode);
    QFETCH(int, length);
    Rig rig;
    rig.field("firstFrameSB")->setValue(1);
    rig.field("endFrameSB")->setValue(4);
    rig.field("durationSB")->setValue(length);
    rig.button(qPrintable(mode))->click();
    QList<int> frames;
    connect(&rig.timeline, &HVTimeline::setCurrentFrameSignal, &rig.timeline,
            [&] { frames.append(rig.params.currentFrame()); });
    rig.button(qPrintable(direction))->click();
    QVERIFY(rig.isPlaying());
    QVERIFY(!rig.field("endFrameSB")->isEnabled());
    QTRY_VERIFY(!rig.isPlaying());
    QTEST(frames, "frames");
    QVERIFY(rig.field("endFrameSB")->isEnabled());
}

void TimelineTest::stopsAtOnce()
{
    Rig rig;
    for (int delay = 0; delay < 60; delay += 7) {
        rig.button("playForwardTB")->click();
        QTest::qWait(delay);
        rig.button("stopTB")->click();
        QTRY_VERIFY(!rig.isPlaying());
    }
}

void TimelineTest::closesWhilePlaying()
{
    auto rig = std::make_unique<Rig>();
    rig->button("playForwardTB")->click();
    QTest::qWait(30);
    rig.reset();
    QTest::qWait(30);
}

void TimelineTest::fewerFramesMoveTheCurrentOne()
{
    Rig rig;
    rig.timeline.setCurrentFrame(60);
    rig.field("endFrameSB")->setValue(20);
    QTest::keyClick(rig.field("endFrameSB"), Qt::Key_Return);
    QCOMPARE(rig.params.numFrames(), 20);
    QCOMPARE(rig.params.currentFrame(), 19);
}

void TimelineTest::valuesAtTheEndLeaveOtherKeysAlone()
{
    Rig rig;
    rig.timeline.setCurrentFrame(20);
    rig.button("addKeyframeTB")->click();
    rig.button("gotoEndFrameTB")->click();
    rig.params.setFloatParam("size", 70);
    rig.button("gotoPrevKeyframeTB")->click();
    QCOMPARE(rig.params.getFloatParam("size"), 5);
}

void TimelineTest::keysStayWithinTheFrames()
{
    Rig rig;
    rig.params.setKeyframeAt(20);
    rig.drag({20, 30, -5});
    QCOMPARE(rig.params.keyframes(), QList<int>{0});
    rig.ruler->setPercentVisible(100);
    rig.drag({0, 120});
    QCOMPARE(rig.params.keyframes(), QList<int>{99});
    rig.drag({99, 50});
    QCOMPARE(rig.params.keyframes(), QList<int>{50});
}

void TimelineTest::keysPassOthersUnharmed()
{
    Rig rig;
    rig.params.setKeyframeAt(10);
    rig.params.setKeyframeAt(20);
    rig.drag({10, 15, 20, 25});
    QCOMPARE(rig.params.keyframes(), (QList<int>{20, 25}));
}

void TimelineTest::currentFramePassesKeysUnharmed()
{
    Rig rig;
    rig.params.setKeyframeAt(20);
    rig.drag({5, 15, 20, 21, 30});
    QCOMPARE(rig.params.keyframes(), QList<int>{20});
    QCOMPARE(rig.params.currentFrame(), 30);
}

void TimelineTest::clicksHitTheFrameThatIsShown()
{
    Rig rig;
    for (const double percent : {20.0, 50.0, 100.0}) {
        rig.ruler->setPercentVisible(percent);
        for (int frame = 0; frame < 20; ++frame)
            QCOMPARE(rig.ruler->frameAt(rig.ruler->positionOf(frame)), frame);
    }
}

void TimelineTest::barMovesByItsMiddle()
{
    Rig rig;
    for (const double percent : {14.0, 50.0}) {
        rig.ruler->reset();
        rig.ruler->setPercentVisible(percent);
        const int width = rig.ruler->positionOf(1) - rig.ruler->positionOf(0);
        const QPointF place(rig.ruler->width() * percent / 100 * 0.7, rig.ruler->height() - 5);
        Mouse().drag(rig.ruler, {place, place + QPointF(100, 0)});
        QVERIFY(rig.ruler->positionOf(0) < 0);
        QVERIFY(std::abs(rig.ruler->positionOf(100) - rig.ruler->positionOf(99) - width) <= 1);
    }
}

void TimelineTest::narrowRulersAreDrawn()
{
    Rig rig;
    rig.params.setNumFrames(65565);
    rig.params.setKeyframeAt(3);
    HVTimelineWidget ruler;
    ruler.setTimeline(&rig.timeline);
    for (const int width : {1, 4, 5, 9, 10, 12, 30, 2000}) {
        ruler.resize(width, 44);
        ruler.grab();
    }
}

static const TestCase<TimelineTest> test("TimelineTest");

#include "TimelineTest.moc"

#include "TestCase.h"

#include "canvas/CanvasVisualisationLayer.h"
#include "canvas/ScrollCanvas.h"
#include "subsystems/ViewportGeometrySubsystem.h"
#include "tools/PaintMouseEvent.h"
#include "tools/VectorPaintChain.h"
#include "tools/view/NavigatorWidget.h"
#include "tools/view/Scale.h"

#include <QAction>
#include <QScrollBar>

namespace {

/// The tool with a real canvas of 400 x 300 pixels.
struct View
{
    explicit View(const QSize& document)
    {
        scroll.setFixedSize(400, 300);
        scroll.show();
        subsystem.setTarget(&scroll);
        subsystem.registerModifier(Scale::UUID, &tool, true);
        subsystem.registerListener(&tool);
        chain.addVectorTarget(scroll.canvas()->visualisation());
        tool.setTopVisualisationCanvas(&chain);
        tool.toolWidgets();
        subsystem.setSize(document);
    }

    int scale() { return qRound(scroll.canvas()->scaleFactor() * 100); }
    QRect visible() { return scroll.visibleViewportArea(); }
    NavigatorWidget* navigator() { return tool.toolSettings()->findChild<NavigatorWidget*>(); }
    QAction* action(const QKeySequence& key)
    {
        for (QAction* action : tool.toolActions().actions())
            if (action->shortcut() == key) return action;
        return nullptr;
    }

    /// The canvas's mouse event at a point of the canvas widget.
    void send(QEvent::Type type, const QPoint& pos, Qt::MouseButton button = Qt::LeftButton)
    {
        const QMouseEvent mouse(type, pos, pos, button, button, Qt::NoModifier);
        PaintMouseEvent event(mouse);
        event.setPosF(scroll.canvas()->preparePosition(pos));
        if (type == QEvent::MouseButtonPress) tool.mousePressEvent(event);
        if (type == QEvent::MouseMove) tool.mouseMoveEvent(event);
        if (type == QEvent::MouseButtonRelease) tool.mouseReleaseEvent(event);
        if (type == QEvent::MouseButtonDblClick) tool.mouseDoubleClickEvent(event);
    }
    void click(const QPoint& pos, Qt::MouseButton button = Qt::LeftButton)
    {
        QMouseEvent move(QEvent::MouseMove, scroll.canvas()->mapTo(&scroll, pos), pos, Qt::NoButton,
                         Qt::NoButton, Qt::NoModifier);
        QApplication::sendEvent(&scroll, &move);
        send(QEvent::MouseButtonPress, pos, button);
        send(QEvent::MouseButtonRelease, pos, button);
    }
    void wheel(int delta, const QPoint& pos = {10, 10})
    {
        QWheelEvent event(pos, pos, {}, {0, delta}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase,
                          false);
        tool.wheelEvent(event);
    }
    void key(QEvent::Type type, Qt::Key key)
    {
        QKeyEvent event(type, key, Qt::NoModifier);
        type == QEvent::KeyPress ? tool.keyPressEvent(event) : tool.keyReleaseEvent(event);
    }

    ScrollCanvas scroll;
    ViewportGeometrySubsystem subsystem;
    VectorPaintChain chain;
    Scale tool{nullptr};
};

} // namespace

class ScaleTest : public QObject
{
    Q_OBJECT

private slots:
    void zoomSteps()
    {
        View view({400, 400});
        const auto walk = [&](const QKeySequence& key, int from) {
            view.tool.setScale(from);
            QList<int> steps;
            for (int scale = 0; scale != view.scale();) {
                scale = view.scale();
                view.action(key)->trigger();
                if (scale != view.scale()) steps.append(view.scale());
            }
            return steps;
        };
        QCOMPARE(walk(Scale::CTRL_MINUS, 200), QList<int>({100, 66, 50, 33, 25, 16, 12}));
        QCOMPARE(walk(Scale::CTRL_PLUS, 12).mid(0, 5), QList<int>({25, 50, 100, 200, 300}));
        QCOMPARE(walk(Scale::CTRL_PLUS, 14).first(), 25);
        QCOMPARE(walk(Scale::CTRL_PLUS, 60).first(), 100);
        QCOMPARE(walk(Scale::CTRL_PLUS, 150).first(), 200);
        QCOMPARE(walk(Scale::CTRL_PLUS, 1500), QList<int>({1600}));
        QCOMPARE(walk(Scale::CTRL_MINUS, 150).first(), 100);
        QCOMPARE(walk(Scale::CTRL_MINUS, 60).first(), 50);
        QCOMPARE(walk(Scale::CTRL_MINUS, 14), QList<int>({12}));
    }

    void fits_data()
    {
        QTest::addColumn<QSize>("document");
        QTest::addColumn<int>("scale");
        QTest::newRow("wide") << QSize(1600, 300) << 25;
        QTest::newRow("small") << QSize(200, 100) << 100;
        QTest::newRow("huge") << QSize(9000, 9000) << 12;
    }

    void fits()
    {
        QFETCH(QSize, document);
        QFETCH(int, scale);
        View view(document);
        view.tool.fitToVisible();
        QCOMPARE(view.scale(), scale);
        // From a small zoom it comes back up.
        view.tool.setScale(12);
        view.action(Scale::HAND_KEY)->trigger();
        view.send(QEvent::MouseButtonDblClick, {5, 5});
        QCOMPARE(view.scale(), scale);
    }

    void fitsWhenFirstShown()
    {
        View view({800, 300});
        view.scroll.hide();
        view.subsystem.setSize({1600, 300});
        view.tool.fitToVisible();
        QCOMPARE(view.scale(), 100);
        view.scroll.show();
        QCOMPARE(view.scale(), 25);
    }

    void clickZoomsAboutThePointer()
    {
        View view({1000, 1000});
        view.action(Scale::ZOOM_KEY)->trigger();
        view.click({150, 120});
        QCOMPARE(view.scale(), 200);
        QCOMPARE(view.visible().topLeft(), QPoint(150, 120));
        view.click({300, 240}, Qt::RightButton);
        QCOMPARE(view.scale(), 100);
        QCOMPARE(view.visible().topLeft(), QPoint(0, 0));
        view.key(QEvent::KeyPress, Qt::Key_Alt);
        view.click({150, 120});
        QCOMPARE(view.scale(), 66);
        view.key(QEvent::KeyRelease, Qt::Key_Alt);
        view.click({10, 10});
        QCOMPARE(view.scale(), 100);
    }

    void clicksMayShake()
    {
        View view({1000, 1000});
        view.action(Scale::ZOOM_KEY)->trigger();
        view.send(QEvent::MouseButtonPress, {150, 120});
        view.send(QEvent::MouseMove, {151, 120});
        view.send(QEvent::MouseButtonRelease, {151, 120});
        QCOMPARE(view.scale(), 200);
    }

    void keysKeepTheMiddleOfTheView()
    {
        View view({1000, 1000});
        view.subsystem.setVisibleArea(QRect({300, 200}, view.visible().size()));
        const auto middle = [&] { return QPointF(view.visible().center()) * 100 / view.scale(); };
        const QPointF before = middle();
        for (const QKeySequence& key : {Scale::CTRL_PLUS, Scale::CTRL_PLUS, Scale::CTRL_MINUS}) {
            view.action(key)->trigger();
            QVERIFY((middle() - before).manhattanLength() <= 2);
        }
    }

    void wheelAddsSmallMovesUp()
    {
        View view({1000, 1000});
        view.wheel(120);
        QCOMPARE(view.scale(), 100);
        view.action(Scale::ZOOM_KEY)->trigger();
        for (int i = 0; i < 7; ++i) view.wheel(15);
        QCOMPARE(view.scale(), 100);
        view.wheel(15);
        QCOMPARE(view.scale(), 200);
        view.wheel(-120);
        QCOMPARE(view.scale(), 100);
        view.wheel(240);
        QCOMPARE(view.scale(), 300);
    }

    void dragZoomsOntoAnArea()
    {
        View view({1000, 1000});
        view.action(Scale::ZOOM_KEY)->trigger();
        const QSize visible = view.visible().size();
        view.send(QEvent::MouseButtonPress, {299, 279});
        view.send(QEvent::MouseMove, {220, 210});
        view.send(QEvent::MouseMove, {200, 200});
        auto layer = static_cast<CanvasVisualisationLayer*>(view.scroll.canvas()->visualisation());
        QCOMPARE(layer->scene()->items().size(), 1);
        view.send(QEvent::MouseButtonRelease, {200, 200});
        QVERIFY(layer->scene()->items().isEmpty());
        const int scale = 100 * std::max(visible.width() / 100.0, visible.height() / 80.0);
        QCOMPARE(view.scale(), scale);
        const QPoint centre = view.visible().center() * 100 / scale;
        QVERIFY((centre - QPoint(249, 239)).manhattanLength() <= 2);
    }

    void handDragsTheView()
    {
        View view({1000, 1000});
        view.action(Scale::HAND_KEY)->trigger();
        view.send(QEvent::MouseButtonPress, {200, 200});
        view.send(QEvent::MouseMove, {150, 170});
        QCOMPARE(view.visible().topLeft(), QPoint(50, 30));
        // The grabbed point is under the pointer again.
        view.send(QEvent::MouseMove, {200, 200});
        QCOMPARE(view.visible().topLeft(), QPoint(50, 30));
        view.send(QEvent::MouseButtonRelease, {200, 200});
    }

    void comesBackInTheChosenMode()
    {
        View view({1000, 1000});
        view.action(Scale::ZOOM_KEY)->trigger();
        view.tool.deactivate();
        QVERIFY(!view.action(Scale::ZOOM_KEY)->isChecked());
        view.tool.activate();
        QVERIFY(view.action(Scale::ZOOM_KEY)->isChecked());
        view.click({10, 10});
        QCOMPARE(view.scale(), 200);
    }

    void navigatorFollows()
    {
        View view({1400, 700});
        QCOMPARE(view.navigator()->size(), QSize(70, 35));
        view.subsystem.setVisibleArea({200, 100, 0, 0});
        QCOMPARE(view.navigator()->navigationRect().topLeft(), QPointF(10, 5));
        view.action(Scale::CTRL_PLUS)->trigger();
        const QRectF frame = view.navigator()->navigationRect();
        QCOMPARE(frame.width(), view.visible().width() / 40.0);
        QCOMPARE(frame.x(), view.visible().x() / 40.0);

        emit view.navigator()->navigationRectUpdated(QRectF(QPointF(20, 10), frame.size()));
        QCOMPARE(view.visible().topLeft(), QPoint(800, 400));
        view.tool.setScale(12);
        QCOMPARE(view.navigator()->navigationRect(), QRectF(0, 0, 70, 35));
        view.subsystem.setSize({20, 20});
        QCOMPARE(view.navigator()->size(), QSize(20, 20));
        QVERIFY(!view.navigator()->isVisibleNavigationRect());
        view.subsystem.setSize({-1, -1});
    }

    void navigatorForgetsAClosedDocument()
    {
        View view({1400, 700});
        QImage picture(1400, 700, QImage::Format_ARGB32_Premultiplied);
        picture.fill(Qt::red);
        view.tool.onCanvasImageChanged(picture);
        const auto shown = [&] { return view.navigator()->grab().toImage().pixelColor(35, 17); };
        QCOMPARE(shown(), QColor(Qt::red));
        view.subsystem.setSize({-1, -1});
        QVERIFY(shown() != QColor(Qt::red));
    }

    void keepsNoCopyOfThePicture()
    {
        View view({1400, 700});
        QImage picture(1400, 700, QImage::Format_ARGB32_Premultiplied);
        picture.fill(Qt::red);
        view.tool.onCanvasImageChanged(picture);
        QVERIFY(picture.isDetached());
    }
};

static const TestCase<ScaleTest> scaleTest("ScaleTest");
#include "ScaleTest.moc"

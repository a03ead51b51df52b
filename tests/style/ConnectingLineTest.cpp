#include "TestCase.h"

#include "graph_editor/ConnectingLineItem.h"
#include "style/ConnectingLine.h"

class ConnectingLineTest : public QObject
{
    Q_OBJECT

private slots:
    void routes_data();
    void routes();
    void straightLinesHaveNoArrow();
    void sceneFollowsAChangedLine();
};

void ConnectingLineTest::routes_data()
{
    QTest::addColumn<QPointF>("begin");
    QTest::addColumn<QPointF>("end");
    QTest::addColumn<QString>("routing");
    QTest::addColumn<QLineF>("run"); // a straight piece of the line
    QTest::addColumn<QPointF>("tip");
    const double s = 3.75;
    QTest::newRow("left-right") << QPointF(0, 0) << QPointF(100, 60) << "" << QLineF(80, 20, 80, 40)
                                << QPointF(50 + s, 0);
    QTest::newRow("backwards") << QPointF(100, 60) << QPointF(0, 0) << "" << QLineF(80, 20, 80, 40)
                               << QPointF(50 - s, 0);
    QTest::newRow("upwards") << QPointF(0, 60) << QPointF(100, 0) << "" << QLineF(80, 40, 80, 20)
                             << QPointF(50 + s, 60);
    QTest::newRow("above") << QPointF(0, 0) << QPointF(100, 10) << "topbottom bump"
                           << QLineF(10, -10, 80, -10) << QPointF(50 + s, -10);
    QTest::newRow("below") << QPointF(0, 0) << QPointF(100, 10) << "topbottom"
                           << QLineF(20, 20, 90, 20) << QPointF(50 + s, 20);
    QTest::newRow("top-bottom") << QPointF(0, 0) << QPointF(30, 100) << "topbottom"
                                << QLineF(0, 0, 0, 35) << QPointF(15 + s, 50);
}

void ConnectingLineTest::routes()
{
    QFETCH(QPointF, begin);
    QFETCH(QPointF, end);
    QFETCH(QString, routing);
    QFETCH(QLineF, run);
    QFETCH(QPointF, tip);
    ConnectingLine line(begin, end, routing.contains("bump"), false);
    line.setTopBottom(routing.contains("topbottom"));

    const QPainterPath path = line.path();
    bool found = false;
    for (int i = 1; i < path.elementCount(); ++i)
        found |= path.elementAt(i).isLineTo() &&
                 QLineF(path.elementAt(i - 1), run.p1()).length() < 1e-9 &&
                 QLineF(path.elementAt(i), run.p2()).length() < 1e-9;
    QVERIFY(found);
    // The arrow is the last thing: two strokes, each from the tip.
    const QPainterPath::Element last = path.elementAt(path.elementCount() - 2);
    QVERIFY2(QLineF(last, tip).length() < 1e-9,
             qPrintable(QString("%1 %2").arg(last.x).arg(last.y)));
}

void ConnectingLineTest::straightLinesHaveNoArrow()
{
    ConnectingLine line({0, 0}, {10, 10}, false, true);
    line.update();
    QCOMPARE(line.path().elementCount(), 2);
}

void ConnectingLineTest::sceneFollowsAChangedLine()
{
    QGraphicsScene scene;
    auto* item = new ConnectingLineItem;
    scene.addItem(item);
    QVERIFY(scene.items(QRectF(490, 490, 20, 20)).isEmpty()); // builds the scene's index
    ConnectingLine line({500, 500}, {600, 600}, false, true);
    line.update();
    item->setConnectingLine(line);
    QCOMPARE(scene.items(QRectF(490, 490, 20, 20)), QList<QGraphicsItem*>{item});
}

static const TestCase<ConnectingLineTest> connectingLineTest("ConnectingLineTest");
#include "ConnectingLineTest.moc"

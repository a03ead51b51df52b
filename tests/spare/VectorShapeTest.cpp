#include "TestCase.h"

#include "MenuChoice.h"
#include "hv_utils/hvu_stream.h"
#include "spare/ShapeBuilder.h"
#include "spare/VectorGroup.h"

#include <QGraphicsScene>

namespace {

/// Keeps the numbers of the events that items send.
struct Scene : QGraphicsScene
{
    bool event(QEvent* event) override
    {
        if (event->type() < 1000 || event->type() > 1020) return QGraphicsScene::event(event);
        events.append(event->type());
        return true;
    }
    QList<int> events;
};

QList<PointNode> nodes(const QList<QPointF>& points)
{
    QList<PointNode> result;
    for (const QPointF& point : points) result.append(PointNode(point, 0, 0, 0));
    return result;
}

bool isNear(const QPointF& a, const QPointF& b)
{
    return QLineF(a, b).length() < 1e-6;
}

} // namespace

class VectorShapeTest : public QObject
{
    Q_OBJECT

private slots:
    void handlesLieOppositeEachOther_data()
    {
        QTest::addColumn<QPointF>("out");
        QTest::addColumn<QPointF>("in");
        QTest::addColumn<double>("k");
        QTest::newRow("down") << QPointF(3, 4) << QPointF(-3, -4) << 0.75;
        QTest::newRow("up") << QPointF(4, -3) << QPointF(-4, 3) << -4.0 / 3;
        QTest::newRow("right") << QPointF(5, 0) << QPointF(-5, 0) << -9999999999.0;
        QTest::newRow("left") << QPointF(-5, 0) << QPointF(5, 0) << 9999999999.0;
    }
    void handlesLieOppositeEachOther()
    {
        QFETCH(QPointF, out);
        QFETCH(QPointF, in);
        PointNode node(QPointF(0, 0), 5, 0, 0);
        node.setOutPoint(out);
        QTEST(node.k(), "k");
        QVERIFY(isNear(node.outPoint(), out));
        QVERIFY(isNear(node.inPoint(), in));
        node.setInPoint(in);
        QTEST(node.k(), "k");
        QVERIFY(isNear(node.outPoint(), out));

        QByteArray bytes;
        HVUtils::OutStream writer(&bytes);
        writer << node;
        QCOMPARE(bytes.size(), 41);
        PointNode copy;
        HVUtils::InStream reader(bytes);
        reader >> copy;
        QCOMPARE(copy.outPoint(), node.outPoint());
        QCOMPARE(copy.inPoint(), node.inPoint());
    }

    void closePointsMayBeJoined_data()
    {
        QTest::addColumn<QString>("answer");
        QTest::addColumn<QList<QPointF>>("before");
        QTest::addColumn<QList<QPointF>>("after");
        QTest::addColumn<bool>("closed");
        const QPointF a(0, 0), b(100, 0), c(103, 4), d(100, 100), e(3, 4);
        QTest::newRow("neighbours") << "Join" << QList{a, b, c, d} << QList{a, b, d} << false;
        QTest::newRow("ends") << "Join" << QList{a, b, d, e} << QList{a, b, d} << true;
        QTest::newRow("two pairs") << "Join" << QList{a, b, c, d, e} << QList{a, b, d} << true;
        QTest::newRow("refused") << "Cancel" << QList{a, b, c, d}
                                 << QList{a, QPointF(98.5, -2), QPointF(104.5, 6), d} << false;
        QTest::newRow("too few") << "Join" << QList{b, c} << QList{b, c} << false;
    }
    void closePointsMayBeJoined()
    {
        QFETCH(QList<QPointF>, before);
        QFETCH(QList<QPointF>, after);
        QFETCH(QString, answer);
        Scene scene;
        auto* shape = new VectorShape(nodes(before), false, nullptr, &scene);
        scene.events.clear();
        const MenuChoice choice(answer);
        shape->testPoints();
        QCOMPARE(shape->points(), after);
        QTEST(shape->isClosed(), "closed");
        QCOMPARE(scene.events.contains(1003), before.size() < 3);
    }

    void smoothPointFollowsItsNeighbours()
    {
        Scene scene;
        auto* shape = new VectorShape(nodes({{0, 0}, {10, 0}, {20, 0}}), false, nullptr, &scene);
        const auto point = [shape](int i) {
            return static_cast<VectorPoint*>(shape->childItems().at(i));
        };
        shape->makeCurve(point(1));
        QVERIFY(isNear(point(1)->inPoint(), {0, 0}));
        QVERIFY(isNear(point(1)->outPoint(), {20, 0}));
        shape->makeCurve(point(0));
        QVERIFY(isNear(point(0)->outPoint(), {10, 0}));
    }

    void pathBecomesAShapeThatCanBeStored()
    {
        QPainterPath path(QPointF(10, 10));
        path.cubicTo(20, 0, 40, 0, 50, 10);
        path.lineTo(50, 50);
        path.lineTo(10, 10);
        const QList<PointNode> built =
            ShapeBuilder::buildShape(path, true, ShapeBuilder::CustomShape);
        QCOMPARE(built.size(), 3);
        path.addRect(100, 100, 10, 10);
        QCOMPARE(ShapeBuilder::buildShapeGroup(path).size(), 2);

        Scene scene;
        auto* group =
            new VectorGroup(new VectorShape(built, true, nullptr, &scene), nullptr, &scene);
        QByteArray bytes;
        HVUtils::OutStream out(&bytes);
        out << *group;
        auto* copy = new VectorGroup(QList<VectorShape*>(), nullptr, &scene);
        HVUtils::InStream in(bytes);
        in >> *copy;
        QCOMPARE(copy->shapes().size(), 1);
        QCOMPARE(copy->shapes().first()->figure(), group->shapes().first()->figure());
        QVERIFY(copy->shapes().first()->mouseOnShape({50, 30}));
        QVERIFY(!copy->shapes().first()->mouseOnShape({90, 30}));
    }
};

static const TestCase<VectorShapeTest> vectorShapeTest("VectorShapeTest");
#include "VectorShapeTest.moc"

#include "TestCase.h"

#include "tools/guides/GridItem.h"
#include "tools/guides/GuideItem.h"

class GridItemTest : public QObject
{
    Q_OBJECT

private slots:
    void linesLieInsideTheDocument()
    {
        GridItem grid;
        grid.resize({100, 40});
        grid.setDistanceBetween(50);
        QVERIFY(grid.lines(Qt::Vertical).isEmpty());
        grid.setCountSubdivisions(3);
        QCOMPARE(grid.lines(Qt::Vertical), QList<int>({16, 32, 48, 64, 80, 96}));
        QCOMPARE(grid.lines(Qt::Horizontal), QList<int>({16, 32}));
        grid.setDistanceBetween(2);
        QVERIFY(grid.lines(Qt::Vertical).isEmpty());
        QCOMPARE(grid.snappedPointToGrid({5, 5}, 10), QPointF(5, 5));
    }

    void pointsSnapToCrossingsOrLines_data()
    {
        QTest::addColumn<QPointF>("point");
        QTest::addColumn<double>("distance");
        QTest::addColumn<QPointF>("expected");
        QTest::newRow("onto a crossing") << QPointF(30, 35) << 5.0 << QPointF(32, 32);
        QTest::newRow("near no crossing") << QPointF(40, 33) << 5.0 << QPointF(40, 33);
        QTest::newRow("near several: onto a line") << QPointF(30, 35) << 14.0 << QPointF(32, 35);
        QTest::newRow("the edge is a line too") << QPointF(2, 15) << 5.0 << QPointF(0, 16);
        QTest::newRow("beyond the last line") << QPointF(97, 81) << 3.0 << QPointF(96, 80);
        QTest::newRow("at the far corner") << QPointF(99.4, 99) << 1.5 << QPointF(100, 100);
    }
    void pointsSnapToCrossingsOrLines()
    {
        QFETCH(QPointF, point);
        QFETCH(double, distance);
        GridItem grid;
        grid.resize({100, 100});
        grid.setDistanceBetween(16);
        grid.setCountSubdivisions(1);
        QTEST(grid.snappedPointToGrid(point, distance), "expected");
    }

    void stripsSnapToTheirEdges()
    {
        GridItem grid;
        grid.setDistanceBetween(32);
        grid.setCountSubdivisions(1);
        grid.resize({256, 20});
        QCOMPARE(grid.snappedPointToGrid({62, 1}, 5), QPointF(64, 0));
        QCOMPARE(grid.snappedPointToGrid({34, 18}, 5), QPointF(32, 20));
        grid.resize({20, 256});
        QCOMPARE(grid.snappedPointToGrid({18, 34}, 5), QPointF(20, 32));
        grid.resize({20, 20});
        QCOMPARE(grid.snappedPointToGrid({18, 18}, 5), QPointF(18, 18));
    }

    void pointsSnapToGuides()
    {
        const GuideItem guide({35, 120}, 800, Qt::Horizontal);
        QCOMPARE(guide.line(), QLineF(0, 120, 800, 120));
        QCOMPARE(GuideItem::snappedPointToGuide(&guide, {13, 118}, 3), QPoint(13, 120));
        QCOMPARE(GuideItem::snappedPointToGuide(&guide, {13, 118}, 2), QPoint(13, 118));
    }
};

static const TestCase<GridItemTest> gridItemTest("GridItemTest");
#include "GridItemTest.moc"

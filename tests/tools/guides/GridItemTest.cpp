#include "TestCase.h"

#include "tools/guides/GridItem.h"
#include "tools/guides/GuideItem.h"

#include <QPainter>
#include <QStyleOptionGraphicsItem>

class GridItemTest : public QObject
{
    Q_OBJECT

private slots:
    void gridlinesStayWhateverThePartsBetween_data()
    {
        QTest::addColumn<int>("distance");
        QTest::addColumn<int>("parts");
        QTest::addColumn<QList<int>>("expected");
        QTest::newRow("no grid") << 0 << 3 << QList<int>();
        QTest::newRow("undivided") << 50 << 1 << QList<int>({50, 100});
        QTest::newRow("in no parts") << 50 << 0 << QList<int>({50, 100});
        QTest::newRow("whole parts") << 40 << 2 << QList<int>({20, 40, 60, 80, 100});
        QTest::newRow("rounded parts") << 50 << 3 << QList<int>({17, 33, 50, 67, 83, 100, 117});
        QTest::newRow("halves go up") << 45 << 2 << QList<int>({23, 45, 68, 90, 113});
        QTest::newRow("wider than the document") << 400 << 3 << QList<int>();
    }
    void gridlinesStayWhateverThePartsBetween()
    {
        QFETCH(int, distance);
        QFETCH(int, parts);
        GridItem grid;
        grid.resize({118, 40});
        grid.setDistanceBetween(distance);
        grid.setCountSubdivisions(parts);
        QTEST(grid.lines(Qt::Vertical), "expected");
        // Whoever aims at a line or beside it is between its neighbours.
        QList<int> places = grid.lines(Qt::Vertical);
        if (places.isEmpty()) return;
        places.prepend(0);
        places.append(118);
        for (qsizetype i = 1; i < places.size(); ++i)
            for (int x = places.at(i - 1) + 1; x <= places.at(i); ++x) {
                const QList<QPointF> nodes = grid.nearestNodes(QPointF(x, 1));
                QCOMPARE(nodes.at(0).x(), places.at(i - 1));
                QCOMPARE(nodes.at(1).x(), places.at(i));
            }
    }

    void morePartsThanPixelsGiveOneLineEach()
    {
        GridItem grid;
        grid.resize({6, 3});
        grid.setDistanceBetween(2);
        grid.setCountSubdivisions(3);
        QCOMPARE(grid.lines(Qt::Vertical), QList<int>({1, 2, 3, 4, 5}));
        QCOMPARE(grid.lines(Qt::Horizontal), QList<int>({1, 2}));
    }

    void linesAreDrawnWhereTheyAttract_data()
    {
        QTest::addColumn<int>("zoom");
        for (int zoom : {1, 4, 16}) QTest::addRow("%d00 %%", zoom) << zoom;
    }
    void linesAreDrawnWhereTheyAttract()
    {
        QFETCH(int, zoom);
        GridItem grid;
        grid.resize({118, 40});
        grid.setDistanceBetween(50);
        grid.setCountSubdivisions(3);
        grid.setColor(Qt::black);
        QImage screen(grid.size() * zoom, QImage::Format_RGB32);
        screen.fill(Qt::white);
        QPainter painter(&screen);
        painter.scale(zoom, zoom);
        QStyleOptionGraphicsItem option;
        option.exposedRect = QRectF(40, 0, 50, 40);
        grid.paint(&painter, &option, nullptr);
        for (int line : grid.lines(Qt::Vertical)) {
            if (!option.exposedRect.contains(line, 1)) continue;
            QCOMPARE(screen.pixelColor(line * zoom - 1, 1), Qt::white);
            QCOMPARE(screen.pixelColor(line * zoom, 1), Qt::black);
        }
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

    void guidesLieAcrossTheDocument()
    {
        const GuideItem guide({35, 120}, 800, Qt::Horizontal);
        QCOMPARE(guide.line(), QLineF(0, 120, 800, 120));
        QCOMPARE(GuideItem::distanseToGuideline(&guide, {13, 118}), 2);
    }
};

static const TestCase<GridItemTest> gridItemTest("GridItemTest");
#include "GridItemTest.moc"

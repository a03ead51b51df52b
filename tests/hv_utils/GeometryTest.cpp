/*
 * Checks shapes and curves against values worked out by hand, against QRegion and against the wave
 * that a trembling line was made from. The helpers polyline and pointsOf turn lists of points into
 * paths and back, so that results compare as plain lists. Smoothed paths have no exact expected
 * points, so for them the tests limit the distance, the turns and the number of elements.
 */
#include "TestCase.h"

#include "hv_utils/PathShift.h"
#include "hv_utils/RefinedCurve.h"
#include "hv_utils/hvu_rects.h"

#include <QRandomGenerator>
#include <QRegion>

namespace {

QPainterPath polyline(const QList<QPointF>& points)
{
    QPainterPath path(points.first());
    // The first lineTo ends where the path already is, and QPainterPath adds no element for it:
    // two points give two elements.
    for (const QPointF& point : points) path.lineTo(point);
    return path;
}

QList<QPointF> pointsOf(const QPainterPath& path)
{
    QList<QPointF> points;
    for (int i = 0; i < path.elementCount(); ++i) points.append(path.elementAt(i));
    return points;
}

} // namespace

class GeometryTest : public QObject
{
    Q_OBJECT

private slots:
    void rectanglesScaleByTheirSize()
    {
        QCOMPARE(QRect(10, 20, 5, 5) * 2.0, QRectF(20, 40, 10, 10));
        QCOMPARE(0.5 * QRectF(10, 20, 5, 5), QRectF(5, 10, 2.5, 2.5));
        QCOMPARE(QRect(10, 20, 5, 5) / 2.0, QRectF(5, 10, 2.5, 2.5));
        // 10 + 5 - 1 = 14 and 20 + 5 - 1 = 24, the last pixel inside and not the edge.
        QCOMPARE(QRect(10, 20, 5, 5) | 2, QPointF(14, 24));
        QCOMPARE(QRect(10, 20, 5, 5) | 4, QPointF(0, 0));
    }

    void theDifferenceCoversWhatIsOutside()
    {
        QRandomGenerator random(2);
        const auto rect = [&random] {
            return QRect(random.bounded(10), random.bounded(10), 1 + random.bounded(10),
                         1 + random.bounded(10));
        };
        for (int i = 0; i < 500; ++i) {
            const QRect a = rect(), b = rect();
            const QList<QRect> rest = diff(a, b);
            QRegion region;
            int area = 0;
            for (const QRect& part : rest) {
                region += part;
                area += part.width() * part.height();
            }
            // Adding to a region hides overlaps, so this shows only that the right pixels are
            // covered; the sum of the areas shows that none is covered twice.
            QCOMPARE(region, QRegion(a) - b);
            int expected = 0;
            for (const QRect& part : QRegion(a) - b) expected += part.width() * part.height();
            QCOMPARE(area, expected);
            QVERIFY(rest.size() <= 4);
        }
        QVERIFY(diff(QRect(1, 2, 3, 4), QRect(1, 2, 3, 4)).isEmpty());
    }

    void piecesMoveSideways()
    {
        const QPainterPath line = polyline({{0, 0}, {10, 0}});
        // The shift goes by (dy, -dx) of the direction: a line to the right moves up, one going
        // down moves to the right.
        QCOMPARE(pointsOf(PathShift::shift(line, 1)), (QList<QPointF>{{0, -1}, {10, -1}}));
        QCOMPARE(pointsOf(PathShift::shift(line, -1)), (QList<QPointF>{{0, 1}, {10, 1}}));
        QCOMPARE(PathShift::shiftLine(QLineF(0, 0, 0, 5), 2), QLineF(2, 0, 2, 5));
        QVERIFY(PathShift::shift(QPainterPath(), 1).isEmpty());

        // The joint at (10, 0) comes out twice, as the end of the line and as the start of the
        // curve. The lone moveTo has no direction and stays in place.
        QPainterPath bent = polyline({{0, 0}, {10, 0}});
        bent.cubicTo(20, 0, 30, 0, 30, 0);
        bent.moveTo(5, 5);
        const QPainterPath shifted = PathShift::shift(bent, 1);
        QCOMPARE(
            pointsOf(shifted),
            (QList<QPointF>{{0, -1}, {10, -1}, {10, -1}, {20, -1}, {30, -1}, {30, -1}, {5, 5}}));
    }

    void nearlyStraightStretchesBecomeStraight()
    {
        const QPainterPath path = polyline({{0, 0}, {5, 1}, {10, 0}, {15, 1}, {20, 0}, {20, 30}});
        // Longer than its chord by more than 10, so it is halved at the fourth point.
        QCOMPARE(pointsOf(RefinedCurve::refined(path, {1, false})),
                 (QList<QPointF>{{0, 0}, {15, 1}, {20, 30}}));
        // The path is about 50.4 long and its chord 36.1. The excess of 14.3 is too much for level
        // 1 but passes at level 2.
        QCOMPARE(pointsOf(RefinedCurve::refined(path, {2, false})),
                 (QList<QPointF>{{0, 0}, {20, 30}}));
        QCOMPARE(RefinedCurve::refined(path, {0, false}), path);
    }

    void smoothingKeepsAWaveAndTakesTheTrembling_data()
    {
        QTest::addColumn<double>("level");
        for (int optimization : {10, 50, 90})
            QTest::addRow("%d", optimization) << optimization / 80.0;
    }
    void smoothingKeepsAWaveAndTakesTheTrembling()
    {
        QFETCH(double, level);
        const auto wave = [](double x) { return 100 + 30 * std::sin(x / 25); };
        // A pointer's positions are whole pixels.
        QList<QPointF> points;
        // x goes in threes, so x % 2 alternates and lifts every second of the 201 points by a
        // pixel.
        for (int x = 0; x <= 600; x += 3) points.append(QPointF(x, std::round(wave(x) + x % 2)));
        const QPainterPath smooth = RefinedCurve::refined(polyline(points), {level, true});
        QCOMPARE(QPointF(smooth.elementAt(0)), points.first());
        QCOMPARE(smooth.currentPosition(), points.last());
        QVERIFY(smooth.elementCount() < points.size() / 2);

        double sharpest = 0;
        // Flattened at eight times the size for finer pieces; places are divided by 8 again, and
        // turns do not depend on the scale.
        const QPolygonF line = smooth.toSubpathPolygons(QTransform::fromScale(8, 8)).first();
        for (qsizetype i = 1; i < line.size(); ++i) {
            const QPointF place = line.at(i) / 8;
            QVERIFY(std::abs(place.y() - wave(place.x())) < 3);
            if (i < 2) continue;
            const double turn =
                QLineF(line.at(i - 2), line.at(i - 1)).angleTo(QLineF(line.at(i - 1), line.at(i)));
            // angleTo answers from 0 up to 360, so a turn of 350 counts as 10.
            sharpest = std::max(sharpest, std::min(turn, 360 - turn));
        }
        QVERIFY2(sharpest < 15, qPrintable(QString::number(sharpest)));
    }

    void smoothRingsCloseWithoutACorner()
    {
        QList<QPointF> points;
        for (int i = 0; i <= 60; ++i) {
            // The modulo brings the last angle back to exactly 0, so the ring ends on the very
            // point it started from.
            const double angle = i % 60 * M_PI / 30;
            points.append({100 + 50 * std::cos(angle), 100 + 50 * std::sin(angle)});
        }
        const QPainterPath ring = RefinedCurve::refined(polyline(points), {0.5, true});
        const int count = ring.elementCount();
        const QLineF leaving(ring.elementAt(0), ring.elementAt(1));
        const QLineF coming(ring.elementAt(count - 2), ring.elementAt(count - 1));
        // remainder folds 359.5 to -0.5, so small turns to both sides pass.
        QVERIFY(std::abs(std::remainder(leaving.angleTo(coming), 360)) < 1);
    }
};

static const TestCase<GeometryTest> geometryTest("GeometryTest");
#include "GeometryTest.moc"

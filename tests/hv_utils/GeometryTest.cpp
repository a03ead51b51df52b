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
        QCOMPARE(pointsOf(PathShift::shift(line, 1)), (QList<QPointF>{{0, -1}, {10, -1}}));
        QCOMPARE(pointsOf(PathShift::shift(line, -1)), (QList<QPointF>{{0, 1}, {10, 1}}));
        QCOMPARE(PathShift::shiftLine(QLineF(0, 0, 0, 5), 2), QLineF(2, 0, 2, 5));
        QVERIFY(PathShift::shift(QPainterPath(), 1).isEmpty());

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
        QCOMPARE(pointsOf(RefinedCurve::refined(path, {2, false})),
                 (QList<QPointF>{{0, 0}, {20, 30}}));
        QCOMPARE(RefinedCurve::refined(path, {0, false}), path);
    }

    void smoothCurvesPassAllPoints()
    {
        const QPainterPath open = polyline({{0, 0}, {10, 0}, {10, 10}});
        QPainterPath expected;
        expected.cubicTo({0, 0}, {7.5, -2.5}, {10, 0});
        expected.quadTo({12.5, 2.5}, {10, 10});
        QCOMPARE(RefinedCurve::bezier2(open, 1), expected);

        const QPainterPath closed = polyline({{0, 0}, {10, 0}, {10, 10}, {0, 10}, {0, 0}});
        const QPainterPath ring = RefinedCurve::bezier2(closed, 1);
        QCOMPARE(ring.elementCount(), 13);
        // Smooth at the seam: both control points lie opposite each other.
        QCOMPARE(QPointF(ring.elementAt(1)), -QPointF(ring.elementAt(11)));
        QCOMPARE(QPointF(ring.elementAt(1)), QPointF(2.5, -2.5));
    }
};

static const TestCase<GeometryTest> geometryTest("GeometryTest");
#include "GeometryTest.moc"

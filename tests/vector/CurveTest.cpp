/*
 * Checks how a curve carries its control points along, how it registers with the points at its
 * ends, and which parts of it a rectangle hits. The hit result is a sum of bits, tested first with
 * fixed rows and then with random curves against a slow reference that samples the path. Straight
 * curves built from two new points serve as the raw material throughout.
 */
#include "TestCase.h"

#include "vector/Curve.h"

#include <QRandomGenerator>

using namespace te_vector;

namespace {

PointPtr point(double x, double y)
{
    return PointPtr(new Point({x, y}));
}

Curve line(const QPointF& from, const QPointF& to)
{
    return Curve(point(from.x(), from.y()), point(to.x(), to.y()), {}, {});
}

/// The hit test as it is defined: one sample per unit of length, without any short cut.
int hitsByDefinition(const Curve& curve, const QRectF& rect)
{
    const QPainterPath path = curve.toPath();
    // One step is about one unit of length, since t runs from 0 to 1 over the whole path. A path
    // of 200 units is sampled in steps of 0.005.
    const double step = 1 / path.length();
    double best = 1, bestDistance = 1e11;
    for (double t = 0; t <= 1; t += step) {
        const double distance = QLineF(path.pointAtPercent(t), rect.center()).length();
        if (distance >= bestDistance) continue;
        bestDistance = distance;
        best = t;
    }
    // A quarter of the diagonal. For a 10 by 10 square the half diagonal is 7.07, so the curve has
    // to pass within 3.54 of the centre.
    const double limit = QLineF(rect.center(), rect.topLeft()).length() / 2;
    const bool near = QLineF(path.pointAtPercent(best), rect.center()).length() < limit;
    return rect.contains(curve.start()->m_pos) * 1 + rect.contains(curve.end()->m_pos) * 2 +
           rect.contains(curve.startControlPoint()) * 4 +
           rect.contains(curve.endControlPoint()) * 8 + (near && path.intersects(rect)) * 16;
}

} // namespace

class CurveTest : public QObject
{
    Q_OBJECT

private slots:
    void controlPointsFollowTheirEnds()
    {
        Curve curve = line({0, 0}, {20, 20});
        curve.setStartControlFromPoint({10, 0});
        curve.setEndControlFromPoint({20, 10});
        // The control point keeps its offset of (0, -10) from the end, so moving the end to (30,
        // 20) takes it from (20, 10) to (30, 10).
        curve.end()->m_pos = {30, 20};
        QCOMPARE(curve.startControlPoint(), QPointF(10, 0));
        QCOMPARE(curve.endControlPoint(), QPointF(30, 10));
        QCOMPARE(curve.boundingRect(), QRectF(0, 0, 30, 20));
    }

    void pointsForgetDeadCurves()
    {
        const PointPtr shared = point(1, 1);
        {
            // Both ends are the same point, so one point has to cope with a curve that refers to
            // it twice.
            Curve ring(shared, shared, {}, {});
            Curve copy = ring;
            Curve other = line({0, 0}, {1, 0});
            other = ring;
            shared->update();
            QVERIFY(ring.m_updated);
            QVERIFY(!copy.m_updated);
        }
        QVERIFY(shared->m_curves.isEmpty());
    }

    void hitsTellWhatWasHit_data()
    {
        QTest::addColumn<QPointF>("from");
        QTest::addColumn<QPointF>("to");
        QTest::addColumn<int>("hits");
        // Tested with the square from (0, 0) to (10, 10).
        QTest::newRow("all of it") << QPointF(2, 5) << QPointF(8, 5) << 31;
        // The start and its control point coincide on the corner and count, 1 + 4. The curve
        // itself stays 7.07 from the centre, beyond 3.54, so 16 is missing.
        QTest::newRow("edges count") << QPointF(10, 0) << QPointF(50, 0) << 1 + 4;
        QTest::newRow("just outside") << QPointF(10.01, 0) << QPointF(50, 0) << 0;
        QTest::newRow("3 from the centre") << QPointF(-50, 8) << QPointF(50, 8) << 16;
        QTest::newRow("4 from the centre") << QPointF(-50, 9) << QPointF(50, 9) << 0;
    }
    void hitsTellWhatWasHit()
    {
        QFETCH(QPointF, from);
        QFETCH(QPointF, to);
        QTEST(line(from, to).hasPoint(QRectF(0, 0, 10, 10)), "hits");
    }

    void hitsEqualTheirDefinition()
    {
        QRandomGenerator random(7);
        const auto place = [&random] { return random.bounded(200.0); };
        int hit = 0;
        for (int i = 0; i < 800; ++i) {
            Curve curve = line({place(), place()}, {place(), place()});
            curve.setStartControlFromPoint({place(), place()});
            curve.setEndControlFromPoint({place(), place()});
            const QRectF rect(place(), place(), 10 + random.bounded(20), 10);
            const int expected = hitsByDefinition(curve, rect);
            QCOMPARE(curve.hasPoint(rect), expected);
            hit += expected != 0;
        }
        // Guards against a run in which nearly all results are 0 and the comparison would prove
        // little.
        QVERIFY(hit > 40);
    }

    void aCurveWithoutLengthIsHitAtItsPoint()
    {
        // The reference divides by the path's length, so this case has fixed expectations instead.
        QCOMPARE(line({5, 5}, {5, 5}).hasPoint(QRectF(50, 50, 10, 10)), 0);
        QVERIFY(line({5, 5}, {5, 5}).hasPoint(QRectF(0, 0, 10, 10)) & Curve::HitStart);
    }
};

static const TestCase<CurveTest> curveTest("CurveTest");
#include "CurveTest.moc"

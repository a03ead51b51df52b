/*
 * Checks the shape as a graphics item: taking in painter paths and giving them back, its bounding
 * rectangle, its stored bytes, its control handles and how it is painted. Most tests add a path,
 * change the implementation object directly and look at the result through the shape's public
 * calls. The tests of the stored form range from a full round trip through exact sizes to randomly
 * damaged input, which has to be survived.
 */
#include "TestCase.h"

#include "vector/Shape.h"

#include <QPainter>
#include <QRandomGenerator>

using namespace te_vector;

namespace {

QPainterPath rectanglePath(const QRectF& rect)
{
    QPainterPath path;
    path.addRect(rect);
    return path;
}

QPainterPath cubicPath()
{
    QPainterPath path;
    path.cubicTo(10, 0, 20, 10, 20, 20);
    return path;
}

// A failing QCOMPARE leaves only this helper, so the calling test carries on although it is
// already marked as failed. The counts come first, which keeps the loop from reading past the end
// of the expected path.
void compare(const QPainterPath& path, const QPainterPath& expected)
{
    QCOMPARE(path.elementCount(), expected.elementCount());
    for (int i = 0; i < path.elementCount(); ++i) {
        QCOMPARE(int(path.elementAt(i).type), int(expected.elementAt(i).type));
        QCOMPARE(QPointF(path.elementAt(i)), QPointF(expected.elementAt(i)));
    }
}

} // namespace

class ShapeTest : public QObject
{
    Q_OBJECT

private slots:
    void aRectangleIsARingOfFourCurves()
    {
        Shape shape;
        shape.addPath(rectanglePath({10, 10, 30, 20}));
        const QList<Curve>& curves = shape.impl()->m_curves;
        QCOMPARE(curves.size(), 4);
        // The comparison is between point objects, and the modulo includes the step from the last
        // curve back to the first.
        for (int i = 0; i < 4; ++i) QCOMPARE(curves.at(i).end(), curves.at((i + 1) % 4).start());

        const QPainterPath path = shape.toPath();
        // One move and four curves of three elements each: 1 + 4 * 3.
        QCOMPARE(path.elementCount(), 13);
        QCOMPARE(path.fillRule(), Qt::WindingFill);
        QCOMPARE(path.currentPosition(), QPointF(10, 10));
    }

    void onlyThePathsLastElementClosesTheFirstFigure()
    {
        QPainterPath two = rectanglePath({0, 0, 10, 10});
        two.addRect(50, 50, 10, 10);
        Shape shape;
        shape.addPath(two);
        const QList<Curve>& curves = shape.impl()->m_curves;
        QCOMPARE(curves.size(), 8);
        for (int first : {0, 4}) {
            // The path ends at (50, 50), not at its beginning (0, 0), so neither figure is closed
            // into a ring. Start and end are separate points at one place.
            QVERIFY(curves.at(first).start() != curves.at(first + 3).end());
            QCOMPARE(curves.at(first).start()->m_pos, curves.at(first + 3).end()->m_pos);
        }
    }

    void cubicsKeepTheirControlPoints()
    {
        Shape shape;
        shape.addPath(cubicPath());
        const Curve& curve = shape.impl()->m_curves.first();
        // The vectors run from the control point to the end: (0, 0) - (10, 0) and (20, 20) - (20,
        // 10).
        QCOMPARE(curve.m_startVector, QVector2D(-10, 0));
        QCOMPARE(curve.m_endVector, QVector2D(0, 10));
        compare(shape.toPath(), cubicPath());
    }

    void thePathFollowsEveryChange()
    {
        Shape shape;
        shape.addPath(cubicPath());
        // Called for its side effect: should the shape keep the path, the changes below have to
        // make it outdated, even though they bypass the shape.
        shape.toPath();
        shape.impl()->m_curves.first().start()->m_pos = {-5, 0};
        QCOMPARE(QPointF(shape.toPath().elementAt(0)), QPointF(-5, 0));
        shape.impl()->m_curves.clear();
        QVERIFY(shape.toPath().isEmpty());
    }

    void theItemCoversWhatIsAdded()
    {
        Shape shape;
        shape.addPath(rectanglePath({1000, 700, 100, 50}));
        // The item leaves a margin of 5 around the points, so 1000 becomes 995 and the width of
        // 100 becomes 110. Loading has to set the rectangle as well, not just adding.
        QVERIFY(shape.boundingRect().contains(QRectF(995, 695, 110, 60)));
        Shape loaded;
        loaded.deserialize(shape.serialize());
        QVERIFY(loaded.boundingRect().contains(QRectF(995, 695, 110, 60)));
    }

    void theItemFitsItselfWhenSomethingLiesOutside()
    {
        Shape shape;
        shape.addPath(rectanglePath({100, 100, 20, 20}));
        // This area lies inside the item, so nothing changes. The next one sticks out by 1 and
        // makes the item shrink or grow to its contents plus the margin.
        shape.updateBoundingRect({0, 0, 50, 50});
        QCOMPARE(shape.boundingRect(), QRectF(0, 0, 400, 400));
        shape.updateBoundingRect({-1, 0, 50, 50});
        QCOMPARE(shape.boundingRect(), QRectF(95, 95, 30, 30));

        Shape dot;
        // Without any curve, the current point alone determines the rectangle.
        dot.impl()->m_currentPoint.reset(new Point({100, 50}));
        dot.updateBoundingRect({-1, -1, 10, 10});
        QCOMPARE(dot.boundingRect(), QRectF(95, 45, 10, 10));
    }

    void bytesBringEverythingBack()
    {
        Shape shape;
        shape.addPath(rectanglePath({0, 0, 10, 10}));
        shape.addPath(cubicPath());
        shape.setModeType(SelectModeType);
        shape.setVisualisationMode(true);
        const QSharedPointer<Impl> written = shape.impl();
        written->m_curves[2].m_flags = 3;
        written->m_selectedCurve = 2;
        written->m_controlSide = 1;
        written->m_pendingStartVector = {1.5, 2};
        written->m_currentPoint = written->m_curves.at(1).end();
        written->m_selectedPoints = {written->m_curves.at(4).end(), PointPtr(new Point({1, 1})),
                                     written->m_curves.at(0).start()};

        Shape copy;
        // The target already holds a curve, which loading has to replace rather than extend.
        copy.addPath(cubicPath());
        copy.deserialize(shape.serialize());
        const QSharedPointer<Impl> read = copy.impl();
        // Comparing the bytes also covers the fields that are not checked one by one below, such
        // as the pending vector.
        QCOMPARE(copy.serialize(), shape.serialize());
        compare(copy.toPath(), shape.toPath());
        QCOMPARE(copy.modeType(), SelectModeType);
        QVERIFY(copy.visualisationMode());
        QCOMPARE(read->m_curves.at(2).m_flags, 3);
        // Stored as the end of curve 1 and found as the start of curve 2: the sharing of points
        // survives, not just their positions.
        QCOMPARE(read->m_currentPoint, read->m_curves.at(2).start());
        // A selected point of no curve is not stored.
        QCOMPARE(read->m_selectedPoints,
                 (QList<PointPtr>{read->m_curves.at(4).end(), read->m_curves.at(0).start()}));
    }

    void bytesHaveTheirStoredForm()
    {
        Shape shape;
        shape.addPath(cubicPath());
        shape.impl()->m_currentPoint.reset(new Point({1, 1}));
        const QByteArray bytes = shape.serialize();
        // The length is given because the text contains zero bytes and would otherwise end at the
        // first one.
        QByteArray expected("\0"        // visualisation
                            "\0\0\0\2", // points
                            5);
        QCOMPARE(bytes.first(5), expected);
        // 1 + 4, two points, 4, one curve, then the fields of fixed size.
        QCOMPARE(bytes.size(),
                 5 + 2 * 16 + 4 + (4 + 4 + 16 + 16 + 4 + 1) + 4 + 4 + 4 + 16 + 4 + 32 + 4 + 32);
        // The current point is no end of a curve.
        QCOMPARE(bytes.mid(5 + 32 + 4 + 45, 4), QByteArray("\xff\xff\xff\xff", 4));
    }

    void damagedBytesDoNoHarm()
    {
        Shape shape;
        shape.addPath(rectanglePath({0, 0, 10, 10}));
        // Gives the bytes a selected point, so that its index can be damaged too.
        shape.impl()->m_selectedPoints = {shape.impl()->m_curves.at(0).start()};
        const QByteArray bytes = shape.serialize();
        QRandomGenerator random(3);
        QImage canvas(50, 50, QImage::Format_ARGB32_Premultiplied);
        for (int round = 0; round < 3000; ++round) {
            // Cuts the bytes at a random length, from nothing to the full size, and then
            // overwrites up to three of them.
            QByteArray damaged = bytes.first(random.bounded(int(bytes.size()) + 1));
            for (int i = random.bounded(4); i > 0 && !damaged.isEmpty(); --i)
                damaged[random.bounded(int(damaged.size()))] = char(random.bounded(256));
            Shape read;
            read.deserialize(damaged);
            // Nothing is compared from here on. The calls use the indexes and points that were
            // read, and the test passes if none of them crashes or hangs.
            read.hasItemInside({0, 0, 10, 10});
            QPainter painter(&canvas);
            read.paint(&painter, nullptr, nullptr);
            read.removeSelectedPoints();
            read.removeSelectedCurve();
        }
    }

    void handlesGoToTheChordAndBack()
    {
        Shape shape;
        QPainterPath path;
        path.lineTo(30, 0);
        shape.addPath(path);
        // No curve is selected yet, so this has no effect on the line.
        shape.showCtrlPoints();
        const Curve& curve = shape.impl()->m_curves.first();
        QCOMPARE(curve.startControlPoint(), QPointF(0, 0));
        shape.impl()->m_selectedCurve = 0;
        shape.showCtrlPoints();
        // The handles of a straight curve move to the thirds of its chord, 10 and 20 of 30, where
        // they can be told apart from the ends. Hiding puts them back onto the ends.
        QCOMPARE(curve.startControlPoint(), QPointF(10, 0));
        QCOMPARE(curve.endControlPoint(), QPointF(20, 0));
        shape.hideCtrlPoints();
        QCOMPARE(curve.startControlPoint(), QPointF(0, 0));
        QCOMPARE(curve.endControlPoint(), QPointF(30, 0));
    }

    void selectedPointsNeedNoSelectedCurve()
    {
        Shape shape;
        shape.addPath(rectanglePath({0, 0, 10, 10}));
        const QSharedPointer<Impl> impl = shape.impl();
        impl->m_selectedPoints = {impl->m_curves.at(0).start(), impl->m_curves.at(1).end()};
        shape.joinPoints();
        // Joining two opposite corners adds the diagonal as a fifth curve.
        QCOMPARE(impl->m_curves.size(), 5);
        impl->m_selectedCurve = -1;
        impl->m_selectedPoints = {impl->m_curves.at(0).start()};
        shape.removeSelectedPoints();
        // The corner is shared by two edges and the diagonal, so 5 - 3 curves remain, although no
        // curve is selected.
        QCOMPARE(impl->m_curves.size(), 2);
        QVERIFY(impl->m_selectedPoints.isEmpty());
    }

    void selectedPointsAreBlue()
    {
        Shape shape;
        shape.addPath(rectanglePath({10, 10, 20, 20}));
        shape.setShowBasePoints(true);
        shape.setModeType(SelectModeType);
        shape.setVisualisationMode(true);
        shape.impl()->m_selectedPoints = {shape.impl()->m_curves.at(0).start()};
        QImage canvas(40, 40, QImage::Format_ARGB32_Premultiplied);
        canvas.fill(Qt::white);
        QPainter painter(&canvas);
        shape.paint(&painter, nullptr, nullptr);
        // Painting has to be finished before the pixels are read.
        painter.end();
        // This pixel touches the selected corner at (10, 10). The one at (29, 29) touches the
        // opposite, unselected corner, whose equal red and blue mean that it has no tint.
        const QColor selected = canvas.pixelColor(9, 9);
        QVERIFY(selected.blue() > selected.red() + 50);
        const QColor other = canvas.pixelColor(29, 29);
        QCOMPARE(other.blue(), other.red());
    }

    void linesKeepTheirWidthAtEveryZoom()
    {
        const auto paintedPixels = [](double zoom) {
            Shape shape;
            QPainterPath path;
            // Dividing by the zoom puts the line on the same pixels each time, from (0, 20) to
            // (100, 20), so that only the pen's width could differ.
            path.moveTo(0, 20 / zoom);
            path.lineTo(100 / zoom, 20 / zoom);
            shape.addPath(path);
            QImage canvas(100, 40, QImage::Format_ARGB32_Premultiplied);
            canvas.fill(Qt::transparent);
            QPainter painter(&canvas);
            painter.scale(zoom, zoom);
            shape.paint(&painter, nullptr, nullptr);
            painter.end();
            int count = 0;
            // Counts the painted pixels in one column across the line. The line runs along the
            // border between rows 19 and 20, so two rows are touched.
            for (int y = 0; y < canvas.height(); ++y) count += canvas.pixelColor(50, y).alpha() > 0;
            return count;
        };
        QCOMPARE(paintedPixels(1), 2);
        QCOMPARE(paintedPixels(8), 2);
        QCOMPARE(paintedPixels(0.25), 2);
    }
};

static const TestCase<ShapeTest> shapeTest("ShapeTest");
#include "ShapeTest.moc"

/*
 * Plays mouse input into the edit and select modes and checks what it does to the shape's curves,
 * points and selection. A mode is built on the implementation object of a shape, so the tests act
 * through the mode and read the result from the shape. Much depends on whether two curve ends are
 * the same point object or merely lie at the same place, and many checks compare the pointers for
 * that reason. Where a gesture opens a menu, a MenuChoice created beforehand supplies the answer.
 */
#include "TestCase.h"

#include "MenuChoice.h"
#include "vector/EditMode.h"
#include "vector/SelectMode.h"

using namespace te_vector;

namespace {

void drag(Mode& mode, const QPointF& from, const QPointF& to,
          Qt::KeyboardModifiers modifiers = Qt::NoModifier)
{
    mode.mousePress(from, Qt::LeftButton, modifiers);
    // A press and release at one place sends no move, which is what makes it a click for the
    // modes.
    if (from != to) mode.mouseMove(to, Qt::LeftButton, modifiers);
    mode.mouseRelease(to, Qt::LeftButton, modifiers);
}

void click(Mode& mode, const QPointF& pos, Qt::KeyboardModifiers modifiers = Qt::NoModifier)
{
    drag(mode, pos, pos, modifiers);
}

QPainterPath square(double size)
{
    QPainterPath path;
    path.addRect(0, 0, size, size);
    return path;
}

} // namespace

class ShapeEditingTest : public QObject
{
    Q_OBJECT

private slots:
    void clicksDrawStraightLines()
    {
        Shape shape;
        EditMode mode(shape.impl());
        click(mode, {10, 10});
        // The first click merely sets the current point. A curve needs a second one.
        QVERIFY(shape.isEmpty());
        click(mode, {110, 10});
        const QList<Curve>& curves = shape.impl()->m_curves;
        QCOMPARE(curves.size(), 1);
        QCOMPARE(curves.first().m_flags, 2);
        QCOMPARE(curves.first().startControlPoint(), QPointF(10, 10));
        // The end is the very object held as current point, so the next click continues from it.
        QCOMPARE(curves.first().end(), shape.impl()->m_currentPoint);
    }

    void draggingPullsOutASmoothTangent()
    {
        Shape shape;
        EditMode mode(shape.impl());
        click(mode, {0, 0});
        // The pull of 30 to the right is mirrored about (100, 0): the curve that arrives gets its
        // end control at 70, the one that leaves gets its start control at 130. The latter does
        // not exist until the third click.
        drag(mode, {100, 0}, {130, 0});
        click(mode, {100, 100});
        const QList<Curve>& curves = shape.impl()->m_curves;
        QCOMPARE(curves.size(), 2);
        QCOMPARE(curves.at(0).endControlPoint(), QPointF(70, 0));
        QCOMPARE(curves.at(1).startControlPoint(), QPointF(130, 0));
    }

    void aNewFigureLeavesTheLastOneAlone()
    {
        Shape shape;
        shape.addPath(square(100));
        const QPainterPath before = shape.toPath();
        EditMode mode(shape.impl());
        // Pulling a tangent at the start of a new figure has no arriving curve to bend. The
        // square's last curve must not be taken for one, and the pull has to wait for the curve
        // drawn by the next click.
        drag(mode, {200, 200}, {230, 200});
        QCOMPARE(shape.toPath(), before);
        click(mode, {300, 300});
        QCOMPARE(shape.impl()->m_curves.last().startControlPoint(), QPointF(230, 200));
    }

    void otherButtonsOnlyAim()
    {
        Shape shape;
        shape.addPath(square(100));
        shape.impl()->m_selectedCurve = 0;
        shape.impl()->m_curves[0].m_flags = 3;
        EditMode mode(shape.impl());
        mode.mousePress({50, 50}, Qt::RightButton, Qt::NoModifier);
        mode.mouseRelease({50, 50}, Qt::RightButton, Qt::NoModifier);
        QCOMPARE(shape.impl()->m_curves.size(), 4);
        // The right button adds no curve, but takes 2 out of the selected curve's flags: 3 becomes
        // 1.
        QCOMPARE(shape.impl()->m_curves.at(0).m_flags, 1);
    }

    void releasingOnACurveSplitsIt()
    {
        Shape shape;
        shape.addPath(square(100));
        const QPainterPath before = shape.toPath();
        EditMode mode(shape.impl());
        click(mode, {0, 0});
        // The click lands on the square's top edge, which is curve 0.
        click(mode, {50, 0});
        const QSharedPointer<Impl> impl = shape.impl();
        QCOMPARE(impl->m_curves.size(), 5);
        // The second half is appended at the end of the list and becomes the selected curve, so
        // the two halves, 0 and 4, are not neighbours in the list. Both hold the new point.
        QCOMPARE(impl->m_selectedCurve, 4);
        QCOMPARE(impl->m_curves.at(4).m_flags, 1);
        QCOMPARE(impl->m_curves.at(0).end(), impl->m_currentPoint);
        QCOMPARE(impl->m_curves.at(4).start(), impl->m_currentPoint);
        // The place of the split is found approximately, hence the tolerance.
        QVERIFY(std::abs(impl->m_currentPoint->m_pos.x() - 50) < 1);
        QCOMPARE(shape.toPath().boundingRect(), before.boundingRect());
    }

    void droppedPointsMayBeJoined_data()
    {
        QTest::addColumn<QString>("answer");
        QTest::addColumn<bool>("joined");
        QTest::newRow("join") << "Join" << true;
        QTest::newRow("cancel") << "Cancel" << false;
    }
    void droppedPointsMayBeJoined()
    {
        QFETCH(QString, answer);
        QFETCH(bool, joined);
        Shape shape;
        QPainterPath path;
        // A path without a starting move begins at (0, 0).
        path.lineTo(100, 0);
        path.moveTo(0, 50);
        path.lineTo(100, 50);
        shape.addPath(path);
        const QList<Curve>& curves = shape.impl()->m_curves;
        EditMode mode(shape.impl());
        // Has to exist before the drag, because the menu opens while the drag is being handled.
        const MenuChoice choice(answer);
        // The drop misses the other line's end at (100, 0) by about 1.4 units, near enough to be
        // asked about.
        drag(mode, {100, 50}, {101, 1});
        QCOMPARE(curves.at(0).end() == curves.at(1).end(), joined);
        // When joined, the dragged point gives way to the place of the one that was there. When
        // cancelled, it stays where it was dropped.
        QCOMPARE(curves.at(1).end()->m_pos, joined ? QPointF(100, 0) : QPointF(101, 1));
        QCOMPARE(shape.impl()->m_currentPoint, curves.at(0).end());
    }

    void endsOfLinesJoinWhereTheyMeetExactly_data()
    {
        QTest::addColumn<QPointF>("from");
        QTest::addColumn<QPointF>("to");
        QTest::addColumn<int>("points");
        QTest::newRow("first point") << QPointF(0, 100) << QPointF(0, 0) << 5;
        QTest::newRow("another line") << QPointF(0, 100) << QPointF(200, 0) << 5;
        // A corner inside a line already has two curves, so dropping an end on it merges nothing
        // and the 6 points remain.
        QTest::newRow("in the middle") << QPointF(0, 100) << QPointF(100, 0) << 6;
        // Joining these would leave a curve whose start and end are one point.
        QTest::newRow("one curve's own ends") << QPointF(300, 0) << QPointF(200, 0) << 6;
    }
    void endsOfLinesJoinWhereTheyMeetExactly()
    {
        QFETCH(QPointF, from);
        QFETCH(QPointF, to);
        QPainterPath lines;
        lines.addPolygon(QPolygonF({{0, 0}, {100, 0}, {100, 100}, {0, 100}}));
        lines.addPolygon(QPolygonF({{200, 0}, {300, 0}}));
        Shape edited, selected;
        EditMode edit(edited.impl());
        SelectMode select(selected.impl());
        // Both modes have to follow the same rule, each on a shape of its own. No menu answer is
        // prepared here, as an exact meeting joins without a question.
        for (auto [shape, mode] :
             {std::pair<Shape*, Mode*>(&edited, &edit), {&selected, &select}}) {
            shape->addPath(lines);
            drag(*mode, from, to);
            QSet<const Point*> points;
            for (const Curve& curve : shape->impl()->m_curves)
                points << curve.start().data() << curve.end().data();
            QTEST(int(points.size()), "points");
        }
    }

    void aClosedLineIsFinished_data()
    {
        // The list is read in pairs, from and to, so a row needs an even number of points.
        QTest::addColumn<QList<QPointF>>("drags");
        QTest::addColumn<bool>("finished");
        const QPointF first(0, 0), corner(100, 0), last(0, 100), other(200, 0);
        const auto row = [](const char* name, const QList<QPointF>& drags, bool finished) {
            QTest::newRow(name) << drags << finished;
        };
        row("dropped on the first point", {last, first}, true);
        row("dropped beside it and joined", {last, {2, 2}}, true);
        row("a corner moved later", {last, first, corner, {120, 10}}, true);
        // Equal points make this a click, which picks the corner as current point, so the next
        // click draws from there. Moving the corner, as in the row above, does not.
        row("a corner clicked later", {last, first, corner, corner}, false);
        row("still open", {last, {0, 50}}, false);
        // The joined line still has two loose ends, so it can be continued.
        row("joined with another line", {last, other}, false);
    }
    void aClosedLineIsFinished()
    {
        QFETCH(QList<QPointF>, drags);
        QPainterPath lines;
        lines.addPolygon(QPolygonF({{0, 0}, {100, 0}, {100, 100}, {0, 100}}));
        lines.addPolygon(QPolygonF({{200, 0}, {300, 0}}));
        Shape shape;
        shape.addPath(lines);
        const qsizetype before = shape.impl()->m_curves.size();
        EditMode mode(shape.impl());
        const MenuChoice choice("Join");
        for (int i = 0; i < drags.size(); i += 2) drag(mode, drags.at(i), drags.at(i + 1));
        click(mode, {300, 300});
        // The click after the drags tells the two states apart: after a finished line it only
        // starts a new figure and the count stays at 4, otherwise it adds a curve from the current
        // point.
        QTEST(shape.impl()->m_curves.size() == before, "finished");
        click(mode, {400, 300});
        // In both cases the drawing goes on from the point just clicked.
        QCOMPARE(shape.impl()->m_curves.last().start()->m_pos, QPointF(300, 300));
    }

    /// A figure that is not the first one begins and ends with a point each, at the same place.
    void pointsThatLieTogetherStayApart()
    {
        Shape shape;
        shape.addPath(square(100));
        shape.addPath(square(100).translated(200, 0));
        const PointPtr begin = shape.impl()->m_curves.at(4).start();
        const PointPtr end = shape.impl()->m_curves.at(7).end();
        QCOMPARE(begin->m_pos, end->m_pos);
        EditMode edit(shape.impl());
        // Clicking on a place shared by two points must not merge them, in either mode.
        click(edit, {200, 0});
        SelectMode select(shape.impl());
        click(select, {200, 0});
        // The band encloses the whole second square, so both points at (200, 0) are selected and
        // have to move together in the next drag.
        drag(select, {180, -20}, {320, 120});
        drag(select, {200, 0}, {230, 30});
        QCOMPARE(end->m_pos, QPointF(230, 30));
        QCOMPARE(shape.impl()->m_curves.at(4).start(), begin);
        QCOMPARE(shape.impl()->m_curves.at(7).end(), end);
    }

    void aControlPointSnapsOntoItsPoint()
    {
        Shape shape;
        QPainterPath path;
        path.cubicTo(0, 50, 100, 50, 100, 0);
        shape.addPath(path);
        SelectMode mode(shape.impl());
        // The press is slightly off the control point at (0, 50), which is still grabbed and then
        // set to the mouse position itself, without keeping the offset.
        drag(mode, {1, 51}, {30, 60});
        const Curve& curve = shape.impl()->m_curves.first();
        QCOMPARE(curve.startControlPoint(), QPointF(30, 60));
        // Close to its own point at (0, 0) the control point snaps, leaving a vector of exactly
        // zero.
        drag(mode, {30, 60}, {3, 3});
        QCOMPARE(curve.m_startVector, QVector2D(0, 0));
        QCOMPARE(curve.endControlPoint(), QPointF(100, 50));
    }

    void aBandSelectsPointsAndDraggingMovesThem()
    {
        Shape shape;
        shape.addPath(square(100));
        SelectMode mode(shape.impl());
        mode.mousePress({-20, -20}, Qt::LeftButton, Qt::NoModifier);
        mode.mouseMove({120, 120}, Qt::LeftButton, Qt::NoModifier);
        QCOMPARE(mode.mouseRelease({120, 120}, Qt::LeftButton, Qt::NoModifier),
                 QRectF(-22, -22, 144, 144));
        QCOMPARE(shape.impl()->m_selectedPoints.size(), 4);

        // Grabbing one selected point moves the whole selection by (20, 10).
        drag(mode, {100, 100}, {120, 110});
        QCOMPARE(shape.toPath().boundingRect(), QRectF(20, 10, 100, 100));

        // With Control a click takes a selected point out of the selection. Without it, the click
        // makes that point the sole selection, and a click on empty ground clears it.
        click(mode, {20, 10}, Qt::ControlModifier);
        QCOMPARE(shape.impl()->m_selectedPoints.size(), 3);
        click(mode, {20, 10});
        QCOMPARE(shape.impl()->m_selectedPoints.size(), 1);
        click(mode, {300, 300});
        QVERIFY(shape.impl()->m_selectedPoints.isEmpty());
    }

    void draggingACurveMovesBothEnds()
    {
        Shape shape;
        shape.addPath(square(100));
        SelectMode mode(shape.impl());
        drag(mode, {50, 0}, {50, 30});
        // The top edge moves down by 30. The side edges share its points and become shorter, so
        // the height falls from 100 to 70.
        QCOMPARE(shape.toPath().boundingRect(), QRectF(0, 30, 100, 70));
    }

    void removingPointsGoesByTheirPlace()
    {
        Shape shape;
        shape.addPath(square(100));
        QPainterPath other;
        other.moveTo(100, 100);
        other.lineTo(200, 200);
        shape.addPath(other);
        EditMode mode(shape.impl());
        // This point belongs to no curve and matches by position alone. It removes two edges of
        // the square and the separate line starting at the same place, 5 - 3 = 2.
        mode.removePoints({PointPtr(new Point({100, 100}))});
        QCOMPARE(shape.impl()->m_curves.size(), 2);
        // The selection moves to the last curve that is left.
        QCOMPARE(shape.impl()->m_selectedCurve, 1);
        QCOMPARE(shape.boundingRect(), QRectF(-5, -5, 110, 110));
    }

    void theMenuJoinsTwoSelectedPoints()
    {
        Shape shape;
        shape.addPath(square(100));
        const QSharedPointer<Impl> impl = shape.impl();
        // Two opposite corners. Unlike "Join", which merges two points into one, this entry draws
        // a new curve between them, ending at the point selected second.
        impl->m_selectedPoints = {impl->m_curves.at(0).start(), impl->m_curves.at(2).start()};
        EditMode mode(impl);
        const MenuChoice choice("Join points");
        mode.showContextMenu({0, 0});
        QCOMPARE(impl->m_curves.size(), 5);
        QCOMPARE(impl->m_curves.last().end(), impl->m_curves.at(2).start());
        QVERIFY(impl->m_selectedPoints.isEmpty());
    }
};

static const TestCase<ShapeEditingTest> shapeEditingTest("ShapeEditingTest");
#include "ShapeEditingTest.moc"

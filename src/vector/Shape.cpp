/*
 * Holds, draws, edits and stores a figure of bezier curves as a graphics item. The curves, the
 * selection and the current point live in an Impl shared with the two modes; mouse events go to
 * the mode in force, and the rectangle it returns decides whether the bounding box is fitted
 * again. Painting compares the curves with a cached outline, rebuilds it through Graph if they
 * differ, and draws lines and marks in device pixels. The byte form refers to points by number, so
 * curves that share a point still share it after reading.
 */
#include "vector/Shape.h"

#include "hv_utils/PathShift.h"
#include "hv_utils/hvu_rounding.h"
#include "hv_utils/hvu_stream.h"
#include "vector/EditMode.h"
#include "vector/Graph.h"
#include "vector/SelectMode.h"

#include <QGraphicsSceneMouseEvent>
#include <QPainter>

#include <array>
#include <limits>

namespace te_vector {

namespace {

/// The outer square of a drawn point.
constexpr int FIGIRE_SIZE = 5;
constexpr QColor Grey(128, 128, 128);
constexpr QColor SelectPointColor(0, 0, 255, 128);

/// Nothing that the program draws lies further out; damaged bytes hold any number.
constexpr double LARGEST_COORDINATE = 1e9;

// NaN fails the comparison and infinity exceeds the limit, so neither counts as usable.
bool isUsable(double value)
{
    return std::abs(value) <= LARGEST_COORDINATE;
}
bool isUsable(const QVector2D& vector)
{
    return isUsable(vector.x()) && isUsable(vector.y());
}

// Width 0 makes a cosmetic pen: one device pixel wide under any transform.
QPen hairline(const QColor& color, Qt::PenStyle style = Qt::SolidLine)
{
    return QPen(color, 0, style);
}

/// Draws points as three nested squares: grey outside, then two colours that tell what it is.
/// Shapes have thousands of points, so the mark is painted once.
class PointMark
{
public:
    // The image is 6 by 6 pixels, the middle square 4 by 4 and the inner one 2 by 2. The first
    // fill covers every pixel, which matters because a new QImage holds uninitialized data. The
    // veil is blended over the finished mark; the transparent default leaves it unchanged.
    PointMark(const QColor& middle, const QColor& inner, const QColor& veil = Qt::transparent)
        : m_image(FIGIRE_SIZE + 1, FIGIRE_SIZE + 1, QImage::Format_ARGB32_Premultiplied)
    {
        QPainter painter(&m_image);
        painter.fillRect(m_image.rect(), Grey);
        painter.fillRect(m_image.rect().adjusted(1, 1, -1, -1), middle);
        painter.fillRect(m_image.rect().adjusted(2, 2, -2, -2), inner);
        painter.fillRect(m_image.rect(), veil);
    }
    void draw(QPainter* painter, const QPointF& position) const
    {
        // For a rounded position of 100 the image covers pixels 98 to 103, which puts the inner
        // square on 100 and 101.
        painter->drawImage(HVUtils::toPoint4(position) - QPoint(2, 2), m_image);
    }

private:
    QImage m_image;
};

// The box around the bounding rectangles of all curves, or a null rectangle without curves.
// QRectF::united would skip a rectangle of zero width and height; taking minimum and maximum from
// infinity also counts a curve shrunk to one spot.
QRectF controlPolygonBox(const QList<Curve>& curves)
{
    if (curves.isEmpty()) return {};
    constexpr double infinity = std::numeric_limits<double>::infinity();
    double left = infinity, top = infinity, right = -infinity, bottom = -infinity;
    for (const Curve& curve : curves) {
        const QRectF box = curve.boundingRect();
        left = std::min(left, box.left());
        top = std::min(top, box.top());
        right = std::max(right, box.right());
        bottom = std::max(bottom, box.bottom());
    }
    return {QPointF(left, top), QPointF(right, bottom)};
}

/// What decides the outline of a curve: which points it holds, where they lie, its vectors.
struct CurveGeometry
{
    // The addresses belong here because Path joins curves by point object: joining or separating
    // two points at the same spot changes the outline but no coordinate.
    explicit CurveGeometry(const Curve& curve)
        : ends{curve.start().data(), curve.end().data()}
        , numbers{curve.start()->m_pos.x(), curve.start()->m_pos.y(), curve.end()->m_pos.x(),
                  curve.end()->m_pos.y(),   curve.m_startVector.x(),  curve.m_startVector.y(),
                  curve.m_endVector.x(),    curve.m_endVector.y()}
    {
    }
    bool operator==(const CurveGeometry&) const = default;

    std::array<const Point*, 2> ends;
    std::array<double, 8> numbers;
};

/// The points that curves start or end with, each once, in the order of their first appearance, so
/// that equal shapes give equal bytes. Number 0 stands for no point.
class PointTable
{
public:
    explicit PointTable(const QList<Curve>& curves)
    {
        for (const Curve& curve : curves) {
            add(curve.start().data());
            add(curve.end().data());
        }
    }
    const QList<const Point*>& points() const { return m_points; }
    /// -1 for a point of no curve.
    int numberOf(const PointPtr& point) const
    {
        // Reading turns both special values back into a null pointer: 0 is the null entry of its
        // table, and -1 lies outside it.
        return point ? m_numbers.value(point.data(), -1) : 0;
    }

private:
    void add(const Point* point)
    {
        // The number is the size after appending, so it starts at 1: curves A to B and B to C give
        // A 1, B 2 and C 3.
        if (m_numbers.contains(point)) return;
        m_points.append(point);
        m_numbers.insert(point, int(m_points.size()));
    }

    QList<const Point*> m_points;
    QHash<const Point*, int> m_numbers;
};

} // namespace

/// The outline as it was last drawn. Building it sorts all curves, so it is kept until one of them
/// differs, and its form on screen as long as the view stays.
struct Shape::Outline
{
    bool isOf(const QList<Curve>& curves) const
    {
        // With both end iterators given, std::equal also compares the lengths, so an added or
        // removed curve makes the outline stale too.
        return std::equal(curves.begin(), curves.end(), geometry.begin(), geometry.end(),
                          [](const Curve& curve, const CurveGeometry& known) {
                              return CurveGeometry(curve) == known;
                          });
    }
    void build(const QList<Curve>& curves);
    void show(const QTransform& toDevice);

    std::vector<CurveGeometry> geometry;
    QPainterPath path;

    // The two paths below hold for this transform only.
    QTransform transform;
    QPainterPath onScreen;
    QPainterPath beside;
};

void Shape::Outline::build(const QList<Curve>& curves)
{
    geometry.clear();
    geometry.reserve(curves.size());
    for (const Curve& curve : curves) geometry.emplace_back(curve);
    // An empty screen path forces show() to map again, even if the view has not changed.
    onScreen = QPainterPath();
    path = QPainterPath();
    // Where runs that turn the same way overlap, the winding rule keeps the area filled; the
    // default odd-even rule would leave a hole.
    path.setFillRule(Qt::WindingFill);

    Graph graph;
    graph.makePathes(curves);
    // Each run becomes one subpath: a single moveTo, then one cubic for each curve, which starts
    // where the last one ended.
    for (const Path& run : graph.pathes()) {
        path.moveTo(run.path().first().start()->m_pos);
        for (const Curve& curve : run.path())
            path.cubicTo(curve.startControlPoint(), curve.endControlPoint(), curve.end()->m_pos);
    }
}

void Shape::Outline::show(const QTransform& toDevice)
{
    if (!onScreen.isEmpty() && transform == toDevice) return;
    transform = toDevice;
    // Mapping comes first, so the shift of 1.0 is measured on screen and does not grow with the
    // zoom.
    onScreen = toDevice.map(path);
    beside = PathShift::shift(onScreen, 1.0);
}

QRectF Impl::hitSquare(const QPointF& pos) const
{
    // With a reach of 5, a press at (100, 100) covers 95 to 105 on both axes.
    return {pos.x() - m_reach, pos.y() - m_reach, 2 * m_reach, 2 * m_reach};
}

Curve* Impl::selectedCurve()
{
    const bool valid = m_selectedCurve >= 0 && m_selectedCurve < m_curves.size();
    // The pointer leads into the list and may dangle once curves are added or removed, so fetch it
    // anew after such a change.
    return valid ? &m_curves[m_selectedCurve] : nullptr;
}

Shape::Shape()
    : m_impl(new Impl)
{
    m_impl->m_owner = this;
    m_modes.insert(EditModeType, new EditMode(m_impl));
    m_modes.insert(SelectModeType, new SelectMode(m_impl));
}

Shape::~Shape()
{
    // impl() hands out shared pointers, so the data can outlive the shape; its holders then find a
    // null owner. The map has plain pointers, so the modes are deleted by hand.
    m_impl->m_owner = nullptr;
    qDeleteAll(m_modes);
}

EditMode* Shape::editMode() const
{
    // The cast holds because the constructor files an EditMode under this key.
    return static_cast<EditMode*>(m_modes.value(EditModeType));
}

bool Shape::isEmpty() const
{
    return m_impl->m_curves.isEmpty();
}

// Appends the path's elements as curves. A move adds a placeholder curve, and fresh tells the next
// segment to fill that one instead of appending. Moving to (0, 0) with lines to (10, 0) and (10,
// 10) thus gives two curves, the second starting with the very point object that ends the first.
void Shape::addPath(const QPainterPath& path)
{
    QList<Curve>& curves = m_impl->m_curves;
    bool fresh = false;
    QPointF secondControl;
    bool firstData = true;

    const int last = path.elementCount() - 1;
    // Only the path's last element can close the shape's first figure onto its start.
    const auto endPoint = [&](int index, const QPointF& position) {
        const PointPtr& start = curves.first().start();
        // Handing out the start object itself closes the figure, since an equal position in a new
        // point would not join the curves.
        return index == last && isSamePosition(position, start->m_pos)
                   ? start
                   : PointPtr(new Point(position));
    };
    for (int i = 0; i <= last; ++i) {
        const QPainterPath::Element element = path.elementAt(i);
        const QPointF position = element;
        switch (element.type) {
        case QPainterPath::MoveToElement:
            curves.append(Curve(PointPtr(new Point(position)), PointPtr(new Point(position)),
                                QVector2D(), QVector2D()));
            fresh = true;
            break;
        case QPainterPath::LineToElement: {
            const PointPtr end = endPoint(i, position);
            if (fresh) {
                curves.last().setEnd(end);
            } else {
                curves.append(Curve(curves.last().end(), end, QVector2D(), QVector2D()));
            }
            fresh = false;
            break;
        }
        case QPainterPath::CurveToElement:
            if (!fresh) {
                const PointPtr start = curves.last().end();
                // Both ends are the previous end point until the second data element brings the
                // real one.
                curves.append(Curve(start, start, QVector2D(), QVector2D()));
            }
            curves.last().setStartControlFromPoint(position);
            fresh = false;
            break;
        case QPainterPath::CurveToDataElement:
            // A cubic arrives as three elements: first control point, second control point, end.
            // The second control point is held back until the curve has its end, and firstData
            // tells the two data elements apart.
            if (firstData) {
                secondControl = position;
            } else {
                curves.last().setEnd(endPoint(i, position));
                curves.last().setEndControlFromPoint(secondControl);
            }
            firstData = !firstData;
            break;
        }
    }
    uniteWithCurves();
}

Shape::Outline& Shape::outline() const
{
    const bool isFirst = !m_outline;
    if (isFirst) m_outline = std::make_unique<Outline>();
    // A new outline has no geometry and would pass for that of an empty shape; isFirst forces the
    // build, which also sets the fill rule.
    if (isFirst || !m_outline->isOf(m_impl->m_curves)) m_outline->build(m_impl->m_curves);
    return *m_outline;
}

QPainterPath Shape::toPath() const
{
    return outline().path;
}

bool Shape::hasItemInside(const QRectF& sceneRect) const
{
    // If the item is rotated, the mapped rectangle is a polygon, and its bounding box, which
    // reaches further, is what gets tested.
    const QRectF rect = mapFromScene(sceneRect).boundingRect();
    const QList<Curve>& curves = m_impl->m_curves;
    return std::any_of(curves.begin(), curves.end(),
                       [&rect](const Curve& curve) { return curve.hasPoint(rect) != 0; });
}

// Writes the fields in exactly the order and with the types that deserialize() reads, so a change
// in one needs the same change in the other. Points come first, because curves, current point and
// selection refer to them by number.
QByteArray Shape::serialize() const
{
    QByteArray bytes;
    HVUtils::OutStream stream(&bytes);
    const PointTable table(m_impl->m_curves);

    stream << m_visualisationMode << int(table.points().size());
    for (const Point* point : table.points()) stream << point->m_pos.x() << point->m_pos.y();

    stream << int(m_impl->m_curves.size());
    for (const Curve& curve : std::as_const(m_impl->m_curves))
        stream << table.numberOf(curve.start()) << table.numberOf(curve.end())
               << curve.m_startVector << curve.m_endVector << curve.m_flags << curve.m_updated;

    stream << table.numberOf(m_impl->m_currentPoint) << m_impl->m_selectedCurve
           << m_impl->m_controlSide << m_impl->m_pendingStartVector;

    QList<int> selected;
    // Selected points that no curve holds have no number and are dropped, so the count is written
    // after this filter.
    for (const PointPtr& point : std::as_const(m_impl->m_selectedPoints))
        if (table.numberOf(point) > 0) selected.append(table.numberOf(point));
    stream << int(selected.size());
    for (int number : std::as_const(selected)) stream << number;

    stream << m_impl->m_selectionRect << int(m_modeType) << m_affectedArea;
    return bytes;
}

void Shape::deserialize(const QByteArray& bytes)
{
    Impl& impl = *m_impl;
    impl.m_curves.clear();
    impl.m_selectedPoints.clear();
    impl.m_selectedCurve = -1;
    impl.m_currentPoint.reset();
    impl.m_selectionRect = QRectF();

    // Damaged bytes give any count and any number: reading stops with the data, and what names no
    // usable point is left out.
    HVUtils::InStream stream(bytes);
    const auto good = [&stream] { return stream.status() == QDataStream::Ok; };
    int count = 0;
    stream >> m_visualisationMode >> count;
    // The null entry at index 0 makes the stored numbers, which start at 1, valid indexes.
    QList<PointPtr> table{PointPtr()};
    // A huge count does no harm by itself: the loop ends after the first read that fails.
    for (int i = 0; i < count && good(); ++i) {
        double x = 0, y = 0;
        stream >> x >> y;
        // An unusable point still takes its place as a null entry. If point 2 of 3 is bad, number
        // 3 goes on naming the third.
        table.append(isUsable(x) && isUsable(y) ? PointPtr(new Point({x, y})) : PointPtr());
    }

    count = 0;
    stream >> count;
    for (int i = 0; i < count && good(); ++i) {
        Curve curve;
        int start = 0, end = 0;
        stream >> start >> end >> curve.m_startVector >> curve.m_endVector >> curve.m_flags >>
            curve.m_updated;
        // value() returns a null pointer for a number outside the table, so the test below also
        // catches wrong numbers.
        curve.setStart(table.value(start));
        curve.setEnd(table.value(end));
        if (good() && curve.start() && curve.end() && isUsable(curve.m_startVector) &&
            isUsable(curve.m_endVector))
            impl.m_curves.append(curve);
    }

    int current = 0;
    // The index of the selected curve is stored as read; selectedCurve() checks its range at each
    // use.
    stream >> current >> impl.m_selectedCurve >> impl.m_controlSide >> impl.m_pendingStartVector;
    impl.m_currentPoint = table.value(current);
    if (!isUsable(impl.m_pendingStartVector)) impl.m_pendingStartVector = QVector2D();

    count = 0;
    stream >> count;
    for (int i = 0; i < count && good(); ++i) {
        int number = 0;
        stream >> number;
        if (const PointPtr point = table.value(number)) impl.m_selectedPoints.append(point);
    }

    int mode = EditModeType;
    stream >> impl.m_selectionRect >> mode >> m_affectedArea;
    // Any number other than that of the select mode falls back to editing, so m_modes has an entry
    // for the result.
    m_modeType = mode == SelectModeType ? SelectModeType : EditModeType;
    uniteWithCurves();
}

void Shape::setModeType(ModeType type)
{
    m_modeType = type;
    // Entering the edit mode changes the type alone; entering the select mode also resets its
    // target and repaints.
    if (type != SelectModeType) return;
    m_modes.value(SelectModeType)->setTarget(PointTarget);
    m_affectedArea = boundingRect();
    update(boundingRect());
}

void Shape::handleMouse(QGraphicsSceneMouseEvent* event, MouseStep step)
{
    if (Mode* mode = m_modes.value(m_modeType)) {
        // The step is a pointer to a Mode method, so press, move and release share this path.
        // Modes work in item coordinates, hence the mapping from the scene.
        m_affectedArea =
            (mode->*step)(mapFromScene(event->scenePos()), m_pressedButton, event->modifiers());
    }
    updateBoundingRect(m_affectedArea);
    update(boundingRect());
}

void Shape::mousePress(QGraphicsSceneMouseEvent* event)
{
    // Qt reports no button for move events, so the one from the press is kept for the moves and
    // the release.
    m_pressedButton = event->button();
    handleMouse(event, &Mode::mousePress);
}

void Shape::mouseMove(QGraphicsSceneMouseEvent* event)
{
    handleMouse(event, &Mode::mouseMove);
}

void Shape::mouseRelease(QGraphicsSceneMouseEvent* event)
{
    handleMouse(event, &Mode::mouseRelease);
}

void Shape::updateBoundingRect(const QRectF& rect)
{
    // QRectF never contains a null rectangle, so a mode that returns one causes a new fit. That
    // fit follows the curves and not the argument, and it can also shrink the box.
    if (m_boundingRect.contains(rect)) return;
    // Qt needs this call before the bounding rectangle changes, or the scene's index goes stale.
    prepareGeometryChange();
    QRectF box = controlPolygonBox(m_impl->m_curves);
    // Before the first curve exists, the current point alone sets the box: at (30, 40) it runs
    // from (25, 35) to (35, 45).
    if (m_impl->m_curves.isEmpty() && m_impl->m_currentPoint)
        box.moveTopLeft(m_impl->m_currentPoint->m_pos);
    m_boundingRect = box.adjusted(-5, -5, 5, 5);
}

void Shape::uniteWithCurves()
{
    if (m_impl->m_curves.isEmpty()) return;
    prepareGeometryChange();
    // Only grows the box, unlike updateBoundingRect(). The margin also gives a curve at a single
    // spot a size, since uniting would ignore a null rectangle.
    m_boundingRect |= controlPolygonBox(m_impl->m_curves).adjusted(-5, -5, 5, 5);
}

void Shape::beginNewLine()
{
    m_impl->m_currentPoint.reset();
    m_impl->m_pendingStartVector = QVector2D();
}

void Shape::removeSelectedCurve()
{
    if (!m_impl->selectedCurve()) return;
    editMode()->removeCurve(m_impl->m_selectedCurve);
    update(boundingRect());
}

void Shape::joinPoints()
{
    // The copy keeps both points alive and in order, whatever joining does to the shared
    // selection. Only the first two selected points are joined.
    const QList<PointPtr> selected = m_impl->m_selectedPoints;
    if (selected.size() < 2) return;
    editMode()->joinPoints(selected.at(0), selected.at(1));
    update(boundingRect());
}

void Shape::removeSelectedPoints()
{
    if (m_impl->m_selectedPoints.isEmpty()) return;
    editMode()->removePoints(m_impl->m_selectedPoints);
    // The shared pointers would otherwise keep the removed points alive and have them drawn as
    // selected.
    m_impl->m_selectedPoints.clear();
    update(boundingRect());
}

void Shape::hideCtrlPoints()
{
    Curve* curve = m_impl->selectedCurve();
    if (!curve) return;
    // A cubic whose control points lie on its ends is a straight line.
    curve->setStartControlFromPoint(curve->start()->m_pos);
    curve->setEndControlFromPoint(curve->end()->m_pos);
    update(boundingRect());
}

void Shape::showCtrlPoints()
{
    Curve* curve = m_impl->selectedCurve();
    if (!curve) return;
    // Control points at one and two thirds of the chord leave the line straight: from (0, 0) to
    // (30, 0) they lie at (10, 0) and (20, 0).
    const QPointF third = (curve->end()->m_pos - curve->start()->m_pos) / 3;
    curve->setStartControlFromPoint(curve->start()->m_pos + third);
    curve->setEndControlFromPoint(curve->end()->m_pos - third);
    // The curve is still straight: without handles nobody would see what changed.
    curve->m_flags |= Curve::ControlPointsShown;
    update(boundingRect());
}

void Shape::setShowBasePoints(bool on)
{
    for (Curve& curve : m_impl->m_curves)
        curve.m_flags =
            on ? curve.m_flags | Curve::BasePointsShown : curve.m_flags & ~Curve::BasePointsShown;
}

/// Handles show with the curve that is worked on, whatever is asked here.
void Shape::setShowControlPoints(bool) {}

void Shape::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*)
{
    // Taken before the painter's transform is reset, since the outline and all marks are mapped
    // with it by hand.
    const QTransform toDevice = painter->worldTransform();
    Outline& shown = outline();
    shown.show(toDevice);

    // Marks and lines keep their size at every zoom, so they are drawn in device pixels.
    painter->save();
    painter->setWorldTransform(QTransform());
    painter->setPen(hairline(Qt::darkGray));
    painter->drawPath(shown.onScreen);
    painter->setPen(hairline(Qt::lightGray));
    painter->drawPath(shown.beside);
    painter->setRenderHint(QPainter::Antialiasing, false);
    drawMarks(painter, toDevice);
    // A stored shape keeps what was selected in it, but only the one being edited shows that.
    const bool selecting = m_visualisationMode && m_modeType == SelectModeType;
    const bool drawing = m_visualisationMode && m_modeType == EditModeType;
    if (selecting) drawSelectedPoints(painter, toDevice);
    if (drawing) drawCurrentPoint(painter, toDevice);
    // Brings back item coordinates, in which the selection band is kept; it is therefore drawn
    // after this call and the marks before it.
    painter->restore();
    if (selecting) drawSelectedRect(painter);
}

// Draws the end points of each curve and, if its flags ask for them, the handles. A curve that
// hides its base points shows no handles either.
void Shape::drawMarks(QPainter* painter, const QTransform& toDevice) const
{
    const PointMark mark(Qt::black, Qt::white);
    const auto drawHandle = [&](const QPointF& point, const QPointF& control) {
        const QLineF line(toDevice.map(point), toDevice.map(control));
        painter->setPen(hairline(Qt::darkGray));
        painter->drawLine(line);
        painter->setPen(hairline(Qt::lightGray));
        painter->drawLine(PathShift::shiftLine(line, 1.0));
    };
    const Point* lastDrawn = nullptr;
    for (const Curve& curve : std::as_const(m_impl->m_curves)) {
        if (!(curve.m_flags & Curve::BasePointsShown)) continue;
        // Curves A to B and B to C share B, which was just painted as the end of the first, so
        // each mark is painted once.
        if (curve.start() != lastDrawn) mark.draw(painter, toDevice.map(curve.start()->m_pos));
        mark.draw(painter, toDevice.map(curve.end()->m_pos));
        lastDrawn = curve.end().data();
        if (!(curve.m_flags & Curve::ControlPointsShown)) continue;
        // The handle lines run over the end mark, so the next curve is made to paint the shared
        // point again on top.
        lastDrawn = nullptr;
        drawHandle(curve.start()->m_pos, curve.startControlPoint());
        drawHandle(curve.end()->m_pos, curve.endControlPoint());
        mark.draw(painter, toDevice.map(curve.startControlPoint()));
        mark.draw(painter, toDevice.map(curve.endControlPoint()));
    }
}

void Shape::drawSelectedPoints(QPainter* painter, const QTransform& toDevice) const
{
    // The veil tints the whole mark with the half transparent selection colour.
    const PointMark mark(Qt::white, Qt::black, SelectPointColor);
    for (const PointPtr& point : std::as_const(m_impl->m_selectedPoints))
        mark.draw(painter, toDevice.map(point->m_pos));
}

void Shape::drawCurrentPoint(QPainter* painter, const QTransform& toDevice) const
{
    if (!m_impl->m_currentPoint) return;
    PointMark(Qt::white, Qt::black).draw(painter, toDevice.map(m_impl->m_currentPoint->m_pos));
}

void Shape::drawSelectedRect(QPainter* painter) const
{
    const QRectF band = m_impl->m_selectionRect;
    // Also skips the null rectangle that the end of a band selection leaves behind.
    if (band.width() <= 0 || band.height() <= 0) return;
    painter->setPen(hairline(SelectPointColor, Qt::DotLine));
    painter->drawRect(band.adjusted(1, 1, -1, -1));
}

} // namespace te_vector

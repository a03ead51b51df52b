#include "tools/transform/ScaleTransformTool.h"

#include "hv_utils/hvu_transform.h"

#include <QLineF>

namespace {

/// How far around the frame's lines the handles reach, in pixels of the screen; less on a small
/// frame.
constexpr double WIDE = 10;
constexpr double NARROW = 4;

/// The corners that follow each handle along x and along y, counted from the top left one,
/// clockwise.
struct Follows
{
    std::array<bool, 4> x;
    std::array<bool, 4> y;
};
constexpr Follows FOLLOWS[] = {
    {{true, false, false, true}, {true, true, false, false}},   // TopLeft
    {{false, true, true, false}, {true, true, false, false}},   // TopRight
    {{false, true, true, false}, {false, false, true, true}},   // BottomRight
    {{true, false, false, true}, {false, false, true, true}},   // BottomLeft
    {{false, false, false, false}, {true, true, false, false}}, // Top
    {{false, false, false, false}, {false, false, true, true}}, // Bottom
    {{true, false, false, true}, {false, false, false, false}}, // Left
    {{false, true, true, false}, {false, false, false, false}}, // Right
};

using Cursor = TransformCursorBuilder;
constexpr Cursor::CursorId CURSORS[] = {
    Cursor::Default,     Cursor::Center,     Cursor::TopLeft,   Cursor::TopRight,
    Cursor::BottomRight, Cursor::BottomLeft, Cursor::TopBottom, Cursor::TopBottom,
    Cursor::LeftRight,   Cursor::LeftRight,  Cursor::Default,
};
/// By the direction from the centre, in sixteen parts counter-clockwise from the right.
constexpr Cursor::CursorId ROTATION_CURSORS[] = {
    Cursor::RotateRight,  Cursor::RotateTopRight,   Cursor::RotateTop,         Cursor::RotateTop,
    Cursor::RotateTop,    Cursor::RotateTop,        Cursor::RotateTopLeft,     Cursor::RotateLeft,
    Cursor::RotateLeft,   Cursor::RotateBottomLeft, Cursor::RotateBottom,      Cursor::RotateBottom,
    Cursor::RotateBottom, Cursor::RotateBottom,     Cursor::RotateBottomRight, Cursor::RotateRight,
};

} // namespace

ScaleTransformTool::ScaleTransformTool(QObject* parent)
    : TransformTool(parent)
    , m_centreItem(addHandle("transform_center"))
{
    for (TransformItem*& handle : m_handles) handle = addHandle("transform_control_point");
}

void ScaleTransformTool::reset()
{
    m_source = QRectF();
    m_target.clear();
    m_ownCentre.reset();
    m_pressedItem = None;
}

void ScaleTransformTool::initializeControls(const QPolygonF& corners)
{
    m_source = corners.boundingRect();
    m_target = TransformTool::corners(m_source);
}

QTransform ScaleTransformTool::transform() const
{
    if (m_target.isEmpty() || m_source.isEmpty()) return {};
    const QPointF right = (m_target[1] - m_target[0]) / m_source.width();
    const QPointF down = (m_target[3] - m_target[0]) / m_source.height();
    const QTransform way =
        QTransform::fromTranslate(-m_source.x(), -m_source.y()) *
        QTransform(right.x(), right.y(), down.x(), down.y(), m_target[0].x(), m_target[0].y());
    // A frame without any width left stands for nothing.
    return way.isInvertible() ? way : QTransform();
}

QPointF ScaleTransformTool::centre() const
{
    return m_ownCentre.value_or(transform().map(m_source.center()));
}

void ScaleTransformTool::updateControls()
{
    const QRectF box = frame().boundingRect();
    const QPointF middle = box.center();
    const QPointF places[] = {box.topLeft(),
                              box.topRight(),
                              box.bottomRight(),
                              box.bottomLeft(),
                              {middle.x(), box.top()},
                              {middle.x(), box.bottom()},
                              {box.left(), middle.y()},
                              {box.right(), middle.y()}};
    for (size_t i = 0; i < m_handles.size(); ++i) m_handles[i]->setPos(places[i]);
    m_centreItem->setPos(centre());
}

ScaleTransformTool::ItemId ScaleTransformTool::nearestItem(const QPointF& point) const
{
    const QRectF box = frame().boundingRect();
    const QPointF corner = onScreen(box.topLeft()), end = onScreen(box.bottomRight());
    const double width = end.x() - corner.x(), height = end.y() - corner.y();
    if (m_target.isEmpty() || width + height <= 0) return None;
    const double reach = 2 * width + height > 4 * 4 * WIDE ? WIDE : NARROW;
    const QPointF pos = onScreen(point), toCentre = pos - onScreen(centre());
    const double smaller = std::min(width, height);
    // On the smallest frames there must be room to move them.
    if (smaller > 4 * reach && std::max(std::abs(toCentre.x()), std::abs(toCentre.y())) <= reach)
        return Centre;

    const double inner = std::min(reach, smaller / 4);
    // How far inside each edge the pointer is.
    const double left = pos.x() - corner.x(), right = end.x() - pos.x();
    const double top = pos.y() - corner.y(), bottom = end.y() - pos.y();
    const double nearest = std::min({left, right, top, bottom});
    if (nearest < -reach) return Outside;
    if (nearest <= inner) {
        const bool atLeft = left <= inner, atRight = !atLeft && right <= inner;
        if (top <= inner) return atLeft ? TopLeft : atRight ? TopRight : Top;
        if (bottom <= inner) return atLeft ? BottomLeft : atRight ? BottomRight : Bottom;
        return atLeft ? Left : Right;
    }
    // A frame as large as the canvas has little outside: a ring within it turns, too. A small one
    // is there to be moved.
    return nearest <= std::min(smaller / 8, 6 * reach) ? Outside : Inside;
}

TransformCursorBuilder::CursorId ScaleTransformTool::cursorAt(const QPointF& point) const
{
    const ItemId item = nearestItem(point);
    if (item != Outside) return CURSORS[item];
    constexpr double PART = 360.0 / std::size(ROTATION_CURSORS);
    const int part = int(QLineF(centre(), point).angle() / PART);
    return ROTATION_CURSORS[size_t(part) % std::size(ROTATION_CURSORS)];
}

void ScaleTransformTool::press(const QPointF& point)
{
    m_pressedItem = nearestItem(point);
    m_lastPoint = point;
}

void ScaleTransformTool::drag(const QPointF& point)
{
    const QPointF from = std::exchange(m_lastPoint, point);
    if (m_pressedItem == None || m_target.isEmpty() || from == point) return;
    if (m_pressedItem == Centre) {
        m_ownCentre = centre() + point - from;
    } else if (m_pressedItem == Outside) {
        rotate(from, point);
    } else if (m_pressedItem == Inside) {
        if (m_ownCentre) *m_ownCentre += point - from;
        m_target.translate(point - from);
    } else {
        moveItem(m_pressedItem, point - from);
    }
    showChange();
}

void ScaleTransformTool::release(const QPointF& point)
{
    drag(point);
    m_pressedItem = None;
}

void ScaleTransformTool::moveItem(ItemId item, const QPointF& way)
{
    // The handles keep their roles on screen after the picture was turned or mirrored.
    const QPointF corner = frame().boundingRect().topLeft();
    int first = 0;
    for (int i = 1; i < m_target.size(); ++i)
        if (QLineF(corner, m_target[i]).length() <= QLineF(corner, m_target[first]).length())
            first = i;
    const auto& [x, y] = FOLLOWS[item - TopLeft];
    for (int i = 0; i < 4; ++i)
        m_target[(first + i) % 4] += QPointF(x[i] ? way.x() : 0, y[i] ? way.y() : 0);
}

void ScaleTransformTool::rotate(const QPointF& from, const QPointF& to)
{
    const QPointF middle = centre();
    const double angle = QLineF(middle, to).angleTo(QLineF(middle, from));
    m_target = HVUtils::about(middle, QTransform().rotate(angle)).map(m_target);
}

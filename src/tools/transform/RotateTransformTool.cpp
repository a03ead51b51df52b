#include "tools/transform/RotateTransformTool.h"

#include "hv_utils/hvu_transform.h"
#include "tools/PaintMouseEvent.h"

#include <QLineF>

namespace {

constexpr QColor START_COLOR(192, 32, 32);
constexpr QColor COLOR(32, 32, 192);
constexpr int LABEL_SIZE = 12;

/// About a point; right angles are exact.
QTransform turn(const QPointF& pivot, double angle)
{
    return HVUtils::about(pivot, QTransform().rotate(angle));
}

/// A quarter turn that ends at the canvas's corner.
QTransform quarterTurn(const QRectF& canvas, double angle)
{
    const QTransform way = turn(canvas.center(), angle);
    const QPointF corner = way.mapRect(canvas).topLeft();
    return way * QTransform::fromTranslate(canvas.x() - corner.x(), canvas.y() - corner.y());
}

} // namespace

RotateTransformTool::RotateTransformTool(QObject* parent)
    : TransformTool(parent)
    , m_centre(addHandle("transform_center"))
    , m_startArm(addItem(new TransformItem(QLineF())))
    , m_arm(addItem(new TransformItem(QLineF())))
    , m_label(addItem(new TransformItem(QString())))
{
    m_startArm->setPen(START_COLOR);
    m_arm->setPen(COLOR);
    m_label->setPen(START_COLOR);
    QFont font;
    font.setPixelSize(LABEL_SIZE);
    m_label->setFont(font);

    addCanvasAction(tr("Rotate 180"), nullptr, [this] { rotateCanvas180(); });
    addCanvasAction(tr("Rotate 90 Left"), nullptr, [this] { rotateCanvas90Left(); });
    addCanvasAction(tr("Rotate 90 Right"), nullptr, [this] { rotateCanvas90Right(); });
    for (const char* picture : {"mirror_horizontal_on_point", "mirror_vertical_on_point"})
        addButton(tr("Turn by 180"), picture, [this] { rotate180(); });
}

void RotateTransformTool::reset()
{
    m_pivot = m_start = m_point = QPointF();
    m_isMovingPivot = m_isUpsideDown = false;
}

void RotateTransformTool::initializeControls(const QPolygonF& corners)
{
    m_pivot = m_start = m_point = corners.boundingRect().center();
}

double RotateTransformTool::angle() const
{
    if (m_start == m_pivot || m_point == m_pivot) return 0;
    const double angle = QLineF(m_pivot, m_point).angleTo(QLineF(m_pivot, m_start));
    return angle <= 180 ? angle : angle - 360;
}

QTransform RotateTransformTool::transform() const
{
    return turn(m_pivot, m_isUpsideDown ? 180 : angle());
}

void RotateTransformTool::updateControls()
{
    m_centre->setPos(m_pivot);
    m_startArm->setLine({m_pivot, m_start});
    m_arm->setLine({m_pivot, m_point});
    const bool isTurning = m_start != m_point;
    m_label->setText(isTurning ? QString::asprintf("%+3.1f", angle()) + QChar(0xB0) : QString());
    m_label->setPos(m_start);
}

TransformCursorBuilder::CursorId RotateTransformTool::cursorAt(const QPointF& point) const
{
    return isAt(point, m_pivot) ? TransformCursorBuilder::Center : TransformCursorBuilder::Default;
}

void RotateTransformTool::press(const QPointF& point)
{
    m_isMovingPivot = isAt(point, m_pivot);
    if (m_isMovingPivot) m_pivot = point;
    m_start = m_point = point;
    showChange();
}

void RotateTransformTool::drag(const QPointF& point)
{
    m_point = point;
    if (m_isMovingPivot) m_pivot = m_start = point;
    showChange();
}

void RotateTransformTool::release(const QPointF& point)
{
    drag(point);
    m_isMovingPivot = false;
}

/// Two quick turns are no wish to stop.
void RotateTransformTool::mouseDoubleClickEvent(PaintMouseEvent& event)
{
    event.accept();
}

void RotateTransformTool::rotate180()
{
    activate();
    m_isUpsideDown = true;
    preview();
    deactivate();
}

void RotateTransformTool::rotateCanvas180()
{
    changeCanvas([](const QRectF& canvas) { return turn(canvas.center(), 180); });
}

void RotateTransformTool::rotateCanvas90Left()
{
    changeCanvas([](const QRectF& canvas) { return quarterTurn(canvas, -90); });
}

void RotateTransformTool::rotateCanvas90Right()
{
    changeCanvas([](const QRectF& canvas) { return quarterTurn(canvas, 90); });
}

#include "options/editors/GradientBuilderWidget.h"

#include "style/HVStyleValues.h"

#include <QLinearGradient>
#include <QMouseEvent>
#include <QPainter>

using HVStyleValues::color;

namespace {

/// How near stops may come to each other.
constexpr double SMALLEST_DISTANCE = 0.015;

} // namespace

GradientBuilderWidget::GradientBuilderWidget(GradientPoint::TypeValue type, QWidget* parent)
    : QWidget(parent)
    , m_type(type)
{
    setFixedHeight(DEFAULT_FIXED_SIZE);
    setToolTip(tr("Double-click to add a point, drag it, right-click it to remove it"));
    addPoint(QPointF(0, 0));
    addPoint(QPointF(1, 1));
}

QList<ColorPoint> GradientBuilderWidget::points() const
{
    QList<ColorPoint> result;
    for (const GradientPoint* point : m_points) result.append({point->posF(), point->color()});
    return result;
}

QList<QPointF> GradientBuilderWidget::positionPoints() const
{
    QList<QPointF> result;
    for (const GradientPoint* point : m_points) result.append(point->posF());
    return result;
}

void GradientBuilderWidget::sortPoints()
{
    std::stable_sort(m_points.begin(), m_points.end(),
                     [](const GradientPoint* a, const GradientPoint* b) {
                         return a->posF().x() < b->posF().x();
                     });
}

void GradientBuilderWidget::setPoints(const QList<ColorPoint>& points)
{
    reset();
    for (const ColorPoint& point : points) addPoint(point);
    if (m_points.size() > 1)
        for (GradientPoint* end : {m_points.first(), m_points.last()})
            end->setTypePoint(GradientPoint::EndPoint);
    update();
}

GradientPoint* GradientBuilderWidget::addPoint(const QPointF& position)
{
    auto* point = new GradientPoint(m_type, this);
    point->areaResized(size());
    point->move(position);
    point->show();
    connect(point, &GradientPoint::requestPointCorrect, this,
            &GradientBuilderWidget::keepOffNeighbours);
    connect(point, &GradientPoint::removeRequest, this, [this, point] { removePoint(point); });
    connect(point, &GradientPoint::updated, this, &GradientBuilderWidget::rebuildCurve);
    connect(this, &GradientBuilderWidget::onResize, point, &GradientPoint::areaResized);
    connect(point, &GradientPoint::moved, this, &GradientBuilderWidget::itemMoved);
    connect(point, &GradientPoint::colorChanged, this, &GradientBuilderWidget::itemColorChanged);

    m_points.append(point);
    sortPoints();
    if (m_points.size() > 1) m_curve = Interpolant(positionPoints());
    emit itemAdded();
    return point;
}

GradientPoint* GradientBuilderWidget::addPoint(const ColorPoint& stop)
{
    GradientPoint* point = addPoint(stop.point);
    point->setColor(stop.color);
    point->setMoveOption(unsigned(stop.moveOption));
    return point;
}

void GradientBuilderWidget::reset()
{
    // A knob may be in the middle of an event that led here.
    for (GradientPoint* point : std::exchange(m_points, {})) {
        point->disconnect(this);
        disconnect(point);
        point->hide();
        point->deleteLater();
    }
}

void GradientBuilderWidget::removePoint(GradientPoint* point)
{
    m_points.removeOne(point);
    point->disconnect(this);
    point->hide();
    point->deleteLater();
    rebuildCurve();
    update();
    emit itemRemoved();
}

void GradientBuilderWidget::rebuildCurve()
{
    if (m_points.size() < 2) return reset();
    m_curve = Interpolant(positionPoints());
    update();
}

const GradientPoint* GradientBuilderWidget::neighbourAt(const QPointF& newPosition,
                                                        const QPointF& oldPosition) const
{
    const auto found = std::find_if(m_points.begin(), m_points.end(), [&](const auto* point) {
        return std::abs(point->posF().x() - newPosition.x()) < SMALLEST_DISTANCE &&
               point->posF() != oldPosition;
    });
    return found == m_points.end() ? nullptr : *found;
}

/// Stops a knob that moves sideways short of the one it runs into; a row of close ones pushes it
/// further back.
void GradientBuilderWidget::keepOffNeighbours(QPointF* newPosition,
                                              const QPointF& oldPosition) const
{
    for (qsizetype round = 0; round < m_points.size(); ++round) {
        const double way = newPosition->x() - oldPosition.x();
        const GradientPoint* neighbour = neighbourAt(*newPosition, oldPosition);
        if (way == 0 || !neighbour) return;
        const double x = neighbour->posF().x() + (way > 0 ? -SMALLEST_DISTANCE : SMALLEST_DISTANCE);
        if (x == newPosition->x()) return;
        newPosition->setX(x);
    }
}

void GradientBuilderWidget::updateGradient(QGradient* gradient) const
{
    for (const ColorPoint& stop : points()) gradient->setColorAt(stop.point.x(), stop.color);
}

void GradientBuilderWidget::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const bool isCurve = m_type == GradientPoint::AlphaValue;
    isCurve ? paintGrid(&painter) : paintPreview(&painter);
    if (m_points.size() < 2) return;

    // Through the middle of the knobs.
    painter.translate(GradientPoint::SIZE / 2, GradientPoint::SIZE / 2);
    const QPainterPath curve = scaleMatrix(size()).map(m_curve);
    if (!isCurve) {
        // Black alone would vanish on dark colours.
        painter.setPen(QPen(Qt::white, 2 * GradientPoint::LINE_WIDTH));
        painter.drawPath(curve);
    }
    painter.setPen(
        QPen(isCurve ? color("Palette.focus") : QColor(Qt::black), GradientPoint::LINE_WIDTH));
    painter.drawPath(curve);
}

/// The ground of a curve without colours: quarters of its height, eighths of its width.
void GradientBuilderWidget::paintGrid(QPainter* painter) const
{
    painter->fillRect(rect(), color("Palette.ground"));
    painter->setPen(QPen(color("Palette.window"), 1));
    constexpr int COLUMNS = 8;
    constexpr int ROWS = 4;
    constexpr int FIRST = GradientPoint::SIZE / 2;
    const QRectF room = QRectF(rect()).adjusted(FIRST, FIRST, -FIRST, -FIRST);
    for (int i = 0; i <= COLUMNS; ++i) {
        const double x = std::floor(room.left() + room.width() * i / COLUMNS) + 0.5;
        painter->drawLine(QPointF(x, 0), QPointF(x, height()));
    }
    for (int i = 0; i <= ROWS; ++i) {
        const double y = std::floor(room.top() + room.height() * i / ROWS) + 0.5;
        painter->drawLine(QPointF(0, y), QPointF(width(), y));
    }
    painter->setPen(QPen(color("Palette.edge"), 1));
    painter->drawRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5));
}

void GradientBuilderWidget::paintPreview(QPainter* painter) const
{
    painter->fillRect(rect(), QBrush(HVStyleValues::image("background")));
    if (m_points.size() < 2) return;
    QLinearGradient gradient(0, 0, width() - 1, 0);
    updateGradient(&gradient);
    painter->fillRect(rect(), gradient);
}

void GradientBuilderWidget::resizeEvent(QResizeEvent* event)
{
    emit onResize(event->size());
}

void GradientBuilderWidget::mouseDoubleClickEvent(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton) return;
    addPoint(QPointF(event->position().x() / width(), event->position().y() / height()));
    update();
}

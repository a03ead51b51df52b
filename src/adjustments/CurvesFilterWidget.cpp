#include "adjustments/CurvesFilterWidget.h"

#include "adjustments/Histogram.h"
#include "hv_utils/hvu_rounding.h"
#include "widgets/ArrowKeys.h"

#include <QMouseEvent>
#include <QPainter>

namespace {

constexpr int END = 255;
/// So much room have the points at the ends.
constexpr int MARGIN = 4;

} // namespace

CurvesFilterWidget::CurvesFilterWidget(QWidget* parent)
    : QWidget(parent)
{
    setSizePolicy(QSizePolicy::MinimumExpanding, QSizePolicy::MinimumExpanding);
    setMouseTracking(true);
    setFocusPolicy(Qt::StrongFocus);
    setAccessibleName(tr("Curve"));
    setToolTip(tr("Click to add a point, drag it to bend the curve, Ctrl+click to remove it"));
}

void CurvesFilterWidget::initialize(const QImage& image)
{
    m_image = image;
    m_points = {{0, 0}, {END, END}};
    m_current = -1;
    m_isPressed = false;
    m_curve = Interpolant(points());
    setMinimumSize(image.size());
    update();
}

QList<QPointF> CurvesFilterWidget::points() const
{
    QMap<double, double> values;
    for (const QPointF& point : m_points) values.insert(point.x(), point.y());
    QList<QPointF> result;
    for (auto value = values.cbegin(); value != values.cend(); ++value)
        result.append({value.key(), value.value()});
    return result;
}

void CurvesFilterWidget::rebuild()
{
    m_curve = Interpolant(points());
    update();
    emit changed();
}

QPoint CurvesFilterWidget::toCurve(const QPoint& pos) const
{
    const auto part = [](int place, int size) {
        const double value = double(END) * (place - MARGIN) / (size - 2 * MARGIN);
        return std::clamp(HVUtils::roundHalfUp(value), 0, END);
    };
    return {part(pos.x(), width()), END - part(pos.y(), height())};
}

QPointF CurvesFilterWidget::toWidget(const QPointF& point) const
{
    const auto place = [](double value, int size) {
        return MARGIN + value * (size - 2 * MARGIN) / END;
    };
    return {place(point.x(), width()), place(END - point.y(), height())};
}

int CurvesFilterWidget::findNearestPoint(const QPoint& place, const QSize& box) const
{
    QRect around(QPoint(0, 0), box);
    const auto found = std::find_if(m_points.begin(), m_points.end(), [&](const QPointF& point) {
        around.moveCenter(HVUtils::toPoint4(point));
        return around.contains(place);
    });
    return found == m_points.end() ? -1 : int(found - m_points.begin());
}

void CurvesFilterWidget::mousePressEvent(QMouseEvent* event)
{
    const QPoint place = toCurve(event->pos());
    if (m_current < 0) m_current = findNearestPoint(place, {12, 12});
    if (m_current < 0) {
        m_current = int(m_points.size());
        m_points.append(place);
    }
    m_isPressed = true;
    m_points[m_current] = place;
    rebuild();
}

void CurvesFilterWidget::mouseMoveEvent(QMouseEvent* event)
{
    const QPoint place = toCurve(event->pos());
    if (m_isPressed) {
        m_points[m_current] = place;
        rebuild();
    } else {
        m_current = findNearestPoint(place, {12, END});
        update();
    }
}

void CurvesFilterWidget::mouseReleaseEvent(QMouseEvent* event)
{
    if (!m_isPressed) return;
    if (event->modifiers() & Qt::ControlModifier) m_points.removeAt(m_current);
    std::stable_sort(m_points.begin(), m_points.end(),
                     [](const QPointF& a, const QPointF& b) { return a.x() < b.x(); });
    m_current = -1;
    m_isPressed = false;
    rebuild();
}

void CurvesFilterWidget::leaveEvent(QEvent*)
{
    if (m_isPressed) return;
    m_current = -1;
    update();
}

void CurvesFilterWidget::keyPressEvent(QKeyEvent* event)
{
    const QPoint step = ArrowKeys::step(*event);
    if (m_isPressed) {
        return;
    } else if (event->key() == Qt::Key_Insert) {
        insertPoint();
    } else if (m_current >= 0 && event->key() == Qt::Key_Delete) {
        m_points.removeAt(m_current);
        m_current = std::min(m_current, int(m_points.size()) - 1);
    } else if (m_current >= 0 && !step.isNull()) {
        // Between its neighbours: the next press of Tab still finds them.
        const double left = m_current > 0 ? m_points[m_current - 1].x() + 1 : 0;
        const double right =
            m_current + 1 < m_points.size() ? m_points[m_current + 1].x() - 1 : END;
        QPointF& point = m_points[m_current];
        if (left <= right) point.setX(std::clamp(point.x() + step.x(), left, right));
        point.setY(std::clamp<double>(point.y() - step.y(), 0, END));
    } else {
        return QWidget::keyPressEvent(event);
    }
    choosePoint(m_current);
    rebuild();
}

void CurvesFilterWidget::choosePoint(int point)
{
    m_current = point;
    setAccessibleDescription(placeText());
    update();
}

QString CurvesFilterWidget::placeText() const
{
    if (m_current < 0) return {};
    const QPointF point = m_points[m_current];
    return QString("%1:%2").arg(int(point.x()), 3).arg(int(point.y()), 3);
}

/// Halfway to the next point, where the curve runs already.
void CurvesFilterWidget::insertPoint()
{
    const double left = m_current >= 0 ? m_points[m_current].x() : 0;
    const double right = m_current + 1 < m_points.size() ? m_points[m_current + 1].x() : END;
    if (right - left < 2) return;
    const double x = std::floor((left + right) / 2);
    const double y = std::clamp<double>(Histogram::curveValue(m_curve, x), 0, END);
    m_points.insert(++m_current, {x, std::round(y)});
}

void CurvesFilterWidget::focusInEvent(QFocusEvent* event)
{
    if (event->reason() == Qt::TabFocusReason) choosePoint(m_points.isEmpty() ? -1 : 0);
    if (event->reason() == Qt::BacktabFocusReason) choosePoint(int(m_points.size()) - 1);
    QWidget::focusInEvent(event);
}

bool CurvesFilterWidget::focusNextPrevChild(bool next)
{
    if (m_isPressed) return true;
    const int point = m_current + (next ? 1 : -1);
    choosePoint(point >= 0 && point < m_points.size() ? point : -1);
    return m_current >= 0 || QWidget::focusNextPrevChild(next);
}

void CurvesFilterWidget::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.fillRect(rect(), Qt::black);
    painter.drawImage(QRectF(toWidget({0, END}), toWidget({END, 0})), m_image);

    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::lightGray);
    constexpr double STEP = 0.5;
    QPolygonF line;
    for (double x = 0; x <= END; x += STEP)
        line.append(toWidget({x, std::clamp<double>(Histogram::curveValue(m_curve, x), 0, END)}));
    painter.drawPolyline(line);
    for (int i = 0; i < m_points.size(); ++i) {
        painter.setPen(i == m_current ? Qt::red : Qt::lightGray);
        painter.drawEllipse(toWidget(m_points[i]), 3, 3);
    }
    painter.setPen(Qt::cyan);
    painter.drawText(10, 18, placeText());
}

#include "adjustments/MultiSlider.h"

#include "style/HVStyleValues.h"
#include "widgets/ArrowKeys.h"

#include <QMouseEvent>
#include <QPainter>
#include <QWheelEvent>

/// As many as a colour has. The keys go from one to the next.
static constexpr int LEVELS = 255;

MultiSlider::MultiSlider(QWidget* parent)
    : QWidget(parent)
{
    setMinimumSize(100, 15);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Minimum);
    setFocusPolicy(Qt::StrongFocus);
}

void MultiSlider::setValues(double left, double middle, double right)
{
    m_values = {left, middle, right};
    update();
}

void MultiSlider::setMiddleShown(bool shown)
{
    m_isMiddleShown = shown;
    update();
}

double MultiSlider::positionToValue(const QPoint& pos) const
{
    return std::clamp((pos.x() - HANDLE) / (width() - 1.0 - 2 * HANDLE), 0.0, 1.0);
}

MultiSlider::Handle MultiSlider::itemByValue(double value) const
{
    // Handles that lie upon each other can be taken apart to both sides.
    const bool isTogether = left() == right();
    if (value < left() || (isTogether && left() == 1)) return Left;
    if (value > right() || isTogether) return Right;
    const auto distance = [&](Handle handle) { return std::abs(value - m_values[handle]); };
    const Handle outer = distance(Left) <= distance(Right) ? Left : Right;
    return m_isMiddleShown && distance(Middle) <= distance(outer) ? Middle : outer;
}

void MultiSlider::mousePressEvent(QMouseEvent* event)
{
    const double value = positionToValue(event->pos());
    m_current = itemByValue(value);
    moveCurrent(value);
}

void MultiSlider::mouseMoveEvent(QMouseEvent* event)
{
    moveCurrent(positionToValue(event->pos()));
}

void MultiSlider::keyPressEvent(QKeyEvent* event)
{
    const QPoint step = ArrowKeys::step(*event);
    if (step.isNull()) return QWidget::keyPressEvent(event);
    const int level = int(m_values[m_current] * LEVELS) + step.x() - step.y();
    moveCurrent(std::clamp(double(level) / LEVELS, 0.0, 1.0));
}

void MultiSlider::focusInEvent(QFocusEvent* event)
{
    if (event->reason() == Qt::TabFocusReason) choose(Left);
    if (event->reason() == Qt::BacktabFocusReason) choose(Right);
    QWidget::focusInEvent(event);
}

bool MultiSlider::focusNextPrevChild(bool next)
{
    const int step = m_isMiddleShown ? 1 : 2;
    const int handle = m_current + (next ? step : -step);
    if (handle < Left || handle > Right) return QWidget::focusNextPrevChild(next);
    choose(Handle(handle));
    return true;
}

void MultiSlider::choose(Handle handle)
{
    m_current = handle;
    setAccessibleDescription(QString::number(int(m_values[handle] * LEVELS)));
    update();
}

void MultiSlider::moveCurrent(double value)
{
    if (m_current != Middle) carryMiddle(m_current, value);
    moveHandle(m_current, value);
    choose(m_current);
    emit changed();
}

void MultiSlider::carryMiddle(Handle outer, double value)
{
    const double place = left() < right() ? (middle() - left()) / (right() - left()) : 0.5;
    const double from = outer == Left ? std::min(value, right()) : left();
    const double to = outer == Right ? std::max(value, left()) : right();
    m_values[Middle] = std::lerp(from, to, place);
}

void MultiSlider::moveHandle(Handle handle, double value)
{
    const bool isBetween = handle == Middle || !m_isMiddleShown;
    const double lower = handle == Left ? 0 : isBetween ? left() : middle();
    const double upper = handle == Right ? 1 : isBetween ? right() : middle();
    m_values[handle] = std::clamp(value, lower, upper);
}

void MultiSlider::wheelEvent(QWheelEvent* event)
{
    event->accept();
    // For a notch of the wheel; a touchpad turns by less at a time.
    constexpr double STEP = 0.05 / int(QWheelEvent::DefaultDeltasPerStep);
    const Handle handle = itemByValue(positionToValue(event->position().toPoint()));
    const double before = m_values[handle];
    moveHandle(handle, before + STEP * event->angleDelta().y());
    if (m_values[handle] == before) return;
    update();
    emit changed();
}

void MultiSlider::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    const int y = (height() - 1) / 2;
    painter.fillRect(HANDLE, y - 1, width() - 2 * HANDLE, 3, HVStyleValues::color("Palette.field"));

    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(0.5, 0.5);
    for (const Handle handle : {Left, Middle, Right}) {
        if (handle == Middle && !m_isMiddleShown) continue;
        const bool hasKeys = hasFocus() && handle == m_current;
        painter.setPen(HVStyleValues::color(hasKeys ? "Palette.focus" : "Palette.text"));
        const int grey = int(255 * m_values[handle]);
        const int x = int(HANDLE + m_values[handle] * (width() - 1 - 2 * HANDLE));
        painter.setBrush(QColor(grey, grey, grey));
        painter.drawPolygon(QPolygon({{x, y}, {x + HANDLE, y + HANDLE}, {x - HANDLE, y + HANDLE}}));
    }
}

#include "adjustments/MultiSlider.h"

#include "style/HVStyleValues.h"

#include <QMouseEvent>
#include <QPainter>
#include <QWheelEvent>

MultiSlider::MultiSlider(QWidget* parent)
    : QWidget(parent)
{
    setMinimumSize(100, 15);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Minimum);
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
    return std::clamp(pos.x() / (width() - 1.0), 0.0, 1.0);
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
    m_current = None;
    mouseAt(event->pos());
}

void MultiSlider::mouseMoveEvent(QMouseEvent* event)
{
    mouseAt(event->pos());
}

void MultiSlider::mouseReleaseEvent(QMouseEvent*)
{
    m_current = None;
}

void MultiSlider::mouseAt(const QPoint& pos)
{
    const double value = positionToValue(pos);
    if (m_current == None) m_current = itemByValue(value);
    if (m_current != Middle) carryMiddle(m_current, value);
    moveHandle(m_current, value);
    update();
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
    constexpr double STEP = 0.05;
    const Handle handle = itemByValue(positionToValue(event->position().toPoint()));
    const double before = m_values[handle];
    moveHandle(handle, before + (event->angleDelta().y() > 0 ? STEP : -STEP));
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
    painter.setPen(HVStyleValues::color("Palette.text"));
    for (const Handle handle : {Left, Middle, Right}) {
        if (handle == Middle && !m_isMiddleShown) continue;
        const int grey = int(255 * m_values[handle]);
        const int x = int(HANDLE + m_values[handle] * (width() - 1 - 2 * HANDLE));
        painter.setBrush(QColor(grey, grey, grey));
        painter.drawPolygon(QPolygon({{x, y}, {x + HANDLE, y + HANDLE}, {x - HANDLE, y + HANDLE}}));
    }
}

#include "tools/view/NavigatorWidget.h"

#include "style/HVStyleValues.h"

#include <QMouseEvent>
#include <QPainter>

NavigatorWidget::NavigatorWidget(QWidget* parent)
    : QWidget(parent)
{
    setObjectName("navigator");
    setAccessibleName(tr("Navigator"));
    setFixedSize(DEFAULT_SIZE, DEFAULT_SIZE);
}

void NavigatorWidget::setNavigationRect(QRectF rect)
{
    if (!(rect.width() > 0 && rect.height() > 0) || rect == m_navigationRect) return;
    m_navigationRect = rect;
    update();
}

void NavigatorWidget::resize(QSize size)
{
    if (size.isEmpty()) return;
    m_bounds = QRectF(QPointF(0, 0), size);
    m_thumbnail = QImage(size, QImage::Format_ARGB32);
    m_thumbnail.fill(Qt::transparent);
    setFixedSize(size);
    update();
}

void NavigatorWidget::setImage(QImage img)
{
    m_thumbnail = img;
    update();
}

void NavigatorWidget::setVisibleNavigationRect(bool visible)
{
    m_rectVisible = visible;
    update();
}

QRectF NavigatorWidget::frame() const
{
    constexpr QSizeF smallest(6, 6);
    QRectF frame(QPointF(0, 0), m_navigationRect.size().expandedTo(smallest));
    frame.moveCenter(m_navigationRect.center());
    return frame;
}

void NavigatorWidget::mousePressEvent(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton || !frame().contains(event->position())) return;
    m_dragging = true;
    m_lastPos = event->position();
}

void NavigatorWidget::mouseMoveEvent(QMouseEvent* event)
{
    if (!m_dragging) return;
    const QPointF delta = event->position() - m_lastPos;
    m_lastPos = event->position();
    moveNavigationRect(delta);
}

void NavigatorWidget::mouseReleaseEvent(QMouseEvent* event)
{
    if (event->button() != Qt::LeftButton) return;
    m_dragging = false;
    update();
    emit navigationRectUpdated(m_navigationRect);
}

/// Keeps the frame inside the thumbnail; a frame that is too large ends at the right and the
/// bottom.
void NavigatorWidget::moveNavigationRect(const QPointF& delta)
{
    const auto moved = [](double pos, double extent, double bound) {
        return std::min(std::max(pos, 0.0), bound - extent);
    };
    const QRectF rect = m_navigationRect;
    m_navigationRect.moveTo(moved(rect.x() + delta.x(), rect.width(), m_bounds.width()),
                            moved(rect.y() + delta.y(), rect.height(), m_bounds.height()));
    update();
    emit navigationRectUpdated(m_navigationRect);
}

void NavigatorWidget::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    painter.fillRect(rect(), HVStyleValues::image("background"));
    painter.drawImage(rect(), m_thumbnail);
    if (!m_rectVisible || m_thumbnail.isNull() || m_navigationRect == m_bounds) return;
    painter.setPen(QPen(Qt::black, 1));
    painter.drawRect(frame());
    painter.setPen(QPen(HVStyleValues::color("Palette.mark"), 1));
    painter.drawRect(frame().adjusted(1, 1, -1, -1));
}

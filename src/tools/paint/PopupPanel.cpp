#include "tools/paint/PopupPanel.h"

#include "tools/paint/PopupButton.h"

#include <QMouseEvent>
#include <QPainter>

PopupPanel::PopupPanel(QWidget* button)
    : QWidget(button, Qt::Popup)
{
}

void PopupPanel::setVisible(bool visible)
{
    emit changeVisible(visible);
    QWidget::setVisible(visible);
}

void PopupPanel::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.fillRect(rect(), PopupButton::openColor());
    painter.setPen(PopupButton::edgeColor());
    const int right = width() - 1;
    const int bottom = height() - 1;
    painter.drawLine(0, 0, 0, bottom);
    painter.drawLine(parentWidget()->width() - 1, 0, right, 0);
    painter.drawLine(right, 0, right, bottom);
    painter.drawLine(0, bottom, right, bottom);
}

void PopupPanel::mousePressEvent(QMouseEvent* event)
{
    // A click on the button only closes the panel; passed on it would open it again.
    const QPoint onButton = parentWidget()->mapFromGlobal(event->globalPosition().toPoint());
    setAttribute(Qt::WA_NoMouseReplay, parentWidget()->rect().contains(onButton));
    QWidget::mousePressEvent(event);
}

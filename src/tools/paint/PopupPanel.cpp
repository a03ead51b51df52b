#include "tools/paint/PopupPanel.h"

#include "tools/paint/PopupButton.h"
#include "widgets/PopupPress.h"

#include <QPainter>

PopupPanel::PopupPanel(QWidget* button)
    : QWidget(button, Qt::Popup)
{
    passPressesOn(this);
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

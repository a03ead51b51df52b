#include "options/ToolWidget.h"

#include "style/HVStyleValues.h"

ToolWidget::ToolWidget(QWidget* parent)
    : QWidget(parent)
{
}

void ToolWidget::paintEvent(QPaintEvent*)
{
    if (viewMode != Framed) return;
    QPainter painter(this);
    const int right = width() - 1;
    const int bottom = height() - 1;
    // As long as the panel is wide: a low strip shows only its first colours.
    painter.fillRect(rect(), HVStyleValues::gradient("ToolWidget.backgroundGradient", 0, right));

    painter.setPen(QColor(64, 64, 64));
    for (const int x : {0, right}) HVStyleValues::drawStraight(&painter, x, 1, x, bottom - 1);
    for (const int y : {0, bottom}) HVStyleValues::drawStraight(&painter, 1, y, right - 1, y);
}

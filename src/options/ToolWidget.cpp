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

    painter.setPen(QPen(QColor(64, 64, 64), 1, Qt::SolidLine, Qt::SquareCap, Qt::BevelJoin));
    const QLine frame[] = {{0, 1, 0, bottom - 1},
                           {1, 0, right - 1, 0},
                           {right, 1, right, bottom - 1},
                           {1, bottom, right - 1, bottom}};
    painter.drawLines(frame, 4);
}

/*
 * Paints a heading of fixed height in layers: the border, a gradient inside it, and the text on
 * top. Colors are looked up at each painting, not stored.
 */
#include "graphui/HVNodeDescriptionTitle.h"

#include "style/HVStyleValues.h"
#include "widgets/DockWidgetTitleBar.h"

using namespace HVStyleValues;

static constexpr int HEIGHT = 19;

HVNodeDescriptionTitle::HVNodeDescriptionTitle(QWidget* parent)
    : QWidget(parent)
{
    setFixedHeight(HEIGHT);
}

void HVNodeDescriptionTitle::setText(const QString& text)
{
    m_text = text;
    setAccessibleName(text);
    update();
}

void HVNodeDescriptionTitle::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    // Beneath a bar everything starts one pixel higher, which puts the upper border outside the
    // widget.
    const int top = isBelowBar(this) ? -1 : 0;
    const int right = width() - 1;
    painter.fillRect(corners(0, top, right, HEIGHT), color("HVParamTitle.borderColor"));
    painter.setPen(color("HVParamTitle.borderColor2"));
    drawStraight(&painter, 0, HEIGHT - 1, right - 1, HEIGHT - 1);
    painter.fillRect(corners(1, top + 1, right - 1, HEIGHT - 2),
                     gradient("HVParamTitle.backgroundGradient", 1, HEIGHT - 2));

    painter.setPen(color("HVParamTitle.fontColor"));
    QFont bold = font();
    bold.setBold(true);
    painter.setFont(bold);
    // At a width of 200 the text ends at 191, or at 173 in a right-to-left layout.
    const int margin = layoutDirection() == Qt::LeftToRight ? 8 : 26;
    const QRect place = corners(8, top, right - margin, HEIGHT);
    // Measured with the bold font set above, since regular metrics would cut too late.
    const QString shown = painter.fontMetrics().elidedText(m_text, Qt::ElideRight, place.width());
    painter.drawText(place, Qt::AlignVCenter, shown);
}

#include "options/editors/GridTableCell.h"

#include "style/HVStyleValues.h"

#include <QHBoxLayout>
#include <QPainter>

GridTableCell::GridTableCell(QWidget* content)
    : m_content(content)
{
    auto* layout = new QHBoxLayout(this);
    // Room for the frame that marks the chosen cell.
    layout->setContentsMargins(4, 4, 4, 4);
    layout->setSpacing(0);
    layout->addWidget(content);
}

void GridTableCell::setSelected(bool selected)
{
    m_selected = selected;
    update();
}

void GridTableCell::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(HVStyleValues::color(m_selected ? "Palette.focus" : "Palette.edge"));
    painter.setBrush(HVStyleValues::color(m_selected ? "Palette.accent" : "Palette.ground"));
    painter.drawRoundedRect(QRectF(rect()).adjusted(1.5, 1.5, -1.5, -1.5), 2, 2);
}

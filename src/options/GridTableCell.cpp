/*
 * Frames a content widget and paints the background behind it, which shows whether the cell is
 * selected.
 */
#include "options/GridTableCell.h"

#include "style/HVStyleValues.h"

#include <QHBoxLayout>
#include <QPainter>

GridTableCell::GridTableCell(QWidget* content)
    : m_content(content)
{
    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    // The layout makes the content a child of the cell, which then deletes it.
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
    QBrush brush(QColor(48, 48, 48));
    QColor outline(62, 62, 62);
    if (m_selected) {
        brush = HVStyleValues::gradient("LayerView.backgroundGradient", 1, height() - 2);
        outline = QColor(89, 102, 130);
    }
    // The fill lies just inside the outline: at a width of 100 it covers columns 2 to 98, the
    // outline runs along 1 and 99.
    painter.fillRect(QRect(QPoint(2, 2), QPoint(width() - 2, height() - 2)), brush);
    painter.setPen(QPen(outline, 0));
    painter.drawRoundedRect(QRectF(1, 1, width() - 2, height() - 2), 2, 2);
}

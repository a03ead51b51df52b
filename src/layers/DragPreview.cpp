#include "layers/DragPreview.h"

#include <QPainter>

DragPreview::DragPreview(QWidget* parent)
    : QWidget(parent)
{
    setAttribute(Qt::WA_TransparentForMouseEvents);
    hide();
}

void DragPreview::setPixmap(const QPixmap& pixmap)
{
    m_pixmap = pixmap;
    setFixedSize(pixmap.deviceIndependentSize().toSize());
    update();
}

void DragPreview::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setOpacity(0.9);
    painter.drawPixmap(0, 0, m_pixmap);
}

#include "spare/HVHelpButton.h"

#include <QEvent>
#include <QPainter>

HVHelpButton::HVHelpButton(QWidget* parent)
    : QPushButton(parent)
{
}

QSize HVHelpButton::sizeHint() const
{
    return QPixmap(":/images/title_bar_button_normal.png").size();
}

bool HVHelpButton::event(QEvent* event)
{
    if (event->type() != QEvent::StyleChange) return QPushButton::event(event);
    setFixedSize(sizeHint());
    updateGeometry();
    return true;
}

void HVHelpButton::paintEvent(QPaintEvent*)
{
    const char* state = isDown() ? "pressed" : underMouse() ? "hover" : "normal";
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawPixmap(
        rect(), QPixmap(QString(":/images/title_bar_button_%1.png").arg(QLatin1String(state))));
    painter.drawPixmap(rect(), QPixmap(":/images/title_bar_help.png"));
}

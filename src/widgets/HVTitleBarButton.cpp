#include "widgets/HVTitleBarButton.h"

#include "style/HVStyleValues.h"

using namespace HVStyleValues;

HVTitleBarButton::HVTitleBarButton(const QString& key, QWidget* parent)
    : QPushButton(parent)
    , m_pixmapKey(key)
{
    setFocusPolicy(Qt::NoFocus);
}

QSize HVTitleBarButton::sizeHint() const
{
    return sizeOf(pixmap("titleBarButtonNormal"));
}

void HVTitleBarButton::enterEvent(QEnterEvent*)
{
    update();
}

void HVTitleBarButton::leaveEvent(QEvent*)
{
    update();
}

void HVTitleBarButton::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawPixmap(rect(), pixmap(isDown()       ? "titleBarButtonPressed"
                                      : underMouse() ? "titleBarButtonHover"
                                                     : "titleBarButtonNormal"));
    painter.drawPixmap(rect(), pixmap(m_pixmapKey));
}

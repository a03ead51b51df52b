#include "tools/paint/PopupButton.h"

#include "tools/paint/PopupPanel.h"

#include <QPainter>
#include <QStyleOptionButton>
#include <QStylePainter>

PopupButton::PopupButton(QWidget* parent)
    : QPushButton(parent)
{
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    setFocusPolicy(Qt::NoFocus);
    setIconSize({22, 22});
    connect(this, &QPushButton::clicked, this, &PopupButton::toggle);
}

QColor PopupButton::openColor()
{
    return {46, 46, 46};
}

QColor PopupButton::edgeColor()
{
    return {76, 76, 76};
}

QSize PopupButton::sizeHint() const
{
    constexpr int ARROW = 24;
    const int content =
        icon().isNull() ? fontMetrics().horizontalAdvance(text()) : iconSize().width();
    return {std::max(60, content + ARROW + 12), 26};
}

void PopupButton::setPanel(PopupPanel* panel)
{
    m_panel = panel;
    connect(panel, &PopupPanel::changeVisible, this, qOverload<>(&QWidget::update));
}

void PopupButton::toggle()
{
    if (m_panel->isVisible()) {
        m_panel->hide();
    } else {
        m_panel->move(mapToGlobal(QPoint(0, height() - 1)));
        m_panel->show();
    }
}

void PopupButton::paintEvent(QPaintEvent*)
{
    QStylePainter painter(this);
    QStyleOptionButton option;
    initStyleOption(&option);
    if (m_panel->isVisible()) {
        painter.fillRect(rect(), openColor());
        painter.setPen(edgeColor());
        painter.drawPolyline(QPolygon(
            {rect().bottomLeft(), rect().topLeft(), rect().topRight(), rect().bottomRight()}));
    } else {
        painter.drawControl(QStyle::CE_PushButtonBevel, option);
    }

    // The arrow says that there is more below.
    constexpr int ARROW = 16;
    const QRect place(width() - ARROW - 2, 0, ARROW, height());
    painter.setPen(Qt::NoPen);
    painter.setBrush(palette().buttonText());
    painter.setRenderHint(QPainter::Antialiasing);
    const QPointF centre = QRectF(place).center();
    painter.drawPolygon(QPolygonF(
        {centre + QPointF(-3.5, -2), centre + QPointF(3.5, -2), centre + QPointF(0, 2.5)}));

    option.rect.setRight(place.left());
    if (!icon().isNull()) option.text.clear();
    painter.drawControl(QStyle::CE_PushButtonLabel, option);
}

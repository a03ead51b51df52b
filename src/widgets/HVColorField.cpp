#include "widgets/HVColorField.h"

#include "style/HVStyleValues.h"
#include "widgets/ColorDialog.h"

#include <QMouseEvent>
#include <QPointer>

using namespace HVStyleValues;

HVColorField::HVColorField(QWidget* parent)
    : QWidget(parent)
{
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    // After a click the keys still go where they went: into a text, for instance.
    setFocusPolicy(Qt::TabFocus);
}

void HVColorField::setColor(const QColor& color)
{
    if (color == m_color) return;
    m_color = color;
    update();
    emit colorChanged(m_color);
}

QSize HVColorField::sizeHint() const
{
    return HVStyleConfig::instance()->value<QSize>("HVColorField.sizeHint");
}

void HVColorField::enterEvent(QEnterEvent*)
{
    update();
}

void HVColorField::leaveEvent(QEvent*)
{
    update();
}

void HVColorField::mousePressEvent(QMouseEvent* event)
{
    event->setAccepted(isEnabled() && event->button() == Qt::LeftButton);
    if (event->isAccepted()) chooseColor();
}

void HVColorField::keyPressEvent(QKeyEvent* event)
{
    constexpr int KEYS[] = {Qt::Key_Space, Qt::Key_Return, Qt::Key_Enter};
    event->setAccepted(std::find(std::begin(KEYS), std::end(KEYS), event->key()) != std::end(KEYS));
    if (event->isAccepted()) chooseColor();
}

void HVColorField::chooseColor()
{
    // The panel of this field can be rebuilt while the dialog is open.
    const QPointer<HVColorField> self = this;
    const QPointer<ColorDialog> dialog = new ColorDialog(m_color, this);
    const bool isAccepted = dialog->exec() == QDialog::Accepted;
    if (!self || !dialog) return;
    const QColor chosen = dialog->currentColor();
    delete dialog;
    update();
    if (isAccepted) setColor(chosen);
}

void HVColorField::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    if (hasFocus() || findChild<ColorDialog*>()) {
        painter.setPen(pen("HVColorField.colorHasFocus"));
        drawFrame(&painter, rect());
    }
    painter.setPen(pen(isEnabled() ? "HVColorField.colorEnabled" : "HVColorField.colorDisabled"));
    drawFrame(&painter, rect().adjusted(1, 1, -1, -1));
    painter.fillRect(rect().adjusted(3, 3, -3, -3), m_color);
}

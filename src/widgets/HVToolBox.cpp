#include "widgets/HVToolBox.h"

#include "style/HVStyleValues.h"

#include <QVBoxLayout>

using namespace HVStyleValues;

HVToolBox::HVToolBox(QWidget* parent)
    : QWidget(parent)
    , m_layout(new QVBoxLayout(this))
{
    m_layout->setSpacing(0);
    m_layout->setContentsMargins(1, 0, 0, 0);
    m_layout->addStretch(1);
}

QWidget* HVToolBox::widget(int index) const
{
    return has(index) ? m_items[index].widget : nullptr;
}

int HVToolBox::indexOf(const QWidget* widget) const
{
    for (int i = 0; i < count(); ++i)
        if (m_items[i].widget == widget || m_items[i].button == widget) return i;
    return -1;
}

bool HVToolBox::isExpanded(int index) const
{
    return has(index) && m_items[index].button->isChecked();
}

void HVToolBox::setExpanded(int index, bool expanded)
{
    if (has(index)) m_items[index].button->setChecked(expanded);
}

bool HVToolBox::isVisible(int index) const
{
    return has(index) && m_items[index].button->isVisible();
}

void HVToolBox::setVisible(int index, bool visible)
{
    if (!has(index)) return;
    m_items[index].button->setVisible(visible);
    m_items[index].widget->setVisible(visible && isExpanded(index));
}

void HVToolBox::setItemText(int index, const QString& text)
{
    if (has(index)) m_items[index].button->setText(text);
}

int HVToolBox::insertItem(int index, QWidget* widget, const QString& text)
{
    if (index < 0 || index > count()) index = count();
    auto* button = new HVToolBoxButton;
    button->setText(text);
    m_items.insert(index, Item{button, widget});
    m_layout->insertWidget(2 * index, button);
    m_layout->insertWidget(2 * index + 1, widget);
    connect(button, &QAbstractButton::toggled, widget, &QWidget::setVisible);
    widget->hide();
    return index;
}

void HVToolBox::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.fillRect(rect(), color("HVToolBox.backgroundColor"));
    painter.setPen(pen("HVToolBox.borderPen"));
    drawFrame(&painter, rect());
}

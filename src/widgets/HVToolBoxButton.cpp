#include "widgets/HVToolBoxButton.h"

#include "widgets/HVToolBox.h"

#include <QPainter>
#include <QStyle>
#include <QStyleOptionToolBox>

HVToolBoxButton::HVToolBoxButton()
{
    setCheckable(true);
}

const HVToolBox* HVToolBoxButton::box() const
{
    return qobject_cast<const HVToolBox*>(parentWidget());
}

QSize HVToolBoxButton::minimumSizeHint() const
{
    if (icon().isNull()) return {};
    const int size = style()->pixelMetric(QStyle::PM_SmallIconSize, nullptr, box());
    return {size + 8, size + 8};
}

QSize HVToolBoxButton::sizeHint() const
{
    QSize iconSize(8, 8);
    if (!icon().isNull()) {
        const int size = style()->pixelMetric(QStyle::PM_SmallIconSize, nullptr, box());
        iconSize = {size + 10, size + 8};
    }
    const QSize text = fontMetrics().size(Qt::TextShowMnemonic, this->text());
    const QWidget* page =
        box() ? box()->widget(box()->indexOf(const_cast<HVToolBoxButton*>(this))) : nullptr;
    const int width = iconSize.width() + text.width();
    return {page ? std::max(width, page->sizeHint().width()) : width,
            std::max(iconSize.height(), text.height() + 9)};
}

void HVToolBoxButton::initStyleOption(QStyleOptionToolBox* option) const
{
    if (!option) return;
    option->initFrom(this);
    if (isChecked()) option->state |= QStyle::State_Selected;
    if (isDown()) option->state |= QStyle::State_Sunken;
    option->text = text();
    option->icon = icon();
    if (!box()) return;
    const int index = box()->indexOf(const_cast<HVToolBoxButton*>(this));
    option->position = box()->count() == 1           ? QStyleOptionToolBox::OnlyOneTab
                       : index == 0                  ? QStyleOptionToolBox::Beginning
                       : index == box()->count() - 1 ? QStyleOptionToolBox::End
                                                     : QStyleOptionToolBox::Middle;
}

void HVToolBoxButton::paintEvent(QPaintEvent*)
{
    QStyleOptionToolBox option;
    initStyleOption(&option);
    QPainter painter(this);
    style()->drawControl(QStyle::CE_ToolBoxTab, &option, &painter, parentWidget());
}

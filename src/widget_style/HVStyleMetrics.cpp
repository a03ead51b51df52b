// Sizes, places and behaviour of controls.
#include "widget_style/HVStyle.h"

#include "style/HVStyleValues.h"
#include "widgets/HVToolBox.h"

#include <QtWidgets>

using namespace HVStyleValues;

namespace {

const QListView* listView(const QWidget* widget, QListView::ViewMode mode)
{
    const auto* list = qobject_cast<const QListView*>(widget);
    return list && list->viewMode() == mode ? list : nullptr;
}

struct ScrollBarSlider
{
    int start;
    int length;
};

ScrollBarSlider scrollBarSlider(const QStyleOptionSlider* bar, int length, int minimum)
{
    const auto range = uint(bar->maximum) - uint(bar->minimum);
    int slider = length;
    if (range) {
        slider = int(qint64(length) * bar->pageStep / (qint64(bar->pageStep) + range));
        if (slider < minimum || range > uint(INT_MAX / 2)) slider = minimum;
        slider = std::min(slider, length);
    }
    return {QStyle::sliderPositionFromValue(bar->minimum, bar->maximum, bar->sliderPosition,
                                            length - slider, bar->upsideDown),
            slider};
}

/// Scroll bars have no arrow buttons: slider and pages share the whole length.
QRect scrollBarRect(const QStyleOptionSlider* bar, QStyle::SubControl part, int minimum)
{
    const QRect r = bar->rect;
    const bool isHorizontal = bar->orientation == Qt::Horizontal;
    const int length = isHorizontal ? r.width() : r.height();
    const auto [start, slider] = scrollBarSlider(bar, length, minimum);
    const auto along = [&](int from, int size) {
        return isHorizontal ? QRect(from, 0, size, r.height()) : QRect(0, from, r.width(), size);
    };
    switch (part) {
    case QStyle::SC_ScrollBarSubPage:
        return along(0, start);
    case QStyle::SC_ScrollBarAddPage:
        return along(start + slider, length - start - slider);
    case QStyle::SC_ScrollBarSlider:
        return along(start, slider);
    case QStyle::SC_ScrollBarGroove:
        return r;
    default:
        return {};
    }
}

} // namespace

int HVStyle::pixelMetric(PixelMetric metric, const QStyleOption* option,
                         const QWidget* widget) const
{
    const QWidget* parent = widget ? widget->parentWidget() : nullptr;
    switch (metric) {
    case PM_ButtonShiftHorizontal:
    case PM_ButtonShiftVertical:
        if (qobject_cast<const QToolButton*>(widget) && qobject_cast<const QTabBar*>(parent))
            return 0;
        break;
    case PM_ButtonDefaultIndicator:
        return 0;
    case PM_ScrollBarExtent:
        return 12;
    case PM_ScrollBarSliderMin:
        return 32;
    case PM_SliderControlThickness:
        return 20;
    case PM_SliderLength:
        return sizeOf(pixmap("sliderHandleHorizontalNormal")).width();
    case PM_DockWidgetFrameWidth:
    case PM_ToolTipLabelFrameWidth:
        return 3;
    case PM_TabBarTabHSpace:
        return QProxyStyle::pixelMetric(metric, option, widget) + 31;
    case PM_TabBarBaseOverlap:
        return 2;
    case PM_SplitterWidth:
        return 6;
    case PM_MenuPanelWidth:
        return 1;
    case PM_MenuBarItemSpacing:
        return 4;
    case PM_MenuBarVMargin:
        if (qobject_cast<const QMenuBar*>(widget)) return menuBarMargin(widget);
        break;
    case PM_MenuBarHMargin:
        if (widget)
            return widget->height() - sizeOf(m_cornerPixmap).height() +
                   sizeOf(m_cornerPixmap).width();
        break;
    case PM_IndicatorWidth:
        return sizeOf(pixmap("checkboxCheckedDefault")).width() + 2;
    case PM_IndicatorHeight:
        return sizeOf(pixmap("checkboxCheckedDefault")).height();
    case PM_ExclusiveIndicatorWidth:
        return sizeOf(pixmap("radiobuttonCheckedDefault")).width() + 2;
    case PM_ExclusiveIndicatorHeight:
        return sizeOf(pixmap("radiobuttonCheckedDefault")).height();
    case PM_TabBarTabShiftHorizontal:
        return 0;
    case PM_TabBarTabShiftVertical:
        return -1;
    case PM_ToolBarItemMargin:
        return 2;
    case PM_LayoutTopMargin:
        if (qobject_cast<const HVToolBox*>(parent)) return 11;
        break;
    case PM_TabCloseIndicatorWidth:
    case PM_TabCloseIndicatorHeight:
        return 14;
    default:
        break;
    }
    return QProxyStyle::pixelMetric(metric, option, widget);
}

int HVStyle::menuBarMargin(const QWidget* widget) const
{
    const int icon = std::max(proxy()->pixelMetric(PM_SmallIconSize, nullptr, widget), -1);
    const QFontMetrics metrics(widget->font());
    int tallest = 0;
    for (const QAction* action : widget->actions()) {
        if (!action->icon().isNull()) {
            tallest = std::max(tallest, icon);
        } else if (!action->text().isEmpty()) {
            tallest =
                std::max(tallest, metrics.size(Qt::TextShowMnemonic, action->text()).height());
        }
    }
    return (sizeOf(m_cornerPixmap).height() + 4 - tallest) / 2;
}

int HVStyle::styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                       QStyleHintReturn* data) const
{
    switch (hint) {
    case SH_EtchDisabledText:
    case SH_TitleBar_ModifyNotification:
    case SH_MessageBox_CenterButtons:
    // Greyed text can't be read on the color of the entry under the pointer.
    case SH_Menu_AllowActiveAndDisabled:
    // A lone Alt belongs to the tools.
    case SH_MenuBar_AltKeyNavigation:
        return 0;
    case SH_ComboBox_Popup:
    case SH_Menu_FadeOutOnHide:
        return 1;
    case SH_DialogButtonLayout:
        return QDialogButtonBox::MacLayout;
    case SH_FormLayoutLabelAlignment:
        return Qt::AlignRight;
    case SH_Table_GridLineColor:
        return int(color("Table.gridLineColor").rgb());
    default:
        return QProxyStyle::styleHint(hint, option, widget, data);
    }
}

QSize HVStyle::sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                                const QWidget* widget) const
{
    if (type == CT_ToolButton) return toolButtonSize(option, size, widget);
    if (type == CT_MenuBarItem) return menuBarItemSize(option, size, widget);

    const QSize native = QProxyStyle::sizeFromContents(type, option, size, widget);
    const bool isHorizontal = option && option->state & State_Horizontal;
    const auto atLeast = [&](int width, int height) {
        return native.expandedTo(QSize(width, height));
    };
    switch (type) {
    case CT_PushButton:
        return atLeast(0, 26) + QSize(14, 0);
    case CT_LineEdit:
    case CT_ComboBox:
    case CT_HeaderSection:
        return atLeast(0, 23);
    case CT_SpinBox:
        // As high as the field in it: the base style would add a frame around that.
        return {native.width(), std::max(size.height(), 23)};
    case CT_ItemViewItem:
        return atLeast(0, 21);
    case CT_Slider:
        return isHorizontal ? atLeast(0, 20) : atLeast(20, 0);
    case CT_ScrollBar:
        return isHorizontal ? atLeast(0, 12) : atLeast(12, 0);
    case CT_MenuBar:
        return atLeast(sizeOf(m_cornerPixmap).width() + 20, sizeOf(m_cornerPixmap).height() + 8);
    case CT_TabBarTab: {
        const auto* tab = qstyleoption_cast<const QStyleOptionTab*>(option);
        return atLeast(0, 29) + QSize(tab ? addTabButtonWidth(*tab, widget) : 0, 0);
    }
    case CT_MenuItem: {
        const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
        const bool isSeparator = item && item->menuItemType == QStyleOptionMenuItem::Separator;
        if (isSeparator && !item->text.isEmpty())
            return {native.width(), item->fontMetrics.height()};
        // Rows with and without a picture are equally high.
        return native.expandedTo(QSize(0, isSeparator ? 0 : 23)) +
               QSize(sizeOf(pixmap("checkboxCheckedDefault")).width(), 0);
    }
    default:
        return native;
    }
}

QSize HVStyle::toolButtonSize(const QStyleOption* option, const QSize& size,
                              const QWidget* widget) const
{
    const QSize native = QProxyStyle::sizeFromContents(CT_ToolButton, option, size, widget);
    const auto* button = qstyleoption_cast<const QStyleOptionToolButton*>(option);
    if (!button || !widget) return native;
    const QWidget* parent = widget->parentWidget();
    const bool isOnBar =
        qobject_cast<const QToolBar*>(parent) || qobject_cast<const QMenuBar*>(parent);
    if (!isOnBar && button->icon.isNull() && button->state & State_AutoRaise)
        return {native.width(), 47};
    if (!isBraceText(button->text)) return native;

    QStyleOptionMenuItem item;
    item.text = button->text;
    item.fontMetrics = button->fontMetrics;
    return proxy()->sizeFromContents(CT_MenuBarItem, &item, size - QSize(25, 0), widget);
}

namespace {

/// The menu behind an item in braces: that of a tool button, or of the menu bar's action.
const QMenu* braceMenu(const QWidget* widget, const QString& text)
{
    if (const auto* button = qobject_cast<const QToolButton*>(widget)) {
        if (button->menu()) return button->menu();
        return button->defaultAction() ? button->defaultAction()->menu() : nullptr;
    }
    if (const auto* bar = qobject_cast<const QMenuBar*>(widget))
        for (const QAction* action : bar->actions())
            if (action->text() == text) return action->menu();
    return nullptr;
}

} // namespace

QSize HVStyle::menuBarItemSize(const QStyleOption* option, const QSize& size,
                               const QWidget* widget) const
{
    const auto* source = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
    if (!source) return QProxyStyle::sizeFromContents(CT_MenuBarItem, option, size, widget);
    const bool isFollowed =
        actionFollowedBySeparator(qobject_cast<const QMenuBar*>(widget), source->text);
    const bool isBrace = isBraceText(source->text);
    const int extra = (isFollowed ? 6 : 0) + (isBrace ? 20 : 0);

    // An item in braces shows one entry of its menu at a time and keeps the width of the widest.
    const QMenu* menu = isBrace ? braceMenu(widget, source->text) : nullptr;
    QSize largest(-1, -1);
    if (menu) {
        QStyleOptionMenuItem item(*source);
        for (const QAction* action : menu->actions()) {
            item.text = "{" + action->text() + "}";
            const QSize text = item.fontMetrics.size(Qt::TextShowMnemonic, action->text());
            largest = largest.expandedTo(
                proxy()->sizeFromContents(CT_MenuBarItem, &item, text - QSize(25, 0), nullptr));
        }
    } else {
        largest = QProxyStyle::sizeFromContents(CT_MenuBarItem, option, size, widget);
    }
    return {largest.width() + extra, std::max(largest.height(), 24)};
}

QRect HVStyle::subElementRect(SubElement element, const QStyleOption* option,
                              const QWidget* widget) const
{
    const QRect r = QProxyStyle::subElementRect(element, option, widget);
    switch (element) {
    case SE_CheckBoxIndicator:
        // The picture is painted one pixel above the middle.
        return r.translated(0, 1);
    case SE_LineEditContents:
        // Short number fields need their whole width.
        return r.width() > 60 &&
                       !qobject_cast<const QComboBox*>(widget ? widget->parent() : nullptr)
                   ? r.adjusted(3, 0, -3, 0)
                   : r;
    case SE_HeaderLabel: {
        const auto* header = qstyleoption_cast<const QStyleOptionHeader*>(option);
        return header && header->orientation == Qt::Vertical ? r : r.adjusted(4, 0, 0, 0);
    }
    case SE_HeaderArrow: {
        const int center = (option->rect.left() + option->rect.right()) / 2;
        return corners(center - 4, 2, center + 3, 5);
    }
    case SE_TabWidgetTabContents: {
        const auto* frame = qstyleoption_cast<const QStyleOptionTabWidgetFrame*>(option);
        if (!frame) return r;
        return frame->shape == QTabBar::RoundedNorth ? r.adjusted(0, 4, 0, 0)
                                                     : r.adjusted(0, 0, 0, -4);
    }
    case SE_ItemViewItemDecoration:
        return listView(widget, QListView::IconMode) ? r.adjusted(0, 0, 0, -4) : r;
    case SE_ItemViewItemText:
        if (listView(widget, QListView::IconMode)) return r.translated(0, -2);
        if (!listView(widget, QListView::ListMode)) return r;
        return option->direction == Qt::LeftToRight ? r.adjusted(5, 0, 0, 0)
                                                    : r.adjusted(0, 0, -5, 0);
    case SE_TabBarTabRightButton: {
        const auto* source = qstyleoption_cast<const QStyleOptionTab*>(option);
        if (!source) return r;
        QStyleOptionTab tab(*source);
        tab.state &= ~State_Selected;
        QRect button = QProxyStyle::subElementRect(element, &tab, widget);
        button.moveRight(int(option->rect.right() - 1.5 * button.top()));
        return button.translated(-addTabButtonWidth(*source, widget), 0);
    }
    default:
        return r;
    }
}

QRect HVStyle::subControlRect(ComplexControl control, const QStyleOptionComplex* option,
                              SubControl subControl, const QWidget* widget) const
{
    if (control == CC_ScrollBar) {
        if (const auto* bar = qstyleoption_cast<const QStyleOptionSlider*>(option)) {
            if (subControl == SC_ScrollBarAddLine || subControl == SC_ScrollBarSubLine) return {};
            const int minimum = proxy()->pixelMetric(PM_ScrollBarSliderMin, bar, widget);
            return visualRect(bar->direction, bar->rect, scrollBarRect(bar, subControl, minimum));
        }
    }
    const QRect r = QProxyStyle::subControlRect(control, option, subControl, widget);
    if (control == CC_ComboBox && subControl == SC_ComboBoxEditField) return r.adjusted(2, 0, 0, 0);
    if (control == CC_ToolButton && subControl == SC_ToolButtonMenu) {
        const auto* button = qstyleoption_cast<const QStyleOptionToolButton*>(option);
        return button && isBraceText(button->text) ? button->rect : r.adjusted(2, 0, 0, 0);
    }
    if (control == CC_GroupBox && subControl == SC_GroupBoxLabel) {
        const auto* box = qstyleoption_cast<const QStyleOptionGroupBox*>(option);
        const bool isFlat = box && box->features & QStyleOptionFrame::Flat;
        if (isFlat && !(box->subControls & SC_GroupBoxCheckBox))
            return QRect(QPoint(-3, r.top()), r.size());
    }
    return r;
}

// Menus and the menu bar, which can carry the window's title and buttons.
#include "widget_style/HVStyle.h"

#include "style/HVStyleValues.h"
#include "widgets/DockWidgetTitleBar.h"

#include <QtWidgets>

using namespace HVStyleValues;

bool HVStyle::drawMenuControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                              const QWidget* widget) const
{
    const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
    if (element == CE_MenuItem && item) {
        drawMenuItem(option, *item, painter, widget);
    } else if (element == CE_MenuBarItem && item) {
        drawMenuBarItem(option, *item, painter, widget);
    } else if (element == CE_MenuBarEmptyArea) {
        drawMenuBarArea(option, painter, widget);
    } else {
        return false;
    }
    return true;
}

void HVStyle::drawMenuSeparator(const QStyleOptionMenuItem& item, QPainter* painter,
                                const QWidget*) const
{
    const auto [l, t, r, b] = edges(item.rect);
    painter->fillRect(item.rect, color("MenuItem.backgroundColor"));
    const int y = (t + b) / 2 + 1;
    const int center = (l + r) / 2;
    if (item.text.isEmpty()) {
        painter->setPen(pen("MenuItem.separator.borderPen"));
        drawStraight(painter, l + 2, y, r - 4, y);
        return;
    }
    painter->setFont(item.font);
    QStyle::drawItemText(painter, item.rect, Qt::AlignCenter, item.palette,
                         item.state & State_Enabled, item.text, QPalette::Text);
    const int half = item.fontMetrics.horizontalAdvance(item.text) / 2;
    painter->setPen(pen("MenuItem.separator.borderPen"));
    drawStraight(painter, l + 2, y, center - half - 4, y);
    drawStraight(painter, center + half + 2, y, r - 4, y);
}

void HVStyle::drawMenuItem(const QStyleOption* option, QStyleOptionMenuItem item, QPainter* painter,
                           const QWidget* widget) const
{
    if (qobject_cast<const QComboBox*>(widget)) {
        item.checkType = QStyleOptionMenuItem::NotCheckable;
        painter->fillRect(option->rect, color("MenuItem.backgroundColor2"));
        if (item.icon.isNull()) item.rect.adjust(-16, 0, 0, 0);
    }
    if (item.menuItemType == QStyleOptionMenuItem::Separator) {
        drawMenuSeparator(item, painter, widget);
        return;
    }
    const bool isSelected = item.state & State_Selected;
    painter->fillRect(option->rect, color(isSelected ? "MenuItem.selected.backgroundColor"
                                                     : "MenuItem.backgroundColor"));
    const bool isTicked = item.checkType != QStyleOptionMenuItem::NotCheckable && item.checked;
    if (item.menuHasCheckableItems) item.maxIconWidth = std::max(item.maxIconWidth, 20);
    item.checkType = QStyleOptionMenuItem::NotCheckable;
    if (isTicked) item.icon = {}; // the tick takes its place

    static constexpr std::pair<QPalette::ColorRole, const char*> roles[] = {
        {QPalette::Highlight, "MenuItem.paletteHighlight"},
        {QPalette::Button, "MenuItem.paletteButton"},
        {QPalette::Dark, "MenuItem.paletteDark"},
        {QPalette::Light, "MenuItem.paletteLight"},
        {QPalette::Midlight, "MenuItem.paletteMidlight"},
        {QPalette::Shadow, "MenuItem.paletteShadow"},
        {QPalette::HighlightedText, "MenuItem.paletteHighlightedText"},
        {QPalette::ButtonText, "MenuItem.paletteButtonText"},
    };
    for (const auto& [role, key] : roles) item.palette.setBrush(QPalette::All, role, color(key));
    QProxyStyle::drawControl(CE_MenuItem, &item, painter, widget);

    if (isTicked) {
        const QPixmap tick =
            pixmap(isSelected ? "checkboxCheckedHighlighted" : "checkboxCheckedDefault");
        painter->drawPixmap(item.rect.left() + 5,
                            item.rect.top() + (item.rect.height() - sizeOf(tick).height() + 1) / 2,
                            tick);
    }
}

void HVStyle::drawMenuBarItem(const QStyleOption* option, QStyleOptionMenuItem item,
                              QPainter* painter, const QWidget* widget) const
{
    const auto* bar = qobject_cast<const QMenuBar*>(widget);
    const auto [l, t, r, b] = edges(option->rect);
    const bool isFollowed = actionFollowedBySeparator(bar, item.text);
    const bool isRollout = isBraceText(item.text);
    if (isRollout) item.text = item.text.mid(1, item.text.size() - 2);

    painter->save();
    painter->setClipRect(option->rect);
    if (bar) {
        QStyleOptionMenuItem area;
        area.rect = bar->rect();
        proxy()->drawControl(CE_MenuBarEmptyArea, &area, painter, widget);
    }
    if (isFollowed) {
        painter->setClipping(false);
        painter->setPen(pen("MenuBarItem.followedByStepPen1"));
        drawStraight(painter, r, t, r, b);
        painter->setPen(pen("MenuBarItem.followedByStepPen2"));
        drawStraight(painter, r - 1, t, r - 1, b);
    }
    painter->restore();

    const int right = r - (isFollowed ? 6 : 0) - (isRollout ? 20 : 0);
    if (isRollout) {
        const int height = int(option->rect.height() * 0.75);
        const int top = t + 1 + (option->rect.height() - height) / 2;
        const int width = int(height * 0.9);
        const bool isPressed = item.state & State_Sunken;
        painter->setPen(pen("MenuBarItem.rollout.borderPen"));
        painter->setBrush(gradient(isPressed ? "MenuBarItem.rollout.pressed.backgroundGradient"
                                             : "MenuBarItem.rollout.backgroundGradient",
                                   top, top + height - 1));
        drawRounded(painter, QRect(right, top, width, height), 2);
        item.rect = corners(right + 3, top + 3, right + width - 4, top + height - 4);
        item.state |= State_Sunken;
        proxy()->drawPrimitive(PE_IndicatorArrowDown, &item, painter, nullptr);
    } else if (item.state & (State_Sunken | State_Selected)) {
        const QString state = item.state & State_Sunken ? "pressed" : "selected";
        painter->setPen(pen("MenuBarItem." + state + ".borderPen"));
        painter->setBrush(gradient("MenuBarItem." + state + ".backgroundGradient", t, b));
        drawRounded(painter, corners(l, t, right, b), 2);
    }
    item.rect = corners(l, t, right, b);
    item.state &= ~State_Selected;
    QProxyStyle::drawControl(CE_MenuBarItem, &item, painter, widget);
}

void HVStyle::drawMenuBarArea(const QStyleOption* option, QPainter* painter,
                              const QWidget* widget) const
{
    const QRect r = option->rect;
    painter->fillRect(r, gradient("MenuBarEmptyArea.backgroundGradient", 0, r.bottom()));
    painter->setPen(pen("MenuBarEmptyArea.borderTopPen"));
    drawStraight(painter, 0, 0, r.right(), 0);
    painter->setPen(pen("MenuBarEmptyArea.borderBottomPen1"));
    drawStraight(painter, 0, r.bottom() - 1, r.right(), r.bottom() - 1);
    painter->setPen(pen("MenuBarEmptyArea.borderBottomPen2"));
    drawStraight(painter, 0, r.bottom(), r.right(), r.bottom());

    drawMark(option, painter, widget, m_cornerPixmap);
    if (const auto* bar = qobject_cast<const QMenuBar*>(widget))
        drawMenuBarTitle(option, painter, bar,
                         (bar->height() - sizeOf(m_cornerPixmap).height()) / 2);
}

bool HVStyle::isMarkOnToolBar(const QWidget* window)
{
    const auto* mainWindow = qobject_cast<const QMainWindow*>(window);
    if (!mainWindow) return false;
    const auto* bar = qobject_cast<const QMenuBar*>(mainWindow->menuWidget());
    return !bar || bar->isNativeMenuBar();
}

void HVStyle::drawMark(const QStyleOption* option, QPainter* painter, const QWidget* widget,
                       const QPixmap& mark)
{
    const auto* toolBar = qobject_cast<const QToolBar*>(widget);
    if (!widget || (toolBar && (toolBar->isMovable() || !isMarkOnToolBar(widget->window()))))
        return;
    const int margin = (widget->height() - sizeOf(mark).height()) / 2;
    const QRect place(option->rect.topLeft() + QPoint(margin, margin), sizeOf(mark));
    const double opacity = painter->opacity();
    painter->setOpacity(widget->isEnabled() ? 1.0 : 0.5);
    painter->drawPixmap(visualRect(option->direction, widget->rect(), place), mark);
    painter->setOpacity(opacity);
}

namespace {

/// The title with the place "[*]" that shows an unsaved change filled in; "[*][*]" stands for the
/// characters themselves.
QString shownTitle(const QWidget* window)
{
    const QString mark = "[*]";
    const QStyle* style = window->style();
    const bool isMarked = window->isWindowModified() &&
                          style->styleHint(QStyle::SH_TitleBar_ModifyNotification, nullptr, window);
    QString title = window->windowTitle();
    for (qsizetype start = title.indexOf(mark); start >= 0; start = title.indexOf(mark, start)) {
        qsizetype end = start;
        while (title.mid(end, mark.size()) == mark) end += mark.size();
        if ((end - start) / mark.size() % 2) {
            const QString star = isMarked ? QWidget::tr("*") : QString();
            title.replace(end - mark.size(), mark.size(), star);
            end += star.size() - mark.size();
        }
        start = end;
    }
    return title.replace(mark + mark, mark);
}

} // namespace

void HVStyle::drawMenuBarTitle(const QStyleOption* option, QPainter* painter, const QMenuBar* bar,
                               int margin) const
{
    const QPoint mouse = hoverPosition(bar);
    const int held = m_draggedMenuBar == bar ? m_pressedTitleBarButton : 0;
    const bool isLeftToRight = option->direction == Qt::LeftToRight;
    QRect title = option->rect;
    title.setLeft(sizeOf(m_cornerPixmap).width());
    for (QAction* action : bar->actions()) {
        const QRect item = bar->actionGeometry(action);
        if (isLeftToRight) {
            title.setLeft(std::max(title.left(), item.right()));
        } else {
            title.setRight(std::min(title.right(), item.left()));
        }
    }

    painter->setOpacity(1.0);
    static constexpr std::pair<int, const char*> buttons[] = {
        {Qt::WindowMinimizeButtonHint, "titleBarMinimize"},
        {Qt::WindowMaximizeButtonHint, "titleBarMaximize"},
        {Qt::WindowCloseButtonHint, "titleBarClose"},
    };
    for (const auto& [hint, symbol] : buttons) {
        const QRect button = titleBarButtonRect(bar, hint);
        const bool isUnderMouse = button.contains(mouse);
        const QString face = !isUnderMouse  ? "Normal"
                             : !held        ? "Hover"
                             : held == hint ? "Pressed"
                                            : "Normal";
        painter->drawPixmap(button, pixmap("titleBarButton" + face));
        painter->drawPixmap(button, pixmap(symbol));
        if (button.isNull()) continue;
        if (isLeftToRight) {
            title.setRight(std::min(title.right(), button.left()));
        } else {
            title.setLeft(std::max(title.left(), button.right()));
        }
    }
    if (!bar->parentWidget()) return;

    title.adjust(margin, margin, -margin, -margin);
    QFont font = painter->font();
    font.setWeight(QFont::Bold);
    painter->setFont(font);
    painter->setPen(color("MenuBarEmptyArea.textColor"));
    painter->drawText(title, Qt::AlignLeft | Qt::AlignVCenter,
                      painter->fontMetrics().elidedText(shownTitle(bar->parentWidget()),
                                                        Qt::ElideRight, title.width()));
}

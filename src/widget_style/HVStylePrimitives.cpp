// Frames, panels and indicators.
#include "widget_style/HVStyle.h"

#include "style/HVStyleValues.h"

#include <QtWidgets>

#include <array>
#include <map>

using namespace HVStyleValues;

namespace {

/// A palette with the colours that arrows show of this one, and always the same one for the same
/// colours: Qt keeps a picture of each arrow under its palette's key, and this style makes palettes
/// as it paints.
QPalette arrowPalette(const QPalette& source)
{
    constexpr std::array ROLES{QPalette::ButtonText, QPalette::Light, QPalette::Mid};
    std::array<QRgb, ROLES.size()> colors;
    std::transform(ROLES.begin(), ROLES.end(), colors.begin(),
                   [&](QPalette::ColorRole role) { return source.color(role).rgba(); });
    static std::map<std::array<QRgb, ROLES.size()>, QPalette> palettes;
    const auto [entry, isNew] = palettes.try_emplace(colors);
    QPalette& palette = entry->second;
    if (isNew)
        for (const QPalette::ColorRole role : ROLES)
            palette.setBrush(QPalette::All, role, source.color(role));
    return palette;
}

/// The frame around tab pages, with a shadowed strip on the side of the tabs.
void drawTabWidgetFrame(const QStyleOptionTabWidgetFrame* option, QPainter* painter)
{
    const auto [l, t, r, b] = edges(option->rect);
    const bool isSouth =
        option->shape == QTabBar::RoundedSouth || option->shape == QTabBar::TriangularSouth;
    const int tabs = isSouth ? b : t; // the edge next to the tabs
    const int away = isSouth ? t : b;
    const int in = isSouth ? -1 : 1; // one row from the tabs into the page
    const auto setPen = [&](const char* key) {
        painter->setPen(color(QString("FrameTabWidget.") + key));
    };
    painter->fillRect(option->rect, color("FrameTabWidget.backgroundColor"));
    setPen("borderLeftColor");
    drawStraight(painter, l, t, l, b);
    setPen("borderTopColor");
    drawStraight(painter, l, tabs, r, tabs);
    setPen("borderBottomColor");
    drawStraight(painter, l, away, r, away);
    setPen("borderRightColor");
    drawStraight(painter, r, away, r, tabs + 7 * in);
    drawStraight(painter, l + 1, tabs + in, r, tabs + in);
    painter->fillRect(isSouth ? corners(l + 1, b - 4, r, b - 2) : corners(l + 1, t + 2, r, t + 4),
                      color("FrameTabWidget.topBackgroundColor"));
    drawStraight(painter, l + 1, tabs + in, l + 1, tabs + 4 * in);
    setPen("borderTopColor2");
    drawStraight(painter, l + 1, tabs + 5 * in, r - 1, tabs + 5 * in);
    const int strip = isSouth ? b - 14 : t + 6;
    painter->fillRect(corners(l + 1, strip, r - 1, strip + 7),
                      gradient("FrameTabWidget.topBackgroundGradient", strip, strip + 8));
}

void drawFieldPanel(const QStyleOption* option, QPainter* painter)
{
    // A field without a frame looks like a label until somebody types in it.
    const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(option);
    if (frame && frame->lineWidth == 0 && !(option->state & QStyle::State_HasFocus)) return;
    const QRect r = option->rect;
    if (option->state & QStyle::State_HasFocus) {
        painter->setPen(pen("PanelLineEdit.hasFocus.borderPen"));
        painter->setBrush(Qt::transparent);
        drawRounded(painter, r, 2.5);
    }
    painter->setPen(pen("PanelLineEdit.borderPen"));
    drawOpenCorners(painter, r);
    painter->setPen(pen("PanelLineEdit.borderPen2"));
    drawFrame(painter, r.adjusted(2, 2, -2, -2));
    painter->fillRect(r.adjusted(3, 3, -3, -3), color("PanelLineEdit.backgroundColor"));
}

/// A checked button that stands for itself, not for one choice among several.
bool isToggle(const QAbstractButton* button)
{
    const auto* toolButton = qobject_cast<const QToolButton*>(button);
    const auto* toolBar = qobject_cast<const QToolBar*>(button->parent());
    const QAction* action = toolButton ? toolButton->defaultAction() : nullptr;
    const bool isExclusive =
        action && action->actionGroup() && action->actionGroup()->isExclusive();
    const bool isTool = toolBar && toolBar->orientation() == Qt::Vertical;
    return button->isChecked() && !button->autoExclusive() && !button->group() && !isExclusive &&
           !isTool;
}

/// Checked tool buttons reach this as raised and under the mouse. One that is only under the mouse
/// shows the same panel faintly, or it could be taken for the chosen one.
void drawToolPanel(const QStyleOption* option, QPainter* painter, const QWidget* widget)
{
    const auto* button = qobject_cast<const QAbstractButton*>(widget);
    const bool showsNoCheck = button && button->property("showsNoCheck").toBool();
    if (showsNoCheck && !button->underMouse()) return;
    const bool isOnlyHovered =
        button && (!button->isChecked() || showsNoCheck) && !button->isDown();
    QRect r = option->rect;
    QString state = "stateMouseOver";
    if (!(option->state & QStyle::State_MouseOver) ||
        (button && !showsNoCheck && isToggle(button))) {
        if (!(option->state & (QStyle::State_On | QStyle::State_MouseOver))) return;
        state = "stateOn";
        r.adjust(1, 1, -1, -1);
    }
    const double opacity = painter->opacity();
    if (isOnlyHovered) painter->setOpacity(opacity * 0.4);
    painter->fillRect(r.adjusted(1, 1, -1, -1),
                      color("PanelButtonTool." + state + ".backgroundColor"));
    painter->setPen(pen("PanelButtonTool." + state + ".borderPen"));
    drawOpenCorners(painter, r.adjusted(-1, -1, 1, 1));
    painter->setOpacity(opacity);
}

/// The scroll buttons of a tab bar look like tabs.
void drawTabScrollButton(const QStyleOption* option, QPainter* painter, const QWidget* widget,
                         const QStyle* style)
{
    QStyleOptionTab tab;
    tab.state = option->state;
    tab.rect = option->rect.adjusted(0, 0, 2, 0);
    painter->fillRect(tab.rect.adjusted(0, 0, 0, -2), color("PanelButtonTool.backgroundColor"));
    const int arrow = widget->property("arrowType").toInt();
    if (arrow == Qt::LeftArrow && option->direction == Qt::LeftToRight) tab.rect.translate(1, 0);
    if (arrow == Qt::RightArrow && option->direction == Qt::RightToLeft) tab.rect.translate(-1, 0);
    style->proxy()->drawControl(QStyle::CE_TabBarTabShape, &tab, painter, widget);
}

void drawIconModeItem(const QStyleOption* option, QPainter* painter, const QWidget* widget,
                      const QStyle* style)
{
    if (!(option->state & QStyle::State_Selected)) return;
    const QString key = "PanelItemViewItem.iconMode.";
    const auto [l, t, r, b] = edges(option->rect);
    const QRect text = style->proxy()->subElementRect(QStyle::SE_ItemViewItemText, option, widget);
    const QRect icon =
        style->proxy()->subElementRect(QStyle::SE_ItemViewItemDecoration, option, widget);
    painter->setPen(pen(key + "textRoundedBorderPen"));
    drawRounded(painter, corners(l + 1, text.top(), r - 1, text.bottom() - 1), 1.25);
    painter->fillRect(corners(l + 2, text.top() + 1, r - 2, text.bottom() - 2),
                      gradient(key + "backgroundGradient", text.top() + 1, text.bottom() - 2));
    painter->setPen(pen(key + "decorationRoundedBorderPen"));
    drawRounded(painter, corners(l + 1, icon.top() - 1, r - 1, icon.bottom() + 1), 1.25);
    painter->fillRect(
        corners(l + 2, icon.top(), r - 2, icon.bottom()),
        HVStyleConfig::instance()->value<QLinearGradient>(key + "decorationBackgroundGradient"));
}

/// The cells of one row join into one rounded shape.
void drawRowItem(const QStyleOptionViewItem* item, QPainter* painter, const QWidget* widget)
{
    const QString key = item->state & QStyle::State_Selected
                            ? "PanelItemViewItem.selectedAndSorted."
                            : "PanelItemViewItem.notSelectedAndSorted.";
    const auto [l, t, r, b] = edges(item->rect);
    const auto* view = qobject_cast<const QAbstractItemView*>(widget);
    const QBrush ground = gradient(key + "backgroundGradient", t + 2, b - 2);
    painter->setPen(pen(key + "borderPen"));
    if (view && view->indexWidget(item->index)) return;

    // A list has one column and names no positions.
    const auto position = qobject_cast<const QListView*>(widget) ? QStyleOptionViewItem::OnlyOne
                                                                 : item->viewItemPosition;
    painter->setBrush(Qt::NoBrush);
    drawRounded(painter, item->rect.adjusted(1, 1, -1, -1), 1.25);
    if (position == QStyleOptionViewItem::Invalid) return;
    const bool isLeftToRight = item->direction == Qt::LeftToRight;
    const auto first = isLeftToRight ? QStyleOptionViewItem::Beginning : QStyleOptionViewItem::End;
    const auto last = isLeftToRight ? QStyleOptionViewItem::End : QStyleOptionViewItem::Beginning;
    const bool joinsRight = position == first || position == QStyleOptionViewItem::Middle;
    const bool joinsLeft = position == last || position == QStyleOptionViewItem::Middle;
    if (joinsRight) drawStraight(painter, r - 1, t + 1, r - 1, b - 1);
    if (joinsLeft) {
        drawStraight(painter, l, t + 1, l, b - 1);
        drawStraight(painter, l + 1, t + 1, l + 1, b - 1);
    }
    painter->fillRect(corners(joinsLeft ? l : l + 2, t + 2, joinsRight ? r - 1 : r - 2, b - 2),
                      ground);
}

/// The separator between dock areas; the handles of splitters run on into it.
void drawDockHandle(const QStyleOption* option, QPainter* painter, const QWidget* widget)
{
    const auto [l, t, r, b] = edges(option->rect);
    painter->save();
    painter->setClipRect(option->rect);
    painter->setPen(pen("IndicatorDockWidgetResizeHandle.borderPen"));
    painter->setBrush(color("IndicatorDockWidgetResizeHandle.backgroundColor"));
    drawFrame(painter, option->rect);
    painter->fillRect(option->rect.width() > option->rect.height()
                          ? corners(l, t + 1, r, b - 1)
                          : corners(l + 1, t - 2, r - 1, b + 1),
                      painter->brush());

    const auto splitters = widget ? widget->findChildren<QSplitter*>() : QList<QSplitter*>();
    for (const QSplitter* splitter : splitters) {
        const int width = splitter->handleWidth();
        int pos = -width;
        for (const int size : splitter->sizes()) {
            if (pos >= 0 && splitter->orientation() == Qt::Horizontal) {
                const QPoint p = splitter->mapTo(widget, QPoint(pos + 1, -1));
                painter->fillRect(
                    corners(p.x(), p.y(), p.x() + width - 3, p.y() + splitter->height() + 1),
                    painter->brush());
            } else if (pos >= 0) {
                const QPoint p = splitter->mapTo(widget, QPoint(-1, pos + 1));
                painter->fillRect(
                    corners(p.x(), p.y(), p.x() + splitter->width() + 1, p.y() + width - 3),
                    painter->brush());
            }
            pos += size + width;
        }
    }
    painter->restore();
}

/// Close buttons leave the add-tab button free that may lie over them.
void drawTabClose(const QStyleOption* option, QPainter* painter, const QWidget* widget,
                  const QPoint& mouse)
{
    const QRect addButton = widget ? addTabButtonRect(widget->parentWidget()) : QRect();
    QRegion region(option->rect);
    if (!addButton.isNull())
        region -= QRect(widget->mapFromParent(addButton.topLeft() - QPoint(2, 0)),
                        addButton.size() + QSize(2, 0));
    const bool isUnderMouse = region.contains(mouse);
    const char* face =
        isUnderMouse && option->state & QStyle::State_Sunken   ? "titleBarButtonPressed"
        : isUnderMouse && option->state & QStyle::State_Raised ? "titleBarButtonHover"
                                                               : "titleBarButtonNormal";
    painter->save();
    painter->setClipRegion(region);
    painter->setRenderHint(QPainter::SmoothPixmapTransform);
    for (const char* key : {face, "titleBarClose"}) painter->drawPixmap(option->rect, pixmap(key));
    painter->restore();
}

/// `lower` brings the picture down to the middle of the text beside it.
void drawToggle(const QStyleOption* option, QPainter* painter, const QString& kind, int lower)
{
    const auto [l, t, r, b] = edges(option->rect);
    const bool isHovered =
        option->state & QStyle::State_MouseOver && option->state & QStyle::State_Enabled;
    const QPixmap picture =
        pixmap(kind + (option->state & QStyle::State_On ? "Checked" : "Unchecked") +
               (option->state & QStyle::State_HasFocus ? "Selected"
                : isHovered                            ? "Hover"
                                                       : "Default"));
    painter->drawPixmap((l + r) / 2 - qRound(sizeOf(picture).width() / 2.0),
                        (t + b) / 2 - qRound((sizeOf(picture).height() - lower) / 2.0), picture);
}

void drawBranch(const QStyleOption* option, QPainter* painter)
{
    QPen pen = painter->pen();
    pen.setWidth(2);
    painter->setPen(pen);
    if (!(option->state & QStyle::State_Children)) return;
    const auto [l, t, r, b] = edges(option->rect);
    const int x = (l + r) / 2;
    const int y = (t + b) / 2;
    if (!(option->state & QStyle::State_Open)) painter->drawLine(x, y - 2, x, y + 2);
    painter->drawLine(x - 2, y, x + 2, y);
}

void drawSortArrow(const QStyleOptionHeader* header, QPainter* painter)
{
    if (header->sortIndicator == QStyleOptionHeader::None) return;
    const QRect r = header->rect;
    QPixmap arrow(r.size());
    arrow.fill(Qt::transparent);
    QPainter arrowPainter(&arrow);
    arrowPainter.setPen(Qt::black);
    arrowPainter.setBrush(Qt::black);
    const int w = r.width();
    const int h = r.height();
    arrowPainter.drawPolygon(QPolygon({{w / 2, h - 1}, {w / 2 - 1, h - 1}, {0, 0}, {w - 1, 0}}));
    arrowPainter.end();
    if (header->sortIndicator == QStyleOptionHeader::SortUp) {
        painter->drawPixmap(r, arrow);
    } else {
        painter->drawPixmap(r, arrow.transformed(QTransform().rotate(180)));
    }
}

} // namespace

bool HVStyle::drawFramePrimitive(PrimitiveElement element, const QStyleOption* option,
                                 QPainter* painter, const QWidget* widget) const
{
    const auto [l, t, r, b] = edges(option->rect);
    switch (element) {
    case PE_Frame: {
        const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(option);
        if (!frame || frame->frameShape != QFrame::StyledPanel) return false;
        if (widget && widget->inherits("QComboBoxPrivateContainer")) {
            painter->setPen(pen("Frame.borderPen"));
            painter->fillRect(option->rect, color("Frame.backgroundColor"));
            drawFrame(painter, option->rect);
        } else {
            proxy()->drawPrimitive(PE_PanelLineEdit, option, painter, widget);
        }
        return true;
    }
    case PE_FrameMenu:
        painter->fillRect(option->rect, color("FrameMenu.backgroundColor"));
        return true;
    case PE_FrameTabWidget: {
        const auto* frame = qstyleoption_cast<const QStyleOptionTabWidgetFrame*>(option);
        if (frame) drawTabWidgetFrame(frame, painter);
        return frame;
    }
    case PE_FrameTabBarBase: {
        const auto* tab = qstyleoption_cast<const QStyleOptionTab*>(option);
        const bool isNorth = tab && tab->shape == QTabBar::RoundedNorth;
        painter->fillRect(isNorth ? corners(l, t, r, b - 2) : corners(l, t + 2, r, b),
                          color("FrameTabBarBase.backgroundColor"));
        return true;
    }
    default:
        return false;
    }
}

bool HVStyle::drawPanelPrimitive(PrimitiveElement element, const QStyleOption* option,
                                 QPainter* painter, const QWidget* widget) const
{
    const QObject* parent = widget ? widget->parent() : nullptr;
    switch (element) {
    case PE_PanelMenu:
        painter->fillRect(option->rect, color("PanelMenu.backgroundColor"));
        return true;
    case PE_PanelScrollAreaCorner:
        painter->fillRect(option->rect, color("ScrollBarAddPage.backgroundColor"));
        return true;
    case PE_PanelStatusBar:
        painter->fillRect(corners(option->rect.left(), option->rect.top(), option->rect.right(),
                                  option->rect.top()),
                          pen("PanelStatusBar.borderTopPen").color());
        return true;
    case PE_PanelLineEdit:
        if (!qobject_cast<const QComboBox*>(parent) &&
            !qobject_cast<const QAbstractSpinBox*>(parent))
            drawFieldPanel(option, painter);
        return true;
    case PE_PanelButtonTool:
        if (qobject_cast<const QTabBar*>(parent) || qobject_cast<const QTabWidget*>(parent)) {
            drawTabScrollButton(option, painter, widget, this);
        } else {
            drawToolPanel(option, painter, widget);
        }
        return true;
    case PE_PanelItemViewItem: {
        const auto* item = qstyleoption_cast<const QStyleOptionViewItem*>(option);
        const auto* list = qobject_cast<const QListView*>(widget);
        if (!item) return false;
        if (list && list->viewMode() == QListView::IconMode) {
            drawIconModeItem(option, painter, widget, this);
        } else {
            drawRowItem(item, painter, widget);
        }
        return true;
    }
    default:
        return false;
    }
}

bool HVStyle::drawIndicatorPrimitive(PrimitiveElement element, const QStyleOption* option,
                                     QPainter* painter, const QWidget* widget) const
{
    const auto [l, t, r, b] = edges(option->rect);
    switch (element) {
    case PE_IndicatorArrowDown:
    case PE_IndicatorArrowLeft:
    case PE_IndicatorArrowRight:
    case PE_IndicatorArrowUp: {
        QStyleOption arrow(*option);
        arrow.palette = arrowPalette(option->palette);
        if (qobject_cast<const QMenu*>(widget)) arrow.rect.translate(0, 1); // level with the text
        QProxyStyle::drawPrimitive(element, &arrow, painter, widget);
        return true;
    }
    case PE_IndicatorBranch:
        drawBranch(option, painter);
        return true;
    case PE_IndicatorCheckBox:
        drawToggle(option, painter, "checkbox", 4);
        return true;
    case PE_IndicatorItemViewItemCheck: {
        if (option->state & State_NoChange) return false;
        QStyleOption box(*option);
        box.state &= ~(State_HasFocus | State_MouseOver); // those of the whole row
        drawToggle(&box, painter, "checkbox", 4);
        return true;
    }
    case PE_IndicatorRadioButton:
        drawToggle(option, painter, "radiobutton", 5);
        return true;
    case PE_IndicatorDockWidgetResizeHandle:
        drawDockHandle(option, painter, widget);
        return true;
    case PE_IndicatorHeaderArrow: {
        const auto* header = qstyleoption_cast<const QStyleOptionHeader*>(option);
        if (header) drawSortArrow(header, painter);
        return header;
    }
    case PE_IndicatorToolBarSeparator: {
        const int x = l + option->rect.width() / 2;
        painter->setPen(pen("IndicatorToolBarSeparator.pen1"));
        drawStraight(painter, x, t + 7, x, b - 8);
        painter->setPen(pen("IndicatorToolBarSeparator.pen2"));
        drawStraight(painter, x - 1, t + 7, x - 1, b - 8);
        return true;
    }
    case PE_IndicatorTabTear: {
        const auto* source = qstyleoption_cast<const QStyleOptionTab*>(option);
        if (!source) return false;
        QStyleOptionTab tab(*source);
        tab.palette.setBrush(QPalette::All, QPalette::Light,
                             color(tab.state & State_Selected
                                       ? "IndicatorTabTear.selectedColor"
                                       : "IndicatorTabTear.notSelectedColor"));
        tab.state |= State_Selected;
        QProxyStyle::drawPrimitive(element, &tab, painter, widget);
        return true;
    }
    case PE_IndicatorTabClose:
        drawTabClose(option, painter, widget, hoverPosition(widget));
        return true;
    default:
        return false;
    }
}

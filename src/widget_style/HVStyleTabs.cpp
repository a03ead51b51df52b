// Tabs, the headers of collapsible sections, and the sections of table headers.
#include "widget_style/HVStyle.h"

#include "style/HVStyleValues.h"

#include <QtWidgets>

using namespace HVStyleValues;

namespace {

/// The text of the tab shape that serves as the add-tab button's ground.
const QString addButtonMarker = "dontdrawmeimtheaddbutton";

void drawSelectedTab(const QRect& tab, bool isNorth, QPainter* painter)
{
    const auto [l, t, r, b] = edges(tab);
    const int outer = isNorth ? t + 1 : b - 1; // the row along the edge away from the pages
    painter->save();
    painter->setClipRect(isNorth ? tab.adjusted(0, 0, 0, -2) : tab.adjusted(0, 2, 0, 0));
    painter->setPen(pen("TabBarTabShape.selected.borderPen"));
    painter->setBrush(Qt::NoBrush);
    drawFrame(painter, corners(l, t, r, b + 1));
    painter->restore();

    const int from = isNorth ? t + 2 : b - 2;
    const int to = isNorth ? b : t;
    painter->fillRect(isNorth ? corners(l + 2, t + 2, r - 2, b) : corners(l + 2, t, r - 2, b),
                      gradient("TabBarTabShape.selected.borderGradient", from, to));
    const QBrush sides = gradient("TabBarTabShape.selected.backgroundGradient", from, to);
    for (const int x : {l + 1, r - 1})
        painter->fillRect(isNorth ? corners(x, t + 2, x, b + 1) : corners(x, t, x, b - 1), sides);

    painter->setPen(pen("TabBarTabShape.selected.borderPen2"));
    drawStraight(painter, l + 2, outer, r - 2, outer);
    const int corner = isNorth ? t + 1 : b - 2;
    for (const int x : {l + 1, r - 1})
        painter->fillRect(x, corner, 1, 1, color("TabBarTabShape.selected.cornerColor"));
}

void drawOtherTab(const QRect& tab, bool isNorth, const QString& gradientKey, QPainter* painter)
{
    const auto [l, t, r, b] = edges(tab);
    painter->save();
    painter->setClipRect(isNorth ? tab.adjusted(0, 0, 0, -2) : tab.adjusted(0, 2, 0, 0));
    painter->setPen(pen("TabBarTabShape.borderPen"));
    painter->setBrush(Qt::NoBrush);
    drawFrame(painter, corners(l, t, r, b + 1));
    painter->fillRect(corners(l + 1, t + 1, r - 1, b),
                      isNorth ? gradient(gradientKey, t + 1, b) : gradient(gradientKey, b - 1, t));
    painter->restore();

    painter->setPen(pen("TabBarTabShape.borderPen2"));
    drawStraight(painter, l, isNorth ? b - 1 : t + 1, r, isNorth ? b - 1 : t + 1);
    painter->setPen(pen("TabBarTabShape.borderPen3"));
    drawStraight(painter, l, isNorth ? b : t, r, isNorth ? b : t);
}

bool isScrollButton(const QWidget* widget)
{
    const auto* button = qobject_cast<const QToolButton*>(widget);
    return button && button->arrowType() != Qt::NoArrow;
}

} // namespace

bool HVStyle::drawTabControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                             const QWidget* widget) const
{
    const auto* tab = qstyleoption_cast<const QStyleOptionTab*>(option);
    if (!tab) return false;
    if (element == CE_TabBarTabLabel) {
        drawTabLabel(*tab, painter, widget);
    } else if (element == CE_TabBarTabShape) {
        drawTabShape(*tab, painter, widget);
    } else {
        return false;
    }
    return true;
}

void HVStyle::drawTabLabel(QStyleOptionTab tab, QPainter* painter, const QWidget* widget) const
{
    const QRect addButton = addTabButtonRect(widget);
    tab.rect.adjust(0, 0, -addTabButtonWidth(tab, widget), 0);
    tab.palette.setBrush(QPalette::All, QPalette::WindowText,
                         color(tab.state & State_Selected ? "TabBarTabLabel.selected.textColor"
                                                          : "TabBarTabLabel.textColor"));
    painter->save();
    if (!addButton.isNull())
        painter->setClipRegion(QRegion(tab.rect) - addButton.adjusted(-2, 0, 0, 0));
    QProxyStyle::drawControl(CE_TabBarTabLabel, &tab, painter, widget);
    painter->restore();
}

void HVStyle::drawTabShape(const QStyleOptionTab& tab, QPainter* painter,
                           const QWidget* widget) const
{
    const QRect addButton = tab.text == addButtonMarker ? QRect() : addTabButtonRect(widget);
    const QRect rect = tab.rect.adjusted(0, 0, -2 - addTabButtonWidth(tab, widget), 0);
    const bool isNorth = tab.shape == QTabBar::RoundedNorth;
    if (tab.state & State_Selected) {
        drawSelectedTab(rect, isNorth, painter);
    } else {
        const QPoint mouse = hoverPosition(widget);
        const bool isHovered = tab.state & State_Enabled && rect.contains(mouse) &&
                               !addButton.contains(mouse) &&
                               !isScrollButton(widget->childAt(mouse));
        drawOtherTab(rect, isNorth,
                     tab.state & State_Sunken ? "TabBarTabShape.pressed.backgroundGradient"
                     : isHovered              ? "TabBarTabShape.hovered.backgroundGradient"
                                              : "TabBarTabShape.backgroundGradient",
                     painter);
    }
    if (!addButton.isNull()) drawAddTabButton(tab, addButton, painter, widget);
}

/// A plus on the shape of a small tab.
void HVStyle::drawAddTabButton(QStyleOptionTab ground, const QRect& button, QPainter* painter,
                               const QWidget* widget) const
{
    const auto [l, t, r, b] = edges(button);
    painter->fillRect(corners(l - 2, t, r, b - 2), color("TabBarTabShape.plusButton.regionColor"));
    ground.rect = button;
    ground.position = QStyleOptionTab::Beginning;
    ground.text = addButtonMarker;
    ground.state &= ~(State_Selected | State_Sunken);
    if (m_pressedAddTabBar == widget && button.contains(hoverPosition(widget)))
        ground.state |= State_Sunken;
    proxy()->drawControl(CE_TabBarTabShape, &ground, painter, widget);

    static const QPolygon plus({{4, 0},
                                {5, 0},
                                {5, 4},
                                {9, 4},
                                {9, 5},
                                {5, 5},
                                {5, 9},
                                {4, 9},
                                {4, 5},
                                {0, 5},
                                {0, 4},
                                {4, 4}});
    painter->setPen(pen("TabBarTabShape.plusButton.borderPen"));
    painter->setBrush(color("TabBarTabShape.plusButton.backgroundColor"));
    painter->drawPolygon(plus.translated(l + 6, t + 8));
}

namespace {

void drawToolBoxTab(const QStyleOptionToolBox* tab, QPainter* painter)
{
    const auto [l, t, r, b] = edges(tab->rect);
    const QString prefix =
        tab->state & QStyle::State_MouseOver ? "ToolBoxTab.mouseOver." : "ToolBoxTab.";
    painter->setBrush(Qt::NoBrush);
    painter->setPen(pen(prefix + "borderPen"));
    drawFrame(painter, tab->rect);
    painter->setPen(pen(prefix + "borderBottomPen"));
    drawStraight(painter, l + 1, b, r, b);
    painter->setPen(pen("ToolBoxTab.borderRightPen"));
    drawStraight(painter, r, b - 1, r, t + 1);
    painter->fillRect(corners(l + 1, t + 1, r - 1, b - 1),
                      gradient(prefix + "backgroundGradient", t + 1, b - 1));

    const bool isLeftToRight = tab->direction == Qt::LeftToRight;
    const QPixmap arrow = pixmap(tab->state & QStyle::State_Selected ? "arrowDown"
                                 : isLeftToRight                     ? "arrowRight"
                                                                     : "arrowLeft");
    const QRect mark(QPoint(l + 10, (tab->rect.height() - sizeOf(arrow).height()) / 2),
                     sizeOf(arrow));
    const QRect title = corners(l + 42, t, r, b);
    painter->setPen(color(prefix + "textColor"));
    painter->drawPixmap(QStyle::visualRect(tab->direction, tab->rect, mark), arrow);
    painter->drawText(QStyle::visualRect(tab->direction, tab->rect, title),
                      int(Qt::AlignVCenter | (isLeftToRight ? Qt::AlignLeft : Qt::AlignRight)),
                      tab->fontMetrics.elidedText(tab->text, Qt::ElideRight, title.width()));
}

} // namespace

bool HVStyle::drawHeaderControl(ControlElement element, const QStyleOption* option,
                                QPainter* painter, const QWidget* widget) const
{
    if (element == CE_ToolBoxTab) {
        const auto* tab = qstyleoption_cast<const QStyleOptionToolBox*>(option);
        if (tab) drawToolBoxTab(tab, painter);
        return tab;
    }
    const auto* header = qstyleoption_cast<const QStyleOptionHeader*>(option);
    if (!header) return false;
    if (element == CE_Header) {
        drawHeader(*header, painter, widget);
    } else if (element == CE_HeaderSection) {
        drawHeaderSection(*header, painter, widget);
    } else {
        return false;
    }
    return true;
}

/// The base style would ask itself for the places of label and arrow.
void HVStyle::drawHeader(const QStyleOptionHeader& header, QPainter* painter,
                         const QWidget* widget) const
{
    painter->save();
    painter->setClipRect(header.rect);
    proxy()->drawControl(CE_HeaderSection, &header, painter, widget);
    QStyleOptionHeader part(header);
    part.rect = proxy()->subElementRect(SE_HeaderLabel, &header, widget);
    if (part.rect.isValid()) proxy()->drawControl(CE_HeaderLabel, &part, painter, widget);
    part.rect = proxy()->subElementRect(SE_HeaderArrow, &header, widget);
    if (header.sortIndicator != QStyleOptionHeader::None)
        proxy()->drawPrimitive(PE_IndicatorHeaderArrow, &part, painter, widget);
    painter->restore();
}

void HVStyle::drawHeaderSection(const QStyleOptionHeader& header, QPainter* painter,
                                const QWidget* widget) const
{
    const auto [l, t, r, b] = edges(header.rect);
    const bool isSorted = header.sortIndicator != QStyleOptionHeader::None;
    const bool hasLeftNeighbour =
        header.position == QStyleOptionHeader::Middle || header.position == QStyleOptionHeader::End;
    const QBrush ground = gradient(isSorted ? "HeaderSection.backgroundGradient2"
                                            : "HeaderSection.backgroundGradient",
                                   2, b - t - 2);
    painter->setOpacity(1.0);
    painter->setPen(pen("HeaderSection.borderPen"));
    painter->setBrush(ground);
    drawFrame(painter, corners(hasLeftNeighbour ? l - 1 : l, t, r, b));

    // The zone at the right end opens the column menu; while it is open, only its own section
    // shows one.
    const auto* menu = widget ? widget->findChild<QMenu*>() : nullptr;
    const bool isOpen =
        menu && menu->pos() == widget->mapToGlobal(QPoint(r - 19, widget->height()));
    const bool isActive = header.state & State_Active && header.state & State_Enabled;
    const bool hasZone = header.orientation == Qt::Horizontal &&
                         (header.section > 0 || !header.text.isEmpty()) && (!menu || isOpen);
    if (hasZone && isActive && header.rect.contains(hoverPosition(widget)))
        drawColumnMenuZone(header.rect, ground, isOpen, painter, widget);
}

void HVStyle::drawColumnMenuZone(const QRect& section, const QBrush& ground, bool isOpen,
                                 QPainter* painter, const QWidget* widget) const
{
    const auto [l, t, r, b] = edges(section);
    if (isOpen) {
        QLinearGradient turned = *static_cast<const QLinearGradient*>(ground.gradient());
        const QGradientStops stops = turned.stops();
        if (stops.size() > 1) {
            turned.setColorAt(0, stops[1].second);
            turned.setColorAt(1, stops[0].second);
        }
        painter->setBrush(turned);
        drawFrame(painter, corners(r - 19, t, r, b));
    }
    painter->setPen(pen("HeaderSection.borderLeftPen"));
    drawStraight(painter, r - 19, 1, r - 19, b - 1);
    QStyleOptionHeader arrow;
    arrow.sortIndicator = QStyleOptionHeader::SortUp;
    arrow.rect = corners(r - 13, 10, r - 6, 13);
    proxy()->drawPrimitive(PE_IndicatorHeaderArrow, &arrow, painter, widget);
}

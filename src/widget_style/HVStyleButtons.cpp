// Buttons, tool bars, splitters, scroll bars and the items of lists.
#include "widget_style/HVStyle.h"

#include "style/HVStyleValues.h"
#include "widgets/DockWidgetTitleBar.h"

#include <QtWidgets>

using namespace HVStyleValues;

namespace {

// Works from the back to the front: the gradient face, a focus ring, then the border. At the end
// it may change the palette of the widget itself, because the label is not drawn here.
void drawPushButton(const QStyleOptionButton* button, QPainter* painter, const QWidget* widget)
{
    // A flat button shows its face only while mouse or keyboard are on it.
    const QStyle::State keyboard = QStyle::State_HasFocus | QStyle::State_KeyboardFocusChange;
    // Both keyboard flags have to be set, so focus gained by a mouse click leaves a flat button
    // bare. Returning here also skips the palette change at the end, so an idle flat button keeps
    // the text colour it had.
    if (button->features & QStyleOptionButton::Flat &&
        !(button->state & (QStyle::State_MouseOver | QStyle::State_Sunken)) &&
        (button->state & keyboard) != keyboard)
        return;
    const QRect r = button->rect;
    const bool isDefault = button->features & QStyleOptionButton::DefaultButton;
    const QString state =
        button->state & QStyle::State_Sunken ? "PushButtonBevel.pressed." : "PushButtonBevel.";
    // The gradient runs over the same rows that are filled. For a button with rows 0 to 23, both
    // cover 2 to 21. A pressed default button takes the key
    // "PushButtonBevel.pressed.defaultBackgroundGradient".
    painter->fillRect(
        r.adjusted(2, 2, -2, -2),
        gradient(state + (isDefault ? "defaultBackgroundGradient" : "backgroundGradient"),
                 r.top() + 2, r.bottom() - 2));
    // The ring comes before the border, so the border stays on top wherever the two meet.
    if (button->state & QStyle::State_HasFocus) {
        painter->setPen(pen("PushButtonBevel.focusBorderPen"));
        drawRounded(painter, r, 2.5);
    }
    painter->setPen(
        pen(isDefault ? "PushButtonBevel.defaultBorderPen" : "PushButtonBevel.borderPen"));
    drawOpenCorners(painter, r);

    // The label takes its colour from the widget. Setting it makes the widget paint again, so only
    // a real change may do that.
    const QColor text =
        color(isDefault ? "PushButtonBevel.defaultTextColor" : "PushButtonBevel.textColor");
    if (!widget || widget->palette().color(QPalette::ButtonText) == text) return;
    QPalette palette = widget->palette();
    palette.setBrush(QPalette::All, QPalette::ButtonText, text);
    // A style gets its widgets as const, hence the cast. The paint that this call triggers finds
    // the colour equal in the test above and stops there, which ends the cycle.
    const_cast<QWidget*>(widget)->setPalette(palette);
}

/// Draws a text that does not fit its button; false when it fits.
bool drawElidedLabel(const QStyleOption* option, QPainter* painter, const QToolButton* button)
{
    const QFontMetrics metrics(button->font());
    const QRect r = option->rect;
    // A text exactly as wide as the button counts as not fitting: with a text of 60 pixels, a
    // width of 61 is left to the base style and a width of 60 is drawn here.
    if (r.width() > metrics.boundingRect(button->text()).width()) return false;
    painter->save();
    if (option->state & (QStyle::State_Sunken | QStyle::State_MouseOver))
        painter->setPen(color("ToolButton.stateOn.textColor"));
    // The point given to drawText is the left end of the baseline, so the descent is kept free
    // below it: a height of 20 and a descent of 4 put the baseline at 16.
    painter->drawText(r.left(), r.height() - metrics.descent(),
                      metrics.elidedText(button->text(), Qt::ElideRight, r.width()));
    painter->restore();
    return true;
}

/// The handles of splitters inside this one run on through its own handle.
void joinNestedSplitters(const QSplitter* splitter, const QWidget* handle, QPainter* painter)
{
    // Start of the current child along the splitter's own direction. With sizes 100 and 200 and a
    // handle of 4, the children start at 0 and 104.
    int pos = 0;
    const QList<int> sizes = splitter->sizes();
    for (int i = 0; i < sizes.size(); ++i) {
        const auto* nested = qobject_cast<const QSplitter*>(splitter->widget(i));
        // Only a direct child that runs crosswise has handles that meet this one at a right angle;
        // a nested splitter of the same direction adds nothing.
        if (nested && nested->orientation() != splitter->orientation()) {
            const QList<int> nestedSizes = nested->sizes();
            const int width = nested->handleWidth();
            int offset = 0;
            // A handle follows each part but the last, so the loop stops one short. Sizes 50, 70
            // and 80 with a handle width of 4 give handles at 50 and 124.
            for (int j = 0; j + 1 < nestedSizes.size(); ++j) {
                offset += nestedSizes[j];
                if (nested->orientation() == Qt::Horizontal) {
                    // mapFrom needs the splitter to be an ancestor of the handle, which the caller
                    // checks. Along the child, the fill reaches one pixel past both ends, and that
                    // overhang is what lands on the neighbouring outer handles. Across, it leaves
                    // one pixel free on each side of the nested handle's width.
                    const QPoint p = handle->mapFrom(splitter, QPoint(offset, pos));
                    painter->fillRect(
                        corners(p.x() + 1, p.y() - 1, p.x() + width - 2, p.y() + sizes[i]),
                        color("Splitter.horizontalSeparator"));
                } else {
                    // The same strip with the axes swapped: the nested handles lie one below the
                    // other, and the overhang is to the left and right.
                    const QPoint p = handle->mapFrom(splitter, QPoint(pos, offset));
                    painter->fillRect(
                        corners(p.x() - 1, p.y() + 1, p.x() + sizes[i], p.y() + width - 2),
                        color("Splitter.verticalSeparator"));
                }
                offset += width;
            }
        }
        pos += sizes[i] + splitter->handleWidth();
    }
}

// The horizontal state means that the splitter's children stand side by side, so the handle itself
// is an upright bar. The splitter may be null; then the plain handle is painted without joints.
void drawSplitter(const QStyleOption* option, QPainter* painter, const QSplitter* splitter)
{
    const auto [l, t, r, b] = edges(option->rect);
    const bool isHorizontal = option->state & QStyle::State_Horizontal;
    painter->save();
    painter->setPen(pen("Splitter.borderPen"));
    painter->setBrush(color("Splitter.backgroundColor"));
    // The frame is drawn one pixel too long at both ends and the fill then runs over those ends.
    // Only the two long border lines remain, and the handle looks open where it meets its
    // surroundings.
    drawFrame(painter, isHorizontal ? corners(l, t - 1, r, b + 1) : corners(l - 1, t, r + 1, b));
    painter->fillRect(isHorizontal ? corners(l + 1, t - 2, r - 1, b + 2)
                                   : corners(l - 1, t + 1, r + 1, b - 1),
                      painter->brush());
    // The widget passed in is the splitter, so the handle being painted can be found only through
    // the paint device. When the painter works on something else, such as a pixmap, the cast gives
    // null and the joints are left out.
    const auto* handle = dynamic_cast<const QWidget*>(painter->device());
    if (splitter && handle && splitter->isAncestorOf(handle))
        joinNestedSplitters(splitter, handle, painter);
    painter->restore();
}

// Serves the slider and both arrow buttons. The colours come from the keys below `key`, and an
// empty `arrow` marks the slider.
void drawScrollBarPart(const QStyleOption* option, const QString& key, const QString& arrow,
                       QPainter* painter)
{
    const bool isHorizontal = option->state & QStyle::State_Horizontal;
    painter->setRenderHint(QPainter::Antialiasing);
    painter->fillRect(option->rect, color(key + ".backgroundColor"));
    QRect r = option->rect;
    // The slider is shortened by 2 pixels at both ends of its run, after the full rectangle got
    // its background: an upright one of 60 pixels shows a face within 56. Arrow buttons keep their
    // full size.
    if (arrow.isEmpty())
        r.adjust(isHorizontal ? 2 : 0, isHorizontal ? 0 : 2, isHorizontal ? -2 : 0,
                 isHorizontal ? 0 : -2);
    painter->setPen(pen(key + ".borderPen"));
    painter->setBrush(Qt::transparent);
    painter->drawRoundedRect(QRectF(r).adjusted(1.5, 1.5, -1, -1), 5, 5);
    QPainterPath face;
    face.addRoundedRect(QRectF(r).adjusted(2, 2, -1, -1), 5, 5);
    // Pressed is tested before hovered, because a pressed part usually has the mouse over it as
    // well and must then show the pressed colour.
    painter->fillPath(
        face, color(key + (option->state & QStyle::State_Sunken      ? ".pressed.backgroundColor2"
                           : option->state & QStyle::State_MouseOver ? ".mouseOver.backgroundColor2"
                                                                     : ".backgroundColor2")));
    if (!arrow.isEmpty()) painter->drawPixmap(option->rect, pixmap("scrollbarArrow" + arrow));
}

/// The title strip of a tool bar at a main window's left edge.
void drawToolBarTitle(const QRect& bar, QPainter* painter, const QToolBar* toolBar)
{
    // The strip starts above the bar's own top edge. For a bar starting at 0 it covers -1 to 19 or
    // -6 to 14, in both cases ending before the body, which is painted from 22 on. On the right it
    // stops just before the resize handle.
    const int top = bar.top() - (isBelowBar(toolBar) ? 1 : 6);
    const QRect strip = corners(bar.left() - 1, top, bar.right() - 6, top + 20);
    painter->fillRect(strip, color("ToolBar.backgroundColor"));
    painter->setPen(pen("ToolBar.borderPen"));
    drawStraight(painter, strip.left(), strip.bottom() - 1, strip.right() - 1, strip.bottom() - 1);
    painter->setPen(pen("ToolBar.borderPen2"));
    drawStraight(painter, strip.left(), strip.bottom(), strip.right() - 1, strip.bottom());
    // The last two rows belong to the border lines, so the face and its gradient end above them:
    // with the strip's bottom at 19, the gradient ends at 17 and the lines are at 18 and 19.
    painter->fillRect(strip.adjusted(1, 1, -1, -2),
                      gradient("ToolBar.backgroundGradient", 1, strip.bottom() - 2));
    painter->setPen(color("AppPalette.active.windowTextColor"));
    painter->drawText(strip.adjusted(1, 1, -1, -2), Qt::AlignCenter, toolBar->windowTitle());
}

/// Centres the buttons of such a bar. Moving what stands right already would paint without end.
void arrangeLeftToolBar(const QToolBar* toolBar)
{
    for (QWidget* child : toolBar->findChildren<QWidget*>(Qt::FindDirectChildrenOnly)) {
        // The 5 pixels taken off are the resize handle's share of the width. A bar of 45 and a
        // button of 24 give 20 - 12 = 8.
        const int x = int((toolBar->width() - 5) * 0.5 - child->width() * 0.5);
        if (child->x() != x) child->move(x, child->y());
    }
    if (toolBar->layout()->spacing() != 6) toolBar->layout()->setSpacing(6);
}

} // namespace

// An option of the wrong type counts as not handled, so the base style gets the element. Of the
// tool button labels, only those without an icon whose text is too long are painted here.
bool HVStyle::drawButtonControl(ControlElement element, const QStyleOption* option,
                                QPainter* painter, const QWidget* widget) const
{
    if (element == CE_PushButtonBevel) {
        const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
        if (button) drawPushButton(button, painter, widget);
        return button;
    }
    if (element == CE_ComboBoxLabel) {
        const auto* source = qstyleoption_cast<const QStyleOptionComboBox*>(option);
        if (!source) return false;
        // The frame has left the right pen; the base style would take the palette's colours.
        QStyleOptionComboBox box(*source);
        for (const auto role : {QPalette::Text, QPalette::HighlightedText})
            box.palette.setBrush(QPalette::All, role, painter->pen().color());
        const QRect field =
            proxy()->subControlRect(CC_ComboBox, &box, SC_ComboBoxEditField, widget);
        // An icon takes its width and a gap of 4 from the text. A field of 100 with an icon of 16
        // leaves 100 - 2 - 20 = 78 pixels before the text is shortened.
        const int icon = box.currentIcon.isNull() ? 0 : box.iconSize.width() + 4;
        box.currentText =
            box.fontMetrics.elidedText(box.currentText, Qt::ElideRight, field.width() - 2 - icon);
        // Calls the base class directly; going through proxy() would lead back to this function
        // without end.
        QProxyStyle::drawControl(element, &box, painter, widget);
        return true;
    }
    const auto* button = qobject_cast<const QToolButton*>(widget);
    return element == CE_ToolButtonLabel && button && button->icon().isNull() &&
           drawElidedLabel(option, painter, button);
}

bool HVStyle::drawBarControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                             const QWidget* widget) const
{
    const bool isHorizontal = option->state & State_Horizontal;
    const bool isLeftToRight = option->direction == Qt::LeftToRight;
    switch (element) {
    case CE_ToolBar: {
        const auto* source = qstyleoption_cast<const QStyleOptionToolBar*>(option);
        const auto* toolBar = qobject_cast<const QToolBar*>(widget);
        // Only a bar docked on the left gets a title, a body and centred buttons. Any other tool
        // bar is painted like the empty part of the menu bar, so the two look alike.
        if (source && toolBar && source->toolBarArea == Qt::LeftToolBarArea) {
            drawToolBarTitle(option->rect, painter, toolBar);
            drawLeftToolBarBody(option, painter, toolBar, 22);
            arrangeLeftToolBar(toolBar);
        } else {
            proxy()->drawControl(CE_MenuBarEmptyArea, option, painter, widget);
        }
        return true;
    }
    case CE_ProgressBarGroove: {
        // The groove, contents and label of a progress bar are painted with one painter, so the
        // pen has to be put back for the parts that follow.
        const QPen textPen = painter->pen();
        painter->setPen(pen("PanelLineEdit.borderPen"));
        drawOpenCorners(painter, option->rect);
        painter->fillRect(option->rect.adjusted(2, 2, -2, -2),
                          color("PanelLineEdit.backgroundColor"));
        painter->setPen(textPen);
        return true;
    }
    case CE_Splitter:
        drawSplitter(option, painter, qobject_cast<const QSplitter*>(widget));
        return true;
    // In a right-to-left layout a horizontal scroll bar runs the other way, so the two arrows
    // change places; upright bars are not affected.
    case CE_ScrollBarSubLine:
        drawScrollBarPart(option, "ScrollBarSubLine",
                          !isHorizontal   ? "Up"
                          : isLeftToRight ? "Left"
                                          : "Right",
                          painter);
        return true;
    case CE_ScrollBarAddLine:
        drawScrollBarPart(option, "ScrollBarAddLine",
                          !isHorizontal   ? "Down"
                          : isLeftToRight ? "Right"
                                          : "Left",
                          painter);
        return true;
    case CE_ScrollBarSlider:
        drawScrollBarPart(option, "ScrollBarSlider", {}, painter);
        return true;
    case CE_ScrollBarAddPage:
        painter->fillRect(option->rect, color("ScrollBarAddPage.backgroundColor"));
        return true;
    case CE_ScrollBarSubPage:
        painter->fillRect(option->rect, color("ScrollBarSubPage.backgroundColor"));
        return true;
    default:
        return false;
    }
}

void HVStyle::drawLeftToolBarBody(const QStyleOption* option, QPainter* painter,
                                  const QWidget* toolBar, int top) const
{
    // The handle is painted in the coordinates of the window, which is also the widget passed on.
    // For a bar at (0, 30) the painter is shifted by -30, so a handle placed at row 30 appears at
    // the bar's own row 0. The second translation must undo the first, or the body would be
    // misplaced.
    const QPoint pos = toolBar->pos();
    const QRect placed(pos, option->rect.size());
    const int right = placed.right() - 5;
    QStyleOption handle;
    handle.rect = corners(right, placed.top(), placed.right(), placed.bottom());
    painter->translate(-pos);
    proxy()->drawPrimitive(PE_IndicatorDockWidgetResizeHandle, &handle, painter, toolBar->window());
    painter->translate(pos);

    // Of three colours the middle one stands two pixels before the edge.
    auto body = HVStyleConfig::instance()->value<QLinearGradient>("ToolBar.backgroundGradient2");
    QGradientStops stops = body.stops();
    // For a right edge of 40 the stop moves to 1 - 2/40 = 0.95, which is pixel 38. The test for
    // more than 2 keeps the stop above 0 and rules out a division by zero. Gradients with another
    // number of stops are used as they are.
    if (stops.size() == 3 && right > 2) {
        stops[1].first = 1.0 - 2.0 / right;
        body.setStops(stops);
    }
    // Both points have the same height, so the colours change only from left to right, and the
    // value 22 itself does not affect them.
    body.setStart(0, 22);
    body.setFinalStop(right, 22);
    painter->fillRect(option->rect.adjusted(0, top, -6, 0), body);
}

// Changes are made to a copy of the option, and the base class is called directly to avoid a
// recursion. What no branch handles, such as table items or unselected icons in icon mode, returns
// false.
bool HVStyle::drawItemViewItem(const QStyleOption* option, QPainter* painter,
                               const QWidget* widget) const
{
    const auto* source = qstyleoption_cast<const QStyleOptionViewItem*>(option);
    const auto* list = qobject_cast<const QListView*>(widget);
    if (!source) return false;
    QStyleOptionViewItem item(*source);
    const bool isSelected = item.state & State_Selected;

    if (qobject_cast<const QTreeView*>(widget)) {
        // In a selected row of several columns, only the first one turns bold; a row with a single
        // column counts as first too.
        if (isSelected && (item.viewItemPosition == QStyleOptionViewItem::Beginning ||
                           item.viewItemPosition == QStyleOptionViewItem::OnlyOne))
            item.font.setWeight(QFont::Bold);
        item.rect.adjust(0, 1, 0, 0);
        QProxyStyle::drawControl(CE_ItemViewItem, &item, painter, widget);
        return true;
    }
    if (list && list->viewMode() == QListView::IconMode && isSelected) {
        // The panel gets the original option, which is still selected, and so shows the selection.
        // The base style then draws icon and text from the copy, whose selected state is cleared
        // and whose text colour is set by hand.
        proxy()->drawPrimitive(PE_PanelItemViewItem, option, painter, widget);
        item.palette.setBrush(QPalette::All, QPalette::Text, color("ItemViewItem.textColor"));
        item.state &= ~State_Selected;
        QProxyStyle::drawControl(CE_ItemViewItem, &item, painter, widget);
        return true;
    }
    if (list && list->viewMode() == QListView::ListMode) {
        // The item's own background has to come first, or it would cover the selection panel. It
        // stays 2 pixels inside the item on each side.
        painter->fillRect(item.rect.adjusted(2, 2, -2, -2), item.backgroundBrush);
        proxy()->drawPrimitive(PE_PanelItemViewItem, option, painter, widget);
        // Not selected for the base style, which would tint the icon.
        if (isSelected)
            item.palette.setBrush(QPalette::All, QPalette::Text, item.palette.highlightedText());
        // With the state cleared, the base style uses the normal text colour, which is why the
        // highlighted one was copied into that role just before.
        item.state &= ~State_Selected;
        QProxyStyle::drawControl(CE_ItemViewItem, &item, painter, widget);
        return true;
    }
    return false;
}

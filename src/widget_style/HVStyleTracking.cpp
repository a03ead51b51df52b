// How the widget style follows the mouse and paints the ground of dialogs and docks.
#include "widget_style/HVStyle.h"

#include "style/HVStyleValues.h"
#include "widgets/DockWidgetTitleBar.h"
#include "widgets/HVToolBox.h"

#include <QtWidgets>

using namespace HVStyleValues;

// The shortest text that passes is "{}", since a single brace cannot be both ends. Callers can
// therefore cut one character off each side without checking the length.
bool isBraceText(const QString& text)
{
    return text.startsWith('{') && text.endsWith('}');
}

// Looks at the first action with this text; a later one with the same text does not count. A null
// bar, an unknown text and a match at the very end of the bar all give false, and the end is ruled
// out before found[1] is read.
bool actionFollowedBySeparator(const QMenuBar* bar, const QString& text)
{
    if (!bar) return false;
    const QList<QAction*> actions = bar->actions();
    const auto found = std::find_if(actions.begin(), actions.end(),
                                    [&](const QAction* action) { return action->text() == text; });
    return found != actions.end() && found + 1 != actions.end() && found[1]->isSeparator();
}

// The flag is a property of the tab bar's parent. Where the parent has no such property, the
// invalid QVariant turns into false.
bool isAddTabButtonVisible(const QWidget* tabBar)
{
    return tabBar && tabBar->parent() && tabBar->parent()->property("addTabButtonVisible").toBool();
}

static constexpr int ADD_TAB_BUTTON_WIDTH = 24;

int addTabButtonWidth(const QStyleOptionTab& tab, const QWidget* tabBar)
{
    const bool isLast =
        tab.position == QStyleOptionTab::End || tab.position == QStyleOptionTab::OnlyOneTab;
    return isLast && isAddTabButtonVisible(tabBar) ? ADD_TAB_BUTTON_WIDTH : 0;
}

QRect addTabButtonRect(const QWidget* widget)
{
    // From right - 23 to right are 24 pixel columns when both ends count, so the reach is one less
    // than the width.
    constexpr int reach = ADD_TAB_BUTTON_WIDTH - 1;
    const auto* bar = qobject_cast<const QTabBar*>(widget);
    if (!bar || !isAddTabButtonVisible(bar)) return {};
    const QRect last = bar->tabRect(bar->count() - 1);
    // The button normally lies at the right end of the last tab. If that tab ends at 200, the
    // probe falls at x = (400 - 23) / 2 = 188. A child found there covers the place, and a tab
    // that ends beyond the bar is cut off; both cases go on to the fallback below.
    const QPoint middle((2 * last.right() - reach) / 2, (last.top() + last.bottom()) / 2);
    if (!bar->childAt(middle) && last.right() <= bar->width())
        return corners(last.right() - reach, last.top(), last.right(), last.bottom());

    // Here the button moves left of the arrow buttons that scroll the tabs. With the last tab
    // ending at 500 and arrows at x 300 and 320, limit drops from 502 to 300 and the button
    // reaches from 277 to 300.
    int limit = last.right() + 2;
    for (const QToolButton* button : bar->findChildren<QToolButton*>())
        if (button->arrowType() != Qt::NoArrow) limit = std::min(limit, button->x());
    return corners(limit - reach, last.top(), limit, last.bottom());
}

namespace {

/// Lets the user choose the columns of a table at the right end of a header section.
bool openColumnMenu(QWidget* widget, const QMouseEvent* event)
{
    const QPointer<QHeaderView> header = qobject_cast<QHeaderView*>(widget->parent());
    // A cursor other than the arrow is the header's sign that the mouse is on a border between
    // sections, where a press has to start a resize.
    if (!header || header->orientation() != Qt::Horizontal || !header->model() ||
        header->cursor().shape() != Qt::ArrowCursor || header->count() < 2)
        return false;
    const int x = event->position().toPoint().x();
    const int section = header->logicalIndexAt(x);
    const int end = header->sectionPosition(section) + header->sectionSize(section);
    // Section positions count from the start of the content and x from the visible edge, so the
    // scroll offset is added. For a section that ends at 180 in a header scrolled by 30, x = 130
    // gives 160 and is refused, while 131 opens the menu.
    if (x + header->offset() <= end - 20) return false;

    // exec() runs its own event loop, in which the header can be destroyed together with this
    // child menu. The guarded pointers are null then, and the delete below does nothing.
    const QPointer<QMenu> menu = new QMenu(header);
    // Column 0 is left out, so this menu cannot hide it.
    for (int i = 1; i < header->model()->columnCount(); ++i) {
        QAction* action =
            menu->addAction(header->model()->headerData(i, Qt::Horizontal).toString());
        action->setCheckable(true);
        action->setChecked(!header->isSectionHidden(i));
        action->setData(i);
        menu->addSeparator();
    }
    header->update();
    const QPoint place(end - 20 - header->offset(), header->height());
    const QAction* chosen = menu->exec(header->mapToGlobal(place));
    // The action has already toggled itself when exec() returns, so its check mark is the state
    // that the user wants.
    if (chosen && header) header->setSectionHidden(chosen->data().toInt(), !chosen->isChecked());
    // The header's menu zones are painted only while it has no menu.
    delete menu;
    return true;
}

void paintIconBand(QWidget* viewport, const QListView* list)
{
    if (!list || list->viewMode() != QListView::IconMode) return;
    const int bottom = list->iconSize().height() + 2;
    QPainter painter(viewport);
    painter.fillRect(corners(0, 5, viewport->width() - 1, bottom),
                     gradient("ListView.backgroundGradient", 5, bottom));
}

void paintToolBoxPage(QWidget* page, const HVToolBox* box)
{
    if (!box || box->widget(box->indexOf(page)) != page) return;
    QPainter painter(page);
    painter.setPen(pen("ToolBox.borderPen"));
    drawStraight(&painter, 0, 0, page->width(), 0);
    painter.setPen(pen("ToolBox.borderPen2"));
    drawStraight(&painter, 0, 1, page->width(), 1);
    painter.fillRect(corners(0, 2, page->width() - 1, 9),
                     gradient("ToolBox.backgroundGradient", 2, 10));
}

// Fills three nested rectangles, each over the last. One pixel of the first color remains at the
// rim, then two of the second at the sides and the bottom. Above the row given by top the second
// color stays visible as the ground of a title bar.
void paintFramed(QWidget* widget, const QString& border, const QString& border2, int top)
{
    QPainter painter(widget);
    painter.fillRect(widget->rect(), color(border));
    painter.fillRect(widget->rect().adjusted(1, 1, -1, -1), color(border2));
    painter.fillRect(widget->rect().adjusted(3, top, -3, -3), widget->palette().window());
}

void paintDock(QDockWidget* dock)
{
    const int title = dock->titleBarWidget() ? dock->titleBarWidget()->height() : 0;
    if (dock->isWindow()) {
        paintFramed(dock, "DockWidget.floating.borderColor", "DockWidget.floating.borderColor2",
                    title + 3);
        return;
    }
    QPainter painter(dock);
    painter.fillRect(dock->rect(), color("DockWidget.borderColor"));
    // With a title 20 pixels high the shade covers rows 20 to 27, right below it. Without a title
    // bar widget it starts at row 0.
    painter.fillRect(corners(0, title, dock->width() - 1, title + 7),
                     gradient("DockWidget.backgroundGradient", title, title + 8));
}

/// What lies under a widget's own painting. Dialogs with a painted title bar install the style as
/// their event filter; the window manager frames the others.
void paintGround(QWidget* widget)
{
    // The filter runs before the widget's own paint event, so the widget paints over all this.
    // Each helper keeps its QPainter local and so ends it before the next one begins, since a
    // widget takes one active painter at a time.
    paintIconBand(widget, qobject_cast<QListView*>(widget->parent()));
    paintToolBoxPage(widget, qobject_cast<HVToolBox*>(widget->parent()));
    if (qobject_cast<QDialog*>(widget))
        paintFramed(widget, "Dialog.borderColor", "Dialog.borderColor2", 28);
    if (auto* dock = qobject_cast<QDockWidget*>(widget)) paintDock(dock);
}

/// Widgets whose look depends on where the mouse is over their children. Repainting any other
/// parent at every move would paint whole canvases for nothing.
bool followsMouseOverChildren(const QWidget* widget)
{
    return qobject_cast<const QTabBar*>(widget) || qobject_cast<const QMenuBar*>(widget) ||
           qobject_cast<const QHeaderView*>(widget) ||
           qobject_cast<const DockWidgetTitleBar*>(widget);
}

} // namespace

// The position is kept in global coordinates, so that any widget can ask for it in its own.
QPoint HVStyle::hoverPosition(const QWidget* widget) const
{
    return widget ? widget->mapFromGlobal(m_hoverPosition) : QPoint(-1, -1);
}

bool HVStyle::eventFilter(QObject* object, QEvent* event)
{
    auto* widget = qobject_cast<QWidget*>(object);
    if (!widget) return false;
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove:
        return filterMouse(widget, static_cast<QMouseEvent*>(event));
    case QEvent::Enter:
        m_hoverPosition = static_cast<QEnterEvent*>(event)->globalPosition().toPoint();
        widget->update();
        return false;
    case QEvent::Leave:
        // A leave event carries no position, so the cursor itself is asked.
        m_hoverPosition = QCursor::pos();
        widget->update();
        return false;
    case QEvent::Paint:
        paintGround(widget);
        return false;
    case QEvent::Show:
        if (auto* menu = qobject_cast<QMenu*>(widget)) placeBraceMenu(menu);
        return false;
    case QEvent::Resize:
        // The bar takes rows 3 to 27, which fits the 28 rows that paintGround() keeps free of the
        // window color. The two places must change together.
        if (qobject_cast<QDialog*>(widget))
            if (auto* bar = widget->findChild<DockWidgetTitleBar*>())
                bar->setGeometry(3, 3, widget->width() - 6, 25);
        return false;
    case QEvent::DynamicPropertyChange:
        if (auto* dock = qobject_cast<QDockWidget*>(widget))
            if (dock->titleBarWidget()) dock->titleBarWidget()->update();
        return false;
    case QEvent::ToolTip:
        if (auto* button = qobject_cast<QToolButton*>(widget);
            button && isBraceText(button->text())) {
            // A button with the text "{Pen}" gets the tip "Pen". Returning true keeps Qt from
            // showing the button's own tip as well.
            const QString text = button->text();
            QToolTip::showText(static_cast<QHelpEvent*>(event)->globalPos(),
                               text.mid(1, text.size() - 2), button);
            return true;
        }
        return false;
    default:
        return false;
    }
}

bool HVStyle::filterMouse(QWidget* widget, QMouseEvent* event)
{
    const QEvent::Type type = event->type();
    // Set before anything below asks for a repaint, so that painting finds the new position.
    m_hoverPosition = event->globalPosition().toPoint();
    // Both helpers can run code that deletes the widget, so after a true from either nothing here
    // touches it again.
    if (type == QEvent::MouseButtonPress && openColumnMenu(widget, event)) return true;
    if (type != QEvent::MouseMove && clickAddTabButton(widget, event)) return true;

    const bool isPress = type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick;
    // The filter sees the press before the button does. A menu that the button then opens finds it
    // noted here when its Show event reaches placeBraceMenu(). Pressing a tool button without
    // braces clears the note.
    if (auto* button = qobject_cast<QToolButton*>(widget); button && isPress)
        m_pressedBraceButton = isBraceText(button->text()) ? button : nullptr;
    if (type == QEvent::MouseButtonRelease) {
        m_pressedAddTabBar = nullptr;
        m_pressedBraceButton = nullptr;
    }
    if (type == QEvent::MouseMove && followsMouseOverChildren(widget->parentWidget()))
        widget->parentWidget()->update();
    if (type != QEvent::MouseButtonDblClick) widget->update();

    auto* bar = qobject_cast<QMenuBar*>(widget);
    return bar && filterMenuBarMouse(bar, event);
}

// Presses, releases and double clicks on the add button are kept from the tab bar, whichever mouse
// button they come from. A left press arms the bar and a left release asks for the tab. A double
// click does not arm it, so two quick clicks add one tab.
bool HVStyle::clickAddTabButton(QWidget* widget, QMouseEvent* event)
{
    auto* bar = qobject_cast<QTabBar*>(widget);
    if (!bar) bar = qobject_cast<QTabBar*>(widget->parent());
    if (!bar || !isAddTabButtonVisible(bar)) return false;
    const QPoint position = widget == bar ? event->position().toPoint()
                                          : widget->mapTo(bar, event->position().toPoint());
    if (!addTabButtonRect(bar).contains(position)) return false;

    const QPointer<QTabBar> guard = bar;
    const bool isLeft = event->button() == Qt::LeftButton;
    if (event->type() == QEvent::MouseButtonPress && isLeft) {
        m_pressedAddTabBar = bar;
    } else if (event->type() == QEvent::MouseButtonRelease && isLeft && m_pressedAddTabBar) {
        // The note is cleared first because the receiver may delete the bar; guard tells
        // afterwards whether it did. The method is looked up by name at run time, so the parent
        // must offer addTabRequested as a signal, slot or invokable method.
        QObject* receiver = m_pressedAddTabBar->parent();
        m_pressedAddTabBar = nullptr;
        QMetaObject::invokeMethod(receiver, "addTabRequested");
    }
    if (guard) guard->update();
    return true;
}

void HVStyle::placeBraceMenu(QMenu* menu) const
{
    auto* bar = qobject_cast<QMenuBar*>(menu->parent());
    if (!m_pressedBraceButton && !(bar && isBraceText(menu->title()))) return;

    const QWidget* anchor = bar ? bar : m_pressedBraceButton->parentWidget();
    if (!anchor) anchor = m_pressedBraceButton;
    // A button from x 100 to 129 gives a right edge of 135 here, so the menu starts at 110,
    // counted within the anchor.
    const QRect place = m_pressedBraceButton ? m_pressedBraceButton->geometry().adjusted(0, 0, 6, 0)
                                             : bar->actionGeometry(menu->menuAction());
    const QSize size = menu->sizeHint();
    QPoint pos = anchor->mapToGlobal(QPoint(place.right() - 25, place.bottom()));
    const QScreen* at = QGuiApplication::screenAt(pos + QPoint(12, 0));
    const QRect screen = (at ? at : anchor->screen())->geometry();
    pos = {std::max(pos.x(), screen.left()), std::max(pos.y(), screen.top())};

    const bool fitsUp = anchor->mapToGlobal(place.topRight()).y() >= size.height();
    const bool fitsDown = pos.y() + size.height() <= screen.bottom();
    const bool isRightToLeft = anchor->isRightToLeft();
    if (fitsUp || fitsDown) {
        if (isRightToLeft) pos.rx() += 25;
    } else {
        // With no room above or below, the menu goes beside the anchor, on the side where its
        // width fits.
        const bool opensRight =
            isRightToLeft ? size.width() > pos.x() : pos.x() + size.width() + 25 <= screen.right();
        if (opensRight) {
            pos.rx() += isRightToLeft ? 25 + size.width() : 25;
        } else if (!isRightToLeft) {
            pos.rx() -= size.width();
        }
    }
    // Keeps the right edge on the screen: at x = 1800, a menu 200 wide on a screen that ends at
    // 1919 moves to 1719.
    pos.setX(std::min(pos.x() + size.width(), screen.right()) - size.width());
    // On a screen whose bottom is 1079, a menu 400 high at y = 700 would end at 1100. It opens
    // upwards if there is room for it there.
    if ((bar && bar->isDefaultUp()) || (fitsUp && !fitsDown)) {
        const int above = anchor->mapToGlobal(QPoint(0, place.top() - size.height())).y();
        pos.setY(std::max(screen.top(), above));
    }
    menu->move(pos);
}

// Zero can stand for no button because the window hints are nonzero flags. A style whose menu bar
// is no title bar gets 0 everywhere, yet filterMenuBarMouse() still lets the bare ground of the
// bar drag the window.
int HVStyle::titleBarButtonAt(const QMenuBar* bar, const QPoint& position) const
{
    if (!isMenuBarTitleBar()) return 0;
    for (const int hint :
         {Qt::WindowMinimizeButtonHint, Qt::WindowMaximizeButtonHint, Qt::WindowCloseButtonHint})
        if (titleBarButtonRect(bar, hint).contains(position)) return hint;
    return 0;
}

bool HVStyle::filterMenuBarMouse(QMenuBar* bar, QMouseEvent* event)
{
    const QPoint position = event->position().toPoint();
    const int hit = titleBarButtonAt(bar, position);
    QWidget* window = bar->window();

    if (event->type() == QEvent::MouseButtonPress && event->button() == Qt::LeftButton) {
        if (!hit && bar->actionAt(position)) return false;
        m_draggedMenuBar = bar;
        m_pressedTitleBarButton = hit;
        if (!hit) m_dragStartPos = position;
    } else if (event->type() == QEvent::MouseButtonRelease && event->button() == Qt::LeftButton) {
        m_draggedMenuBar = nullptr;
        // Cleared on each left release, hit or not. The button acts when press and release meet on
        // it, so sliding off before letting go cancels the click.
        const int pressed = std::exchange(m_pressedTitleBarButton, 0);
        if (!hit || pressed != hit) return false;
        if (hit == Qt::WindowMinimizeButtonHint) {
            window->showMinimized();
        } else if (hit == Qt::WindowMaximizeButtonHint) {
            window->setWindowState(window->isMaximized() ? Qt::WindowNoState : Qt::WindowMaximized);
        } else {
            window->close();
        }
        return true;
    } else if (event->type() == QEvent::MouseMove && m_draggedMenuBar == bar &&
               !m_pressedTitleBarButton) {
        if (!(event->buttons() & Qt::LeftButton)) return true;
        if (window->windowHandle() && window->windowHandle()->startSystemMove()) {
            // The window system keeps the release for itself.
            m_draggedMenuBar = nullptr;
        } else {
            // The position is relative to the bar, which moves along with the window, so the start
            // position stays valid throughout. From a start at (50, 10), a mouse at (57, 12)
            // shifts the window by (7, 2).
            window->move(window->pos() + position - m_dragStartPos);
        }
        return true;
    }
    return false;
}

/*
 * Puts the program's own look on top of HVStyle: palette, icons, menu bar, tool bars and a wider
 * file dialog. install() builds the style and hands it to the application, after which Qt calls
 * the overrides; those that handle just a few cases pass the rest to HVStyle. polish() and
 * eventFilter() together decide which widgets the base class gets to watch. The logo is loaded in
 * the constructor and shared by sizeFromContents(), which reserves room for it, and
 * drawBarGround(), which paints it.
 */
#include "widget_style/TEStyle.h"

#include "style/HVStyleValues.h"
#include "widgets/PressedButtonsToolBar.h"
#include "widgets/PressedToolBar.h"
#include "widgets/RightPanelDockWidget.h"
#include "widgets/TEDockWidgetTitleBar.h"

#include <QtWidgets>

using namespace HVStyleValues;

namespace {

/// What the menu bar's size hint gives up.
constexpr int OFFSET_TO_REMOVE_BUTTONS = 55;

// Null, a widget that is no tool bar and a tool bar outside a main window all give false, so
// callers can pass whatever they have.
bool isLeftToolBar(const QWidget* widget)
{
    const auto* toolBar = qobject_cast<const QToolBar*>(widget);
    const auto* window = toolBar ? qobject_cast<const QMainWindow*>(toolBar->parent()) : nullptr;
    return window && window->toolBarArea(toolBar) == Qt::LeftToolBarArea;
}

// The gradient is measured from y = 0 and not from the top of the rectangle. Pen and brush stay
// set on the painter afterwards.
void drawSunken(QPainter* painter, const QRect& rect)
{
    painter->setPen(color("tetoolbars.pressed.frame"));
    painter->setBrush(gradient("tetoolbars.pressed.backgroundGradient", 0, rect.bottom()));
    drawFrame(painter, rect);
}

/// Qt's own size cuts off dates and the names of places.
void widen(QFileDialog* dialog)
{
    constexpr QSize SIZE(880, 540);
    constexpr int PLACES = 140;
    constexpr int COLUMNS[] = {310, 80, 100, 170};
    // Each dimension grows to at least SIZE and is then cut to the screen. A dialog of 600 x 700
    // becomes 880 x 700, or 800 x 600 where no more is available.
    dialog->resize(dialog->size().expandedTo(SIZE).boundedTo(dialog->screen()->availableSize()));
    if (auto* splitter = dialog->findChild<QSplitter*>())
        splitter->setSizes({PLACES, SIZE.width() - PLACES});
    auto* files = dialog->findChild<QTreeView*>("treeView");
    if (!files) return;
    // The widths add up to 660 of the 740 pixels planned beside the places; the last column
    // stretches over what is left.
    for (int i = 0; i < int(std::size(COLUMNS)); ++i) files->header()->resizeSection(i, COLUMNS[i]);
    files->header()->setStretchLastSection(true);
}

} // namespace

TEStyle::TEStyle()
    : m_menuBarLogo(pixmap("tessaroMenubarLogo"))
{
}

void TEStyle::install()
{
    QFont::insertSubstitutions("Geneva", {"Roboto Condensed"});
    QFont::insertSubstitutions("Monaco", {"DejaVu Sans Mono"});
    auto* style = new TEStyle;
    // The application owns the style from here on, and the pointer stays good for the calls below.
    QApplication::setStyle(style);

    // The desktop's own theme would fill every role that the style leaves open.
    QApplication::setPalette(style->standardPalette());
    QToolTip::setPalette(style->standardPalette());
}

QPalette TEStyle::standardPalette() const
{
    const QColor window = color("AppPalette.active.windowColor");
    const QColor text = color("AppPalette.active.windowTextColor");
    const QColor accent = color("AppPalette.active.highlightedColor");
    QColor faint = text;
    faint.setAlphaF(0.5);
    // This constructor derives the other roles, such as the light and dark edges, from the two
    // colors. The calls below replace those that must differ.
    QPalette palette(window, window);
    for (const auto role : {QPalette::WindowText, QPalette::ButtonText, QPalette::Text}) {
        // All has to come first: it writes the disabled group too and would wipe out the color
        // that the next call sets.
        palette.setBrush(QPalette::All, role, text);
        palette.setBrush(QPalette::Disabled, role,
                         color("AppPalette.Label.disabled.windowTextColor"));
    }
    palette.setBrush(QPalette::All, QPalette::PlaceholderText, faint);
    palette.setBrush(QPalette::All, QPalette::Base, color("AppPalette.ScrollArea.baseColor"));
    palette.setBrush(QPalette::All, QPalette::AlternateBase, window);
    palette.setBrush(QPalette::All, QPalette::Highlight, accent);
    palette.setBrush(QPalette::All, QPalette::HighlightedText,
                     color("AppPalette.active.highlightedTextColor"));
    palette.setBrush(QPalette::All, QPalette::Link, accent.lighter(170));
    palette.setBrush(QPalette::All, QPalette::LinkVisited, accent.lighter(170));
    palette.setBrush(QPalette::All, QPalette::ToolTipBase, QColor(0xd8, 0xd8, 0xd8));
    palette.setBrush(QPalette::All, QPalette::ToolTipText, color("AppPalette.ToolTip.textColor"));
    return palette;
}

QIcon TEStyle::standardIcon(StandardPixmap icon, const QStyleOption* option,
                            const QWidget* widget) const
{
    // Built at the first call and then kept. Several icons share one picture, and an icon that is
    // not in the table gets the one of HVStyle.
    static const QHash<StandardPixmap, QString> keys{
        {SP_MessageBoxInformation, "messageInformation"},
        {SP_MessageBoxQuestion, "messageQuestion"},
        {SP_MessageBoxWarning, "messageWarning"},
        {SP_MessageBoxCritical, "messageCritical"},
        {SP_DirIcon, "dialogFolder"},
        {SP_DirOpenIcon, "dialogFolder"},
        {SP_DirClosedIcon, "dialogFolder"},
        {SP_DirLinkIcon, "dialogFolder"},
        {SP_DirHomeIcon, "dialogHome"},
        {SP_FileIcon, "dialogFile"},
        {SP_FileLinkIcon, "dialogFile"},
        {SP_ComputerIcon, "dialogComputer"},
        {SP_DesktopIcon, "dialogComputer"},
        {SP_DriveHDIcon, "dialogDrive"},
        {SP_ArrowBack, "dialogBack"},
        {SP_ArrowForward, "dialogForward"},
        {SP_FileDialogBack, "dialogBack"},
        {SP_FileDialogToParent, "dialogUp"},
        {SP_FileDialogNewFolder, "dialogNewFolder"},
        {SP_FileDialogListView, "dialogList"},
        {SP_FileDialogDetailedView, "dialogDetails"},
        {SP_LineEditClearButton, "dialogClear"},
        {SP_ToolBarHorizontalExtensionButton, "moreRight"},
        {SP_ToolBarVerticalExtensionButton, "moreDown"},
    };
    const auto key = keys.constFind(icon);
    if (key == keys.constEnd()) return HVStyle::standardIcon(icon, option, widget);
    return pixmap(*key);
}

void TEStyle::polish(QWidget* widget)
{
    // Tool bars return before HVStyle::polish(), so nothing that the base class does there reaches
    // them.
    if (auto* toolBar = qobject_cast<QToolBar*>(widget)) {
        if (setLeftToolBarMargins(toolBar)) qDebug() << " set tool bar contents margins";
        return;
    }
    HVStyle::polish(widget);
    // eventFilter() needs this to see the dialog's Show event. Installing the same filter again
    // does not double it, as Qt drops the earlier entry.
    if (qobject_cast<QFileDialog*>(widget)) widget->installEventFilter(this);
    // Removal comes last so that it also undoes a filter installed during HVStyle::polish(). The
    // names must match in full, but a subclass without Q_OBJECT reports the name of its base and
    // so can count as a plain QWidget.
    const QByteArray name = widget->metaObject()->className();
    if (name == "InnerPaintCanvas" || name == "PaintableScrollArea" || name == "QWidget")
        widget->removeEventFilter(this);
}

// Qt draws its own title bar on a dock that has no title bar widget, so the right panel gets an
// empty one of height 0 to have none in sight. The widgets are made without a parent, so the
// caller has to give them one.
QWidget* TEStyle::createDockTitleBar(QDockWidget* dock) const
{
    if (!qobject_cast<RightPanelDockWidget*>(dock)) return new TEDockWidgetTitleBar;
    auto* none = new QWidget;
    none->setFixedHeight(0);
    return none;
}

bool TEStyle::eventFilter(QObject* object, QEvent* event)
{
    auto* fileDialog = qobject_cast<QFileDialog*>(object);
    // A spontaneous Show comes from the window system, for instance when a minimized window
    // returns, and must not undo the sizes that the user has set since.
    if (fileDialog && event->type() == QEvent::Show && !event->spontaneous()) widen(fileDialog);
    const char* name = object->metaObject()->className();
    // This also covers widgets that get the filter by another way than polish(), and any class
    // with Canvas somewhere in its name. HVStyle does not see their events, so its hover position
    // stands still while the mouse is over them.
    if (!qstrcmp(name, "QWidget") || !qstrcmp(name, "PaintableScrollArea") ||
        std::strstr(name, "Canvas"))
        return false;
    return HVStyle::eventFilter(object, event);
}

int TEStyle::styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                       QStyleHintReturn* data) const
{
    // Not every system marks the frame of a window with unsaved changes.
    if (hint == SH_TitleBar_ModifyNotification) return 1;
    return HVStyle::styleHint(hint, option, widget, data);
}

int TEStyle::pixelMetric(PixelMetric metric, const QStyleOption* option,
                         const QWidget* widget) const
{
    if (metric == PM_ToolBarHandleExtent) return 0;
    if (metric == PM_ToolBarExtensionExtent) return 18;
    // Without a widget the spacing is 0, as for tool bars on the other sides.
    if (metric == PM_ToolBarItemSpacing) return isLeftToolBar(widget) ? 9 : 0;
    return HVStyle::pixelMetric(metric, option, widget);
}

QSize TEStyle::sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                                const QWidget* widget) const
{
    const QSize s = HVStyle::sizeFromContents(type, option, size, widget);
    // All tools fit on a screen of 800 pixels.
    if (type == CT_ToolButton && widget && isLeftToolBar(widget->parentWidget()))
        return s - QSize(0, 2);
    if (type != CT_MenuBar) return s;
    // The bar keeps room for the logo however few menus it has. With a logo 150 wide, a hint of
    // 600 becomes 545, but one of 200 becomes 170 and not 145.
    return {std::max(s.width() - OFFSET_TO_REMOVE_BUTTONS, sizeOf(m_menuBarLogo).width() + 20),
            std::max(s.height(), sizeOf(m_menuBarLogo).height() + 8)};
}

void TEStyle::drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                          const QWidget* widget) const
{
    setOpacity(option, painter, widget);
    if (element == CE_MenuBarEmptyArea) {
        drawBarGround(option, painter, widget);
    } else if (element == CE_ToolBar && widget) {
        drawToolBar(option, painter, widget);
    } else {
        // The sunken ground goes down first, so that the base class paints the label over it. It
        // does not depend on the button's state.
        if (element == CE_ToolButtonLabel && widget &&
            qobject_cast<PressedButtonsToolBar*>(widget->parent()))
            drawSunken(painter, option->rect);
        HVStyle::drawControl(element, option, painter, widget);
    }
}

void TEStyle::drawMenuSeparator(const QStyleOptionMenuItem& item, QPainter* painter,
                                const QWidget*) const
{
    const QRect r = item.rect;
    // For an item with top 40 and height 9 the line lies at 40 + 4 - 1 = 43.
    const int y = r.top() + r.height() / 2 - 1;
    painter->save();
    painter->setPen(pen("MenuItem.separator.borderPen"));
    drawStraight(painter, r.left() + 2, y, r.right() - 4, y);
    painter->restore();
}

void TEStyle::drawBarGround(const QStyleOption* option, QPainter* painter,
                            const QWidget* widget) const
{
    const QRect r = option->rect;
    // The fill has to precede the logo, which it would otherwise cover.
    painter->fillRect(r, gradient("MenuBarEmptyArea.backgroundGradient", 0, r.bottom()));
    drawMark(option, painter, widget, m_menuBarLogo);
}

void TEStyle::drawToolBar(const QStyleOption* option, QPainter* painter,
                          const QWidget* widget) const
{
    // On a sunken ground nobody would see which of their buttons are pressed.
    if (qobject_cast<const PressedButtonsToolBar*>(widget) ||
        qobject_cast<const PressedToolBar*>(widget))
        return;
    // The cast gives null for an option of another type, and the bar then gets the same ground as
    // the menu bar.
    const auto* toolBar = qstyleoption_cast<const QStyleOptionToolBar*>(option);
    if (toolBar && toolBar->toolBarArea == Qt::LeftToolBarArea) {
        drawLeftToolBarBody(option, painter, widget, 0);
    } else {
        // Going through proxy() gives a wrapping style its say. Otherwise the call comes back to
        // drawControl() and ends in drawBarGround(), so the tool bar shows the logo too.
        proxy()->drawControl(CE_MenuBarEmptyArea, option, painter, widget);
    }
}

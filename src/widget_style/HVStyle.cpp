#include "widget_style/HVStyle.h"

#include "style/HVStyleValues.h"
#include "widgets/DockWidgetTitleBar.h"
#include "widgets/HVToolBox.h"
#include "widgets/WaitPanel.h"

#include <QtWidgets>

using namespace HVStyleValues;

namespace {

struct PaletteRule
{
    QPalette::ColorRole role;
    const char* key;
    QPalette::ColorGroup group = QPalette::All;
};

enum ClassFlag { Plain = 0, Bold = 1, Filtered = 2, Tracked = 4 };

/// What the widgets of one class get beside the common palette and font.
struct ClassRule
{
    bool (*matches)(const QWidget*);
    int flags = Plain;
    int pixelSize = 11;
    std::vector<PaletteRule> colors = {};
};

template <class T>
bool is(const QWidget* widget)
{
    return qobject_cast<const T*>(widget);
}

template <class T>
bool isIn(const QWidget* widget)
{
    return qobject_cast<const T*>(widget->parent());
}

/// The first rule that matches applies: later classes include earlier ones.
const std::vector<ClassRule>& classRules()
{
    static const std::vector<ClassRule> rules{
        {is<QMenuBar>,
         Filtered | Tracked,
         12,
         {{QPalette::ButtonText, "AppPalette.MenuBar.buttonTextColor"},
          {QPalette::Button, "AppPalette.MenuBar.buttonColor"}}},
        {is<QMenu>, Filtered},
        {is<DockWidgetTitleBar>, Bold, 12},
        {is<QDockWidget>, Bold | Filtered, 12},
        {is<QHeaderView>,
         Bold | Filtered | Tracked,
         11,
         {{QPalette::WindowText, "AppPalette.HeaderView.windowTextColor"},
          {QPalette::ButtonText, "AppPalette.HeaderView.buttonTextColor"}}},
        {is<QAbstractSlider>, Filtered | Tracked},
        {is<QTabBar>, Bold | Filtered | Tracked, 12},
        {[](const QWidget* w) { return is<QToolButton>(w) && isIn<QToolBar>(w); },
         Filtered | Tracked,
         11,
         {{QPalette::ButtonText, "AppPalette.ToolBarButton.buttonTextColor"},
          {QPalette::WindowText, "AppPalette.ToolBarButton.windowTextColor"}}},
        {is<QToolButton>,
         Filtered | Tracked,
         11,
         {{QPalette::ButtonText, "AppPalette.ToolButton.buttonTextColor"},
          {QPalette::WindowText, "AppPalette.ToolButton.windowTextColor"}}},
        {is<QAbstractItemView>,
         Filtered,
         11,
         {{QPalette::Base, "AppPalette.ItemView.baseColor"},
          {QPalette::Text, "AppPalette.ItemView.textColor"},
          {QPalette::HighlightedText, "AppPalette.ItemView.highlightedTextColor"}}},
        {is<QAbstractSpinBox>, Plain, 11, {{QPalette::Text, "AppPalette.SpinBox.textColor"}}},
        {[](const QWidget* w) { return is<QLineEdit>(w) && isIn<QAbstractSpinBox>(w); }},
        {[](const QWidget* w) { return is<QLineEdit>(w) || is<QAbstractScrollArea>(w); },
         Plain,
         11,
         {{QPalette::Base, "AppPalette.ScrollArea.baseColor"},
          {QPalette::Text, "AppPalette.ScrollArea.textColor"}}},
        {is<QAbstractButton>, Filtered | Tracked},
        {is<QMainWindow>},
        {is<QSplitter>},
        {is<QStatusBar>,
         Plain,
         11,
         {{QPalette::WindowText, "AppPalette.StatusBar.windowTextColor"},
          {QPalette::WindowText, "AppPalette.StatusBar.disabled.windowTextColor",
           QPalette::Disabled}}},
        // A message is no label beside a control: it takes the colour of plain text.
        {[](const QWidget* w) {
            return is<QLabel>(w) && (isIn<QMessageBox>(w) || isIn<WaitPanel>(w));
        }},
        {is<QLabel>,
         Plain,
         11,
         {{QPalette::WindowText, "AppPalette.Label.windowTextColor"},
          {QPalette::WindowText, "AppPalette.Label.disabled.windowTextColor", QPalette::Disabled}}},
        {is<QFrame>, Plain, 11, {{QPalette::WindowText, "AppPalette.Frame.windowTextColor"}}},
        {[](const QWidget*) { return true; }},
    };
    return rules;
}

void applyColors(QPalette* palette, const std::vector<PaletteRule>& rules)
{
    for (const PaletteRule& rule : rules) {
        const QColor value = color(rule.key);
        palette->setBrush(rule.group, rule.role, value);
        if (rule.role == QPalette::Text) {
            QColor faint = value;
            faint.setAlphaF(value.alphaF() / 2);
            palette->setBrush(rule.group, QPalette::PlaceholderText, faint);
        }
    }
}

QPalette commonPalette(const QWidget* widget)
{
    QPalette palette = widget->palette();
    palette.setCurrentColorGroup(QPalette::Active);
    applyColors(&palette, {{QPalette::Dark, "AppPalette.active.darkColor"},
                           {QPalette::Light, "AppPalette.active.lightColor"}});
    if (!is<QSplashScreen>(widget))
        applyColors(&palette, {{QPalette::Window, "AppPalette.active.windowColor"}});
    if (widget->parent() && widget->parent()->objectName() == "qt_scrollarea_viewport")
        applyColors(&palette, {{QPalette::Window, "AppPalette.scrollareaChild.windowColor"}});
    applyColors(&palette, {{QPalette::Highlight, "AppPalette.active.highlightedColor"},
                           {QPalette::HighlightedText, "AppPalette.active.highlightedTextColor"},
                           {QPalette::ButtonText, "AppPalette.active.buttonTextColor"},
                           {QPalette::WindowText, "AppPalette.active.windowTextColor"},
                           {QPalette::WindowText, "AppPalette.disabled.windowTextColor",
                            QPalette::Disabled}});
    return palette;
}

void insertSpacer(QToolBar* toolBar, const QSize& size)
{
    // Windows are polished again when the desktop's font changes.
    if (toolBar->findChild<QWidget*>("spacer", Qt::FindDirectChildrenOnly)) return;
    auto* spacer = new QWidget;
    spacer->setObjectName("spacer");
    spacer->setMinimumSize(size);
    const QList<QAction*> actions = toolBar->actions();
    toolBar->insertWidget(actions.isEmpty() ? nullptr : actions.first(), spacer);
}

void hideButtons(QScrollBar* scrollBar)
{
    for (QAbstractButton* button : scrollBar->findChildren<QAbstractButton*>()) {
        qDebug() << "hidding scrollbar button";
        button->hide();
    }
}

} // namespace

HVStyle::HVStyle()
    : QProxyStyle("Windows")
    , m_cornerPixmap(pixmap("tessaroMenubar"))
    , m_hoverPosition(QCursor::pos())
{
}

/// In the order in which this style lays them out, Qt lets Tab pass over some buttons, such as OK.
static void orderTabs(const QDialogButtonBox* box)
{
    QWidget* last = nullptr;
    for (int i = 0; i < box->layout()->count(); ++i) {
        QWidget* button = box->layout()->itemAt(i)->widget();
        if (!button) continue;
        if (last) QWidget::setTabOrder(last, button);
        last = button;
    }
}

void HVStyle::polish(QWidget* widget)
{
    QPalette toolTips = QToolTip::palette();
    toolTips.setBrush(QPalette::All, QPalette::ToolTipText, color("AppPalette.ToolTip.textColor"));
    QToolTip::setPalette(toolTips);

    const auto rule = std::find_if(classRules().begin(), classRules().end(),
                                   [&](const ClassRule& r) { return r.matches(widget); });
    QPalette palette = commonPalette(widget);
    applyColors(&palette, rule->colors);
    widget->setPalette(palette);

    const bool isMenu = is<QMenuBar>(widget) || is<QMenu>(widget);
    QFont font("Geneva");
    font.setPixelSize(is<HVToolBoxButton>(widget) ? 12 : rule->pixelSize);
    font.setLetterSpacing(QFont::AbsoluteSpacing, isMenu ? 1.0 : 1.33);
    font.setWeight(rule->flags & Bold || isIn<HVToolBox>(widget) ? QFont::Bold : QFont::Normal);
    // The sample of a font dialog shows the font that is chosen there.
    const bool isSample = is<QLineEdit>(widget) && widget->testAttribute(Qt::WA_SetFont) &&
                          is<QFontDialog>(widget->window());
    if (!isSample) widget->setFont(font);

    // Messages, tips and other labels hold names from outside. Taken for HTML, a name can have Qt
    // read a file without end. Whoever means HTML says so.
    if (auto* label = qobject_cast<QLabel*>(widget); label && label->textFormat() == Qt::AutoText)
        label->setTextFormat(Qt::PlainText);

    if (rule->flags & Tracked) widget->setMouseTracking(true);
    if (rule->flags & Filtered) widget->installEventFilter(this);
    if (const auto* box = qobject_cast<HVToolBox*>(widget->parent()))
        if (box->widget(box->indexOf(widget)) == widget) widget->installEventFilter(this);

    if (is<QMenuBar>(widget)) {
        widget->setAttribute(Qt::WA_NoSystemBackground);
    } else if (auto* dock = qobject_cast<QDockWidget*>(widget)) {
        dock->setTitleBarWidget(createDockTitleBar(dock));
        dock->setProperty("doubleArrowOnRightSide", true);
    } else if (auto* view = qobject_cast<QAbstractItemView*>(widget)) {
        view->viewport()->installEventFilter(this);
    } else if (auto* scrollBar = qobject_cast<QScrollBar*>(widget)) {
        hideButtons(scrollBar);
    } else if (auto* window = qobject_cast<QMainWindow*>(widget)) {
        polishMainWindow(window);
    } else if (auto* splitter = qobject_cast<QSplitter*>(widget)) {
        connect(splitter, &QSplitter::splitterMoved, this, &HVStyle::updateParentWidget,
                Qt::UniqueConnection);
    } else if (const auto* buttons = qobject_cast<QDialogButtonBox*>(widget)) {
        orderTabs(buttons);
    } else if (auto* toolBar = qobject_cast<QToolBar*>(widget)) {
        if (setLeftToolBarMargins(toolBar)) insertSpacer(toolBar, QSize(10, 10));
    }
    QProxyStyle::polish(widget);
}

void HVStyle::polishMainWindow(QMainWindow* window) const
{
    window->setUnifiedTitleAndToolBarOnMac(false);
    const QList<QToolBar*> toolBars = window->findChildren<QToolBar*>();
    const auto found = std::find_if(toolBars.begin(), toolBars.end(), [&](QToolBar* toolBar) {
        return window->toolBarArea(toolBar) == Qt::TopToolBarArea;
    });
    QToolBar* top = found == toolBars.end() ? nullptr : *found;
    if (!top) {
        top = new QToolBar;
        top->setObjectName("topToolBar");
        window->addToolBar(Qt::TopToolBarArea, top);
    }
    const int markWidth = isMarkOnToolBar(window) ? sizeOf(m_cornerPixmap).width() : 0;
    insertSpacer(top, QSize(markWidth, sizeOf(m_cornerPixmap).height()) + QSize(10, 10));
    top->setToolButtonStyle(Qt::ToolButtonIconOnly);
    top->setMovable(false);
    top->setFixedHeight(44);
}

bool HVStyle::setLeftToolBarMargins(QToolBar* toolBar)
{
    const auto* window = qobject_cast<QMainWindow*>(toolBar->window());
    if (!window || window->toolBarArea(toolBar) != Qt::LeftToolBarArea) return false;
    toolBar->layout()->setContentsMargins(9, 9, 9, 9);
    return true;
}

QWidget* HVStyle::createDockTitleBar(QDockWidget*) const
{
    return new DockWidgetTitleBar;
}

void HVStyle::updateParentWidget()
{
    auto* widget = qobject_cast<QWidget*>(sender());
    if (!widget) return;
    if (widget->parentWidget()) widget->parentWidget()->update();
    widget->window()->update();
}

void HVStyle::setOpacity(const QStyleOption* option, QPainter* painter, const QWidget* widget)
{
    const bool isFull = option->state & State_Enabled || qobject_cast<const QMenu*>(widget) ||
                        qobject_cast<const QLabel*>(widget);
    painter->setOpacity(isFull ? 1.0 : 0.5);
}

void HVStyle::drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                          const QWidget* widget) const
{
    setOpacity(option, painter, widget);
    if (element == CE_FocusFrame) return;
    if (drawMenuControl(element, option, painter, widget) ||
        drawTabControl(element, option, painter, widget) ||
        drawHeaderControl(element, option, painter, widget) ||
        drawButtonControl(element, option, painter, widget) ||
        drawBarControl(element, option, painter, widget))
        return;
    if (element == CE_ItemViewItem && drawItemViewItem(option, painter, widget)) return;
    QProxyStyle::drawControl(element, option, painter, widget);
}

void HVStyle::drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                            const QWidget* widget) const
{
    // Items of a status bar have no frames. Their options and those of a progress bar's chunks name
    // no state: what is painted next keeps its opacity.
    if (element == PE_FrameStatusBarItem) return;
    if (element != PE_IndicatorProgressChunk) setOpacity(option, painter, widget);
    if (element == PE_FrameFocusRect) return;
    if (drawFramePrimitive(element, option, painter, widget) ||
        drawPanelPrimitive(element, option, painter, widget) ||
        drawIndicatorPrimitive(element, option, painter, widget))
        return;
    QProxyStyle::drawPrimitive(element, option, painter, widget);
}

void HVStyle::drawComplexControl(ComplexControl control, const QStyleOptionComplex* option,
                                 QPainter* painter, const QWidget* widget) const
{
    setOpacity(option, painter, widget);
    if ((control == CC_ToolButton && drawToolButton(option, painter, widget)) ||
        (control == CC_SpinBox && drawSpinBox(option, painter, widget)) ||
        (control == CC_Slider && drawSlider(option, painter, widget)) ||
        (control == CC_ComboBox && drawComboBox(option, painter, widget)))
        return;
    QProxyStyle::drawComplexControl(control, option, painter, widget);
}

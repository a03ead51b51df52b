// Where the actions and widgets of the tools appear in the main window.
#include "app/MainWindow.h"

#include "app/ActionContainer.h"
#include "app/PaintTool.h"
#include "app/PreferencesDialog.h"
#include "app/RightPanel.h"
#include "app/ToolWidgetsContainer.h"
#include "app/TopSettingsWidget.h"
#include "canvas/PaintCanvas.h"
#include "documents/UndoStack.h"
#include "style/HVStyleValues.h"
#include "tools/Command.h"
#include "tools/PanelSwitch.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolWidgetFlags.h"
#include "widgets/RightPanelDockWidget.h"

#include <QComboBox>
#include <QItemSelectionModel>
#include <QLayout>
#include <QMenu>
#include <QSplitter>
#include <QStatusBar>
#include <QToolBar>
#include <QUndoGroup>
#include <QUndoStack>
#include <QUndoView>

namespace {

/// The tool's page for the right panel, or null.
QDockWidget* createPage(Tool* tool, QWidget* parent)
{
    QDockWidget* page = nullptr;
    for (const auto& [flags, widget] : tool->toolWidgets()) {
        if (!(flags & ToolWidgetFlags::RightPanelPage)) continue;
        page = new QDockWidget(tool->toolName(), parent);
        page->setFeatures(QDockWidget::NoDockWidgetFeatures);
        page->setWidget(widget);
    }
    return page;
}

bool hasEntries(const QMenu* menu)
{
    const QList<QAction*> actions = menu->actions();
    return std::any_of(actions.begin(), actions.end(), [](const QAction* action) {
        return action->menu() ? hasEntries(action->menu()) : !action->isSeparator();
    });
}

QAction* pageSwitch(Tool* tool)
{
    QAction* result = nullptr;
    for (const auto& [flags, action] : tool->toolActions())
        if (flags & ToolActionFlags::RightPanelSwitch) result = action;
    return result;
}

} // namespace

void MainWindow::addRightPanel()
{
    for (const auto& category : m_paintTool->tools()) {
        for (Tool* tool : category.second) {
            QDockWidget* page = createPage(tool, this);
            QAction* action = pageSwitch(tool);
            if (page && action) m_rightPanel->addTool(action, page);
        }
    }
    addHistoryPage();
    constexpr int STRETCH[] = {1, 50, 1, 1, 1};
    for (int i = 0; i < int(std::size(STRETCH)); ++i)
        m_rightPanel->splitter()->setStretchFactor(i, STRETCH[i]);
}

void MainWindow::addHistoryPage()
{
    auto* page = new QDockWidget(tr("History"), this);
    page->setFeatures(QDockWidget::NoDockWidgetFeatures);
    auto* view = new QUndoView(m_undoGroup);
    view->setAccessibleName(tr("History"));
    view->setEmptyLabel(tr("Original"));
    // Who has gone back a step goes on with a tool, by its key.
    view->setFocusPolicy(Qt::TabFocus);
    constexpr int SOME_STEPS = 120;
    view->setMinimumHeight(SOME_STEPS);
    page->setWidget(view);
    // The view's own way leaves the user waiting without a word.
    QItemSelectionModel* choice = view->selectionModel();
    choice->disconnect(view->model());
    connect(choice, &QItemSelectionModel::currentChanged, this, [this](const QModelIndex& step) {
        // The view follows the stack, too.
        const QUndoStack* stack = m_undoGroup->activeStack();
        if (!step.isValid() || !stack || step.row() == stack->index()) return;
        queueCommand(m_paintTool, [this, row = step.row()] { m_paintTool->goToStep(row); });
    });
    // Nobody can stop there. The view shows all again whenever its list changes.
    connect(view->model(), &QAbstractItemModel::modelReset, view, [this, view] {
        for (int place : UndoStack::passedPlaces(m_undoGroup->activeStack()))
            view->setRowHidden(place, true);
    });

    QAction* action =
        createPanelSwitch(tr("History"), HVStyleValues::pixmap("History_full"), false, this);
    connect(action, &QAction::toggled, this, &MainWindow::changeHistoryIcon);
    m_rightPanel->addTool(action, page);
}

void MainWindow::changeHistoryIcon(bool on)
{
    if (auto* action = qobject_cast<QAction*>(sender()))
        action->setIcon(HVStyleValues::pixmap(on ? "History_glyph" : "History_full"));
}

void MainWindow::setupTools(PaintTool* host)
{
    const QStringList first = PaintTool::firstInMenus();
    for (const QString& uuid : first)
        if (Tool* tool = host->toolsMap().value(uuid)) setupToolActions(tool);
    for (Tool* tool : host->toolPlainList()) {
        m_tools.insert(tool->uuid(), tool);
        if (!first.contains(tool->uuid())) setupToolActions(tool);
        setupToolWidgets(tool);
        followActivation(tool);
    }
    createRightPanelSwitch();
    fillLeftToolBar();
    updateMenus();
    m_toolsPlaced = true;
}

/// Grey where there is nothing to choose.
void MainWindow::updateMenus()
{
    for (const QMenu* menu : std::as_const(m_menus))
        menu->menuAction()->setEnabled(hasEntries(menu));
    const bool hasPicture = m_paintTool->hasDocuments();
    for (const unsigned menu :
         {ToolActionFlags::LayersMenu, ToolActionFlags::ImageMenu, ToolActionFlags::BasicFilter})
        if (!hasPicture) m_menus[menu]->menuAction()->setEnabled(false);
    // Some of these have a button in the title bar or in the filters browser as well.
    for (const unsigned menu : {ToolActionFlags::ImageMenu, ToolActionFlags::BasicFilter})
        for (QAction* action : m_menus[menu]->actions()) action->setEnabled(hasPicture);
    for (QAction* action : std::as_const(m_pictureActions)) action->setEnabled(hasPicture);
}

void MainWindow::followActivation(Tool* tool)
{
    for (const auto signal : {&Tool::activatedInStack, &Tool::activated}) {
        connect(tool, signal, m_topSettings->settingsContainer(), [this](const QString& uuid) {
            m_topSettings->settingsContainer()->showWidget(uuid);
        });
        connect(tool, signal, this, &MainWindow::onToolActivate);
    }
    connect(tool, &Tool::deactivated, this, &MainWindow::onToolDeactivate);
    connect(tool, &Tool::activated, this, [this](const QString& uuid) {
        for (ActionContainer* container : std::as_const(m_actionContainers))
            container->activateTool(uuid);
    });
}

void MainWindow::createRightPanelSwitch()
{
    QAction* action = createAction(
        {tr("Right Panel"), tr("Show/Hide Right Panel"), "right_column_switch", Qt::Key_Tab});
    action->setCheckable(true);
    action->setChecked(true);
    m_menuBuilder.addAction(action, MenuBuilder::RightColumnSwitches);
    connect(action, &QAction::triggered, m_rightDock, &QWidget::setVisible);
}

void MainWindow::fillLeftToolBar()
{
    for (const QString& uuid : PaintTool::leftToolBar()) {
        m_leftToolBar->addActions(m_leftToolBarActions.values(uuid));
        m_leftToolBarActions.remove(uuid);
    }
    m_leftToolBar->addActions(m_leftToolBarActions.values());
    m_leftToolBarActions.clear();
}

void MainWindow::focusCanvas()
{
    m_paintTool->viewport()->canvas()->setFocus();
}

/// The keys that follow a choice from a list are for the picture and its tools.
void MainWindow::focusCanvasAfterChoice(QWidget* widget)
{
    QList<QComboBox*> lists = widget->findChildren<QComboBox*>();
    if (auto* list = qobject_cast<QComboBox*>(widget)) lists.append(list);
    for (QComboBox* list : std::as_const(lists))
        connect(list, &QComboBox::activated, this, [this, list] {
            if (list->window() == this) focusCanvas();
        });
}

void MainWindow::setupToolActions(Tool* tool)
{
    QHash<unsigned, int> counts;
    for (const auto& [flags, action] : tool->toolActions()) {
        QAction* placed =
            flags & ToolActionFlags::Grouped ? grouped(flags, tool->uuid(), action) : action;
        if (!placed) continue;
        placeAction(flags, tool->uuid(), placed);
        for (const unsigned menu : {ToolActionFlags::EditMenu, ToolActionFlags::ImageMenu})
            if (flags & menu) ++counts[menu];
    }
    for (const unsigned menu : {ToolActionFlags::EditMenu, ToolActionFlags::ImageMenu})
        if (counts[menu] >= 2) m_menus[menu]->addSeparator();

    if (!m_toolsPlaced) return;
    m_tools.insert(tool->uuid(), tool);
    followActivation(tool);
    fillLeftToolBar();
    updateMenus();
}

/// The action that stands for all of this text, or null when it has its place already.
QAction* MainWindow::grouped(unsigned flags, const QString& uuid, QAction* action)
{
    ActionContainer*& container = m_actionContainers[action->text()];
    const bool isNew = !container;
    if (isNew) container = new ActionContainer(this);
    container->addAction(uuid, action);
    if (flags & ToolActionFlags::GroupDefault) container->setDefaultUuid(uuid);
    if (!isNew) return nullptr;
    m_paintTool->addActionToBlock(container->containerAction());
    return container->containerAction();
}

void MainWindow::placeAction(unsigned flags, const QString& uuid, QAction* action)
{
    static constexpr std::pair<unsigned, MenuBuilder::ActionAlignment> BARS[] = {
        {ToolActionFlags::TitleBarLeft, MenuBuilder::Left},
        {ToolActionFlags::TitleBarCenter, MenuBuilder::Center},
        {ToolActionFlags::TitleBarRight, MenuBuilder::Right},
        {ToolActionFlags::RightColumnBar, MenuBuilder::RightColumnBar},
    };
    action->setParent(this);
    addAction(action);
    if (flags & ToolActionFlags::ToolBoxButton) m_leftToolBarActions.insert(uuid, action);
    if (flags & ToolActionFlags::NeedsPicture) m_pictureActions.append(action);
    for (const auto& [flag, bar] : BARS)
        if (flags & flag) m_menuBuilder.addAction(action, bar);
    for (auto menu = m_menus.cbegin(); menu != m_menus.cend(); ++menu)
        if (flags & menu.key()) menu.value()->addAction(action);
}

void MainWindow::addToSettingsBar(unsigned flags, const QString& uuid, QWidget* widget)
{
    constexpr int MAX_HEIGHT = 30;
    const bool isFront = flags & ToolWidgetFlags::SettingsBarFront;
    const auto position =
        isFront ? TopSettingsWidget::BeforeButton : TopSettingsWidget::BehindButton;
    if (!widget) {
        widget = m_topSettings->addSeparator(position);
    } else {
        if (!isFront) widget->setMaximumHeight(MAX_HEIGHT);
        m_topSettings->addWidget(widget, position);
    }
    const bool isAlwaysVisible = flags & ToolWidgetFlags::AlwaysVisible;
    if (!isAlwaysVisible) m_settingsBarWidgets.insert(uuid, widget);
    widget->setVisible(isAlwaysVisible);
}

void MainWindow::setupToolWidgets(Tool* tool)
{
    const QString uuid = tool->uuid();
    for (const auto& [flags, widget] : tool->toolWidgets()) {
        if (flags & (ToolWidgetFlags::SettingsBarFront | ToolWidgetFlags::SettingsBarBack))
            addToSettingsBar(flags, uuid, widget);
        if (!widget) continue;
        constexpr unsigned BARS = ToolWidgetFlags::SettingsBarFront |
                                  ToolWidgetFlags::SettingsBarBack | ToolWidgetFlags::TitleBarItem;
        if (flags & BARS) focusCanvasAfterChoice(widget);
        if (flags & ToolWidgetFlags::ToolWidgetPage) {
            m_topSettings->settingsContainer()->addWidget(uuid, widget);
            m_topSettings->settingsContainer()->addTitle(uuid, tool->toolName());
        }
        if (flags & ToolWidgetFlags::PreferencesTab) m_preferencesDialog->addPreferencesTab(widget);
        if (flags & ToolWidgetFlags::TitleBarItem) m_menuBuilder.addWidget(widget);
        if (flags & ToolWidgetFlags::StatusBarItem) statusBar()->addPermanentWidget(widget);
    }
}

void MainWindow::onToolActivate(const QString& uuid)
{
    for (QWidget* widget : m_settingsBarWidgets.values(uuid)) widget->show();
}

void MainWindow::onToolDeactivate(const QString& uuid)
{
    // It had interrupted itself and is back already.
    if (uuid == m_paintTool->currentToolUuid()) return;
    m_topSettings->settingsContainer()->showWidget(uuid, false);
    for (QWidget* widget : m_settingsBarWidgets.values(uuid)) widget->hide();
}

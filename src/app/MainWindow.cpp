#include "app/MainWindow.h"

#include "app/CSplashScreen.h"
#include "app/FieldKeys.h"
#include "app/GnomeSession.h"
#include "app/PaintTool.h"
#include "app/PreferencesDialog.h"
#include "app/RightPanel.h"
#include "app/TEApplication.h"
#include "app/TitleBarWidget.h"
#include "app/TopSettingsWidget.h"
#include "canvas/PaintCanvas.h"
#include "documents/UndoStack.h"
#include "hv_utils/SettingsKeys.h"
#include "layers/LayerMgr.h"
#include "style/HVStyleValues.h"
#include "tools/Command.h"
#include "tools/TippedAction.h"
#include "tools/ToolActionFlags.h"
#include "widgets/RightPanelDockWidget.h"

#include <QContextMenuEvent>
#include <QMenuBar>
#include <QScreen>
#include <QShortcut>
#include <QStatusBar>
#include <QTimer>
#include <QToolButton>
#include <QUndoGroup>
#include <QVBoxLayout>

namespace {

QKeySequence saveAsKey()
{
    const QKeySequence standard(QKeySequence::SaveAs);
    return standard.isEmpty() ? QKeySequence(Qt::CTRL | Qt::SHIFT | Qt::Key_S) : standard;
}

} // namespace

MainWindow::MainWindow(CSplashScreen* splash, QWidget* parent)
    : QMainWindow(parent)
    , m_undoGroup(new QUndoGroup(this))
    , m_rightPanel(new RightPanel)
    , m_rightDock(new RightPanelDockWidget(this))
    , m_splash(splash)
    , m_preferencesDialog(new PreferencesDialog(this))
{
    resize(1200, 800);
    // Beyond all screens. Without a limit Qt 6.8 sets one for the height alone once the window is
    // maximised, and GNOME then keeps it at its smallest width.
    setMaximumSize(100'000, 100'000);
    setDockOptions(AnimatedDocks | AllowTabbedDocks | VerticalTabs);
    createMenus();
    createBars();
    m_paintTool = new PaintTool(this);
    connect(m_paintTool, &PaintTool::imageChanged, this, &MainWindow::onDocumentChanged);
    connect(m_paintTool->layerManager(), &LayerMgr::documentNameChanged, this,
            &MainWindow::onDocumentChanged);
    connect(m_paintTool->layerManager(), &LayerMgr::documentActivated, this,
            &MainWindow::documentActivated);
    connect(m_paintTool, &PaintTool::documentRemoveRequest, this, &MainWindow::onCloseDocument);
    connect(m_paintTool, &PaintTool::documentOpenRequest, this, &MainWindow::openAndSetupProject);
    connect(qApp, &QGuiApplication::commitDataRequest, this, &MainWindow::saveSession);
    if (QGuiApplication::platformName().startsWith("wayland"))
        GnomeSession::join(this, QDBusConnection::sessionBus());
    connect(m_undoGroup, &QUndoGroup::indexChanged, this, [this] { m_mayLoseChanges = false; });
    createCentralWidget();

    createDocumentActions();
    createUndoActions();
    createWindowActions();
    addRightPanel();
    setupTools(m_paintTool);
    createFileMenuEnd();
    createHelpMenu();
    createWelcomeScreen();
    createPreferencesAction();
    setupWindowTitle();

    auto* application = qobject_cast<TEApplication*>(qApp);
    if (application) m_pendingFiles = application->takePendingFiles();
    if (!m_pendingFiles.isEmpty()) skipWelcomeScreen();
}

/// The tools go while every widget that they may still use is there.
MainWindow::~MainWindow()
{
    m_paintTool->layerManager()->disconnect(this);
    m_paintTool->disconnect(this);
    delete m_paintTool;
}

void MainWindow::createMenus()
{
    const QList<QPair<unsigned, QString>> menus = {
        {ToolActionFlags::FileMenu, tr("File")},
        {ToolActionFlags::EditMenu, tr("Edit")},
        {ToolActionFlags::ViewMenu, tr("View")},
        {ToolActionFlags::SelectionMenu, tr("Selection")},
        {ToolActionFlags::ImageMenu, tr("Image")},
        {ToolActionFlags::LayersMenu, tr("Layers")},
        {ToolActionFlags::FilterMenu, tr("Filter")},
    };
    for (const auto& [flag, title] : menus) {
        m_menus[flag] = new QMenu(title, this);
        m_menuBuilder.addMenu(m_menus[flag]);
    }
    m_menus[ToolActionFlags::BasicFilter] =
        m_menus[ToolActionFlags::FilterMenu]->addMenu(tr("Basic"));
    m_helpMenu = new QMenu(tr("Help"), this);
    m_menuBuilder.addMenu(m_helpMenu);
    setMenuBar(m_menuBuilder.topMenuBar());
}

void MainWindow::createBars()
{
    QToolBar* top = m_menuBuilder.topToolBar();
    top->setWindowTitle(tr("Top toolbar"));
    addToolBar(Qt::TopToolBarArea, top);

    m_leftToolBar = new QToolBar(tr("Tools"));
    addToolBar(Qt::LeftToolBarArea, m_leftToolBar);
    m_leftToolBar->setIconSize({29, 27});
    m_leftToolBar->setToolButtonStyle(Qt::ToolButtonIconOnly);
    m_leftToolBar->setOrientation(Qt::Vertical);
    m_leftToolBar->setMovable(false);
    // All tools fit into a window of its first height, which the style's own room would prevent.
    m_leftToolBar->ensurePolished();
    m_leftToolBar->layout()->setContentsMargins(3, 4, 9, 4);
    m_leftToolBar->layout()->setSpacing(0);

    m_rightDock->setObjectName("rightDock");
    m_rightDock->setWidget(m_rightPanel);
    addDockWidget(Qt::RightDockWidgetArea, m_rightDock);
    m_rightDock->setFeatures(QDockWidget::NoDockWidgetFeatures);
    statusBar()->setObjectName("statusBar");
    statusBar()->setSizeGripEnabled(false);
    statusBar()->setContentsMargins(0, 0, 6, 0);
}

void MainWindow::createCentralWidget()
{
    constexpr int LINE_WIDTH = 2;
    auto* central = new QWidget(this);
    central->setObjectName("centralWidget");
    m_topSettings = new TopSettingsWidget;
    m_topSettings->setObjectName("TopSettings");
    auto* line = new QFrame;
    line->setObjectName("line");
    line->setFrameStyle(QFrame::HLine | QFrame::Plain);
    line->setLineWidth(LINE_WIDTH);
    auto* layout = new QVBoxLayout(central);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(m_topSettings);
    layout->addWidget(line);
    layout->addWidget(m_paintTool->viewport(), 1);
    setCentralWidget(central);
}

/// The tip is the text when it is not given. Shortcuts that a typing tool needs for itself are lent
/// to it.
QAction* MainWindow::createAction(const ActionLook& look)
{
    const QString tip = look.toolTip.isEmpty() ? look.text : look.toolTip;
    QAction* action = createTippedAction(look.text, tip, this);
    if (!look.icon.isEmpty()) action->setIcon(HVStyleValues::icon(look.icon));
    action->setShortcut(look.shortcut);
    m_paintTool->addActionToBlock(action);
    return action;
}

void MainWindow::createDocumentActions()
{
    QAction* create = createAction({tr("New..."), tr("Create New Project"), {}, QKeySequence::New});
    QAction* close = createAction({tr("Close"), {}, {}, {}});
    QPixmap blank = HVStyleValues::pixmap("save");
    blank.fill(Qt::transparent);
    close->setIcon(blank);
    QAction* saveAs = createAction({tr("Save As..."), {}, "save", saveAsKey()});
    QAction* save = createAction({tr("Save"), tr("Save Project"), "save", QKeySequence::Save});
    QAction* open = createAction({tr("Open..."), tr("Open Project"), "open", QKeySequence::Open});
    m_pictureActions.append({close, save, saveAs});

    const auto onTriggered = [this](QAction* action, auto slot) {
        connectCommand(action, this, slot, Qt::QueuedConnection);
    };
    onTriggered(create, [this] { onNew(); });
    onTriggered(open, [this] { onOpenFile(); });
    onTriggered(close, &MainWindow::onCloseCurrentDocument);
    onTriggered(save, &MainWindow::onSave);
    onTriggered(saveAs, &MainWindow::onSaveAs);

    QMenu* menu = m_menus[ToolActionFlags::FileMenu];
    menu->addAction(create);
    menu->addSeparator();
    menu->addActions({open, close, save, saveAs});
    menu->addSeparator();
    m_menuBuilder.addAction(open, MenuBuilder::Left);
    m_menuBuilder.addAction(save, MenuBuilder::Left);
}

void MainWindow::createUndoActions()
{
    const auto prepare = [this](QAction* action, const QString& tip, const QString& icon,
                                QKeySequence::StandardKey key) {
        action->setToolTip(tip);
        action->setStatusTip(tip);
        action->setIcon(HVStyleValues::icon(icon));
        // Only the first: Alt+Backspace fills a layer.
        action->setShortcut(key);
        m_paintTool->addActionToBlock(action);
    };
    QAction* undo = m_undoGroup->createUndoAction(this, tr("Undo"));
    QAction* redo = m_undoGroup->createRedoAction(this, tr("Redo"));
    // The group's own way leaves the user waiting for the disk without a word.
    undo->disconnect(m_undoGroup);
    redo->disconnect(m_undoGroup);
    connectCommand(undo, m_paintTool, &PaintTool::undo);
    connectCommand(redo, m_paintTool, &PaintTool::redo);
    connect(m_paintTool, &PaintTool::editPending, undo, [this, undo](bool isPending) {
        undo->setEnabled(isPending || m_undoGroup->canUndo());
        // The step that the group names lies before what is pending.
        const QString step = isPending ? QString() : m_undoGroup->undoText();
        undo->setText((tr("Undo") + ' ' + step).trimmed());
    });
    prepare(undo, tr("Undo Action"), "undo", QKeySequence::Undo);
    prepare(redo, tr("Redo Action"), "redo", QKeySequence::Redo);
    m_menus[ToolActionFlags::EditMenu]->addActions({undo, redo});
    m_menuBuilder.addAction(undo, MenuBuilder::Left);
    m_menuBuilder.addAction(redo, MenuBuilder::Left);
}

void MainWindow::createWindowActions()
{
    m_fullScreenAction =
        createAction({"Full Screen", tr("Fullscreen Mode On/Off"), "fullscreen_icon", Qt::Key_F});
    m_menuBuilder.addAction(m_fullScreenAction, MenuBuilder::RightColumnBar);
    connect(m_fullScreenAction, &QAction::triggered, this, &MainWindow::toggleFullScreen);
    // Not an action that a tool may take keys from: it is there while a text is written, too.
    auto* openMenu = new QShortcut(Qt::Key_F10, this);
    connect(openMenu, &QShortcut::activated, this,
            [this] { menuBar()->setActiveAction(menuBar()->actions().first()); });
    centre();
    connectCommand(m_menuBuilder.closeAction(), this, &QWidget::close, Qt::QueuedConnection);
    connect(m_menuBuilder.restoreAction(), &QAction::triggered, this, &MainWindow::toggleWindow);
    connect(m_menuBuilder.minimizeAction(), &QAction::triggered, this, &QWidget::showMinimized);
}

void MainWindow::centre()
{
    move(screen()->availableGeometry().center() - rect().center());
}

/// On a small screen the title bar would be out of reach.
void MainWindow::fitToScreen()
{
    // What the system's frame will take is not known before the window is shown.
    constexpr QMargins FRAME(4, 30, 4, 6);
    const QRect room = screen()->availableGeometry().marginsRemoved(FRAME);
    if (size().boundedTo(room.size()) == size()) return;
    resize(size().boundedTo(room.size()));
    move(room.center() - rect().center());
}

void MainWindow::createFileMenuEnd()
{
    m_openRecentAction = createAction({tr("Open Recent File"), {}, {}, {}});
    m_clearRecentAction = createAction({tr("Clear Recent Files List"), {}, {}, {}});
    QAction* fromClipboard = createAction({tr("New from Clipboard"), {}, {}, {}});
    QAction* exit = createAction({tr("Exit"), {}, {}, {}});
    auto* recentFiles = new QMenu(this);
    m_openRecentAction->setMenu(recentFiles);
    connect(recentFiles, &QMenu::triggered, this,
            [this](QAction* file) { queueCommand(this, [this, file] { onOpenRecent(file); }); });
    connectCommand(m_clearRecentAction, this, &MainWindow::onClearRecent);
    connectCommand(fromClipboard, this, &MainWindow::createFromClipboard, Qt::QueuedConnection);
    connectCommand(exit, this, &QWidget::close, Qt::QueuedConnection);

    QMenu* menu = m_menus[ToolActionFlags::FileMenu];
    menu->insertAction(menu->actions().at(1), fromClipboard);
    menu->addSeparator();
    menu->addActions({m_openRecentAction, m_clearRecentAction});
    menu->addSeparator();
    menu->addAction(exit);
    fillRecentMenu(QSettings().value(SettingsKeys::RECENT_FILES).toStringList());
}

bool MainWindow::event(QEvent* event)
{
    const auto belongsElsewhere = [this](const QKeyEvent& key) {
        // Undo would take back the step before the stroke that is being painted. The hand that
        // comes with Space waits for its end.
        const bool isStroke = m_paintTool && m_paintTool->viewport()->canvas()->isPressed();
        const bool mayCome = key.key() == Qt::Key_Escape || key.key() == Qt::Key_Space;
        return (isStroke && !mayCome) || isKeyOfField(key, focusWidget());
    };
    if (event->type() == QEvent::ShortcutOverride &&
        belongsElsewhere(*static_cast<QKeyEvent*>(event))) {
        event->accept();
        return true;
    }
    return QMainWindow::event(event);
}

void MainWindow::paintEvent(QPaintEvent* event)
{
    QMainWindow::paintEvent(event);
    // Only now the window has the size that the system gives it, which the picture is fitted to.
    const QStringList pending = std::exchange(m_pendingFiles, {});
    if (pending.isEmpty()) return;
    QTimer::singleShot(0, this, [this, pending] {
        for (const QString& fileName : pending) openAndSetupProject(fileName);
    });
}

void MainWindow::keyPressEvent(QKeyEvent* event)
{
    // The next keys are meant for the picture and its tools.
    if (endsInput(*event, focusWidget())) m_paintTool->viewport()->canvas()->setFocus();
    // A low window unfolds the tools that it has no room for over the picture.
    auto* unfold = m_leftToolBar->findChild<QToolButton*>("qt_toolbar_ext_button");
    if (event->key() == Qt::Key_Escape && unfold && unfold->isChecked()) unfold->click();
    QMainWindow::keyPressEvent(event);
}

/// From field to field, and from the only one of a bar back to the picture, as with Return.
/// Anywhere else Tab hides the right column.
bool MainWindow::focusNextPrevChild(bool next)
{
    QWidget* const focus = focusWidget();
    if (!focus) return false;
    QWidget* const field = neighbourField(focus, next);
    QWidget* const target = field == focus ? m_paintTool->viewport()->canvas() : field;
    target->setFocus(next ? Qt::TabFocusReason : Qt::BacktabFocusReason);
    return true;
}

void MainWindow::contextMenuEvent(QContextMenuEvent* event)
{
    event->accept();
}

void MainWindow::changeEvent(QEvent* event)
{
    QMainWindow::changeEvent(event);
    if (event->type() == QEvent::LanguageChange) setHelpTexts();
}

void MainWindow::toggleFullScreen()
{
    // Whether the window is maximised is another matter.
    setWindowState(windowState() ^ Qt::WindowFullScreen);
    m_fullScreenAction->setIcon(
        HVStyleValues::pixmap(isFullScreen() ? "winfowmode_icon" : "fullscreen_icon"));
}

void MainWindow::toggleWindow()
{
    setWindowState(windowState() ^ Qt::WindowMaximized);
}

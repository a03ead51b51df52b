#include "app/MainWindow.h"

#include "app/PaintTool.h"
#include "canvas/PaintCanvas.h"
#include "documents/LayerMgr.h"
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"
#include "style/ToolActionFlags.h"
#include "style/ToolWidgetFlags.h"

#include <QCloseEvent>
#include <QDialogButtonBox>
#include <QDockWidget>
#include <QFileDialog>
#include <QFormLayout>
#include <QMenuBar>
#include <QMessageBox>
#include <QSpinBox>
#include <QStatusBar>
#include <QToolBar>
#include <QUndoGroup>

namespace {

constexpr int MAX_SIDE = 32767;

QSpinBox* sideField(const QString& name, int value)
{
    auto* field = new QSpinBox;
    field->setAccessibleName(name);
    field->setRange(1, MAX_SIDE);
    field->setValue(value);
    return field;
}

QSize askForSize(QWidget* parent)
{
    QDialog dialog(parent);
    dialog.setWindowTitle(MainWindow::tr("Create New File"));
    QFormLayout layout(&dialog);
    QSpinBox* width = sideField(MainWindow::tr("Width"), 640);
    QSpinBox* height = sideField(MainWindow::tr("Height"), 480);
    layout.addRow(MainWindow::tr("Width"), width);
    layout.addRow(MainWindow::tr("Height"), height);
    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    layout.addRow(buttons);
    QObject::connect(buttons, &QDialogButtonBox::accepted, &dialog, &QDialog::accept);
    QObject::connect(buttons, &QDialogButtonBox::rejected, &dialog, &QDialog::reject);
    return dialog.exec() ? QSize(width->value(), height->value()) : QSize();
}

} // namespace

MainWindow::MainWindow(QWidget* parent)
    : QMainWindow(parent)
    , m_paintTool(new PaintTool(this))
    , m_undoGroup(new QUndoGroup(this))
    , m_toolBox(new QToolBar(tr("Tools"), this))
    , m_settingsBar(new QToolBar(tr("Settings"), this))
{
    resize(1200, 800);
    setCentralWidget(m_paintTool->viewport());
    addToolBar(Qt::LeftToolBarArea, m_toolBox);
    addToolBar(Qt::TopToolBarArea, m_settingsBar);
    createMenus();
    for (Tool* tool : m_paintTool->toolPlainList()) {
        setupToolActions(tool);
        setupToolWidgets(tool);
    }
    connect(m_paintTool->layerManager(), &LayerMgr::documentActivated, this,
            &MainWindow::documentActivated);
    connect(m_paintTool->layerManager(), &LayerMgr::documentNameChanged, this,
            &MainWindow::updateTitle);
    connect(m_paintTool, &PaintTool::documentRemoveRequest, this, &MainWindow::closeDocument);
    updateTitle();
    statusBar();
}

void MainWindow::createMenus()
{
    const QList<QPair<unsigned, QString>> titles = {
        {ToolActionFlags::FileMenu, tr("File")},
        {ToolActionFlags::EditMenu, tr("Edit")},
        {ToolActionFlags::ViewMenu, tr("View")},
        {ToolActionFlags::SelectionMenu, tr("Selection")},
        {ToolActionFlags::ImageMenu, tr("Image")},
        {ToolActionFlags::LayersMenu, tr("Layers")},
        {ToolActionFlags::FilterMenu, tr("Filter")},
    };
    for (const auto& [flag, title] : titles) m_menus[flag] = menuBar()->addMenu(title);

    const auto add = [this](unsigned menu, const QString& text, QKeySequence::StandardKey key,
                            auto slot) {
        QAction* action = m_menus[menu]->addAction(text);
        action->setShortcut(key);
        // Queued, or a screen reader that triggers the action waits until its dialog is closed.
        connect(action, &QAction::triggered, this, slot, Qt::QueuedConnection);
        m_paintTool->addActionToBlock(action);
    };
    add(ToolActionFlags::FileMenu, tr("New..."), QKeySequence::New, [this] { onNew(); });
    add(ToolActionFlags::FileMenu, tr("Open..."), QKeySequence::Open, [this] { onOpenFile(); });
    add(ToolActionFlags::FileMenu, tr("Close"), QKeySequence::Close,
        [this] { closeDocument(m_paintTool->currentDocumentId()); });
    add(ToolActionFlags::FileMenu, tr("Save"), QKeySequence::Save, [this] { onSave(); });
    add(ToolActionFlags::FileMenu, tr("Save As..."), QKeySequence::SaveAs, [this] { onSaveAs(); });

    QAction* undo = m_undoGroup->createUndoAction(this, tr("Undo"));
    QAction* redo = m_undoGroup->createRedoAction(this, tr("Redo"));
    undo->setShortcut(QKeySequence::Undo);
    redo->setShortcut(QKeySequence::Redo);
    m_menus[ToolActionFlags::EditMenu]->addActions({undo, redo});
}

void MainWindow::setupToolActions(Tool* tool)
{
    for (const auto& [flags, action] : tool->toolActions()) {
        action->setParent(this);
        addAction(action);
        if (flags & ToolActionFlags::ToolBoxButton) m_toolBox->addAction(action);
        for (auto menu = m_menus.constBegin(); menu != m_menus.constEnd(); ++menu)
            if (flags & menu.key()) menu.value()->addAction(action);
    }
}

void MainWindow::setupToolWidgets(Tool* tool)
{
    constexpr unsigned IN_BAR = ToolWidgetFlags::SettingsBarFront |
                                ToolWidgetFlags::SettingsBarBack | ToolWidgetFlags::TitleBarItem;
    for (const auto& [flags, widget] : tool->toolWidgets()) {
        if (flags & IN_BAR) {
            widget ? m_settingsBar->addWidget(widget) : m_settingsBar->addSeparator();
        } else if (widget && flags & ToolWidgetFlags::RightPanelPage) {
            auto* dock = new QDockWidget(tool->toolName(), this);
            dock->setFeatures(QDockWidget::NoDockWidgetFeatures);
            dock->setWidget(widget);
            addDockWidget(Qt::RightDockWidgetArea, dock);
            widget->show();
        } else if (widget && flags & ToolWidgetFlags::StatusBarItem) {
            statusBar()->addPermanentWidget(widget);
        }
    }
}

void MainWindow::documentActivated(int id)
{
    const TEDocument* document = m_paintTool->layerManager()->document(id);
    if (!document) return;
    m_undoGroup->addStack(document->undoStack());
    m_undoGroup->setActiveStack(document->undoStack());
    m_paintTool->setUndoStack(document->undoStack());
    updateTitle();
}

void MainWindow::updateTitle()
{
    setWindowTitle("Tessaro v1.5[*]");
    setWindowModified(m_paintTool->currentDocumentIsChanged());
}

void MainWindow::onNew()
{
    const QSize size = askForSize(this);
    if (size.isValid()) m_paintTool->createNewDocument(size);
}

void MainWindow::onOpenFile(const QString& fileName)
{
    const QString path = fileName.isEmpty()
                             ? QFileDialog::getOpenFileName(this, tr("Open File"), QString(),
                                                            tr("Tessaro drawings (*.vrk)"))
                             : fileName;
    if (path.isEmpty()) return;
    if (m_paintTool->loadFile(path)) {
        m_paths.insert(m_paintTool->currentDocumentId(), path);
    } else {
        QMessageBox::warning(this, "Tessaro", tr("The drawing is damaged or can't be read."));
    }
}

bool MainWindow::onSave()
{
    const QString path = m_paths.value(m_paintTool->currentDocumentId());
    return path.isEmpty() ? onSaveAs() : save(path);
}

bool MainWindow::onSaveAs()
{
    if (!m_paintTool->hasDocuments()) return false;
    const QString path = QFileDialog::getSaveFileName(
        this, tr("Save File"), m_paths.value(m_paintTool->currentDocumentId(), "Untitled.vrk"),
        tr("Tessaro Drawing (*.vrk)"));
    return !path.isEmpty() && save(path);
}

bool MainWindow::save(const QString& fileName)
{
    if (!m_paintTool->saveToFile(fileName)) {
        QMessageBox::warning(this, "Tessaro", tr("Can't save document into specified location"));
        return false;
    }
    m_paths.insert(m_paintTool->currentDocumentId(), fileName);
    updateTitle();
    return true;
}

void MainWindow::showDocument(int id)
{
    if (id != m_paintTool->currentDocumentId()) m_paintTool->switchDocument(id);
}

bool MainWindow::closeDocument(int id)
{
    if (!m_paintTool->layerManager()->document(id)) return true;
    if (m_paintTool->documentIsChanged(id)) {
        const auto answer =
            QMessageBox::warning(this, tr("Warning"), tr("Do you want to save the changes?"),
                                 QMessageBox::Save | QMessageBox::Discard | QMessageBox::Cancel);
        if (answer == QMessageBox::Cancel) return false;
        if (answer == QMessageBox::Save) {
            showDocument(id);
            if (!onSave()) return false;
        }
    }
    if (m_paintTool->layerManager()->documents().size() == 1) {
        m_paintTool->setUndoStack(nullptr);
        m_undoGroup->setActiveStack(nullptr);
    }
    m_paintTool->removeDocument(id);
    updateTitle();
    return true;
}

void MainWindow::closeEvent(QCloseEvent* event)
{
    const QList<TEDocument*> documents = m_paintTool->layerManager()->documents();
    for (const TEDocument* document : documents) {
        if (closeDocument(document->id())) continue;
        event->ignore();
        return;
    }
    event->accept();
}

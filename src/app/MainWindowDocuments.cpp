// The documents' way through the main window: new, open, save, close, and the recent files.
#include "app/MainWindow.h"

#include "app/CreateDocument.h"
#include "app/PaintTool.h"
#include "app/RecentFilesMenu.h"
#include "app/WellcomeScreen.h"
#include "documents/Drawing.h"
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"
#include "files/ExportTool.h"
#include "files/ImportTool.h"
#include "files/PictureFolder.h"
#include "files/SizeDialog.h"
#include "hv_utils/SettingsKeys.h"
#include "hv_utils/hvu_file.h"
#include "imaging/Reasons.h"
#include "layers/LayerMgr.h"
#include "tools/Command.h"
#include "tools/select/SelectionMimeData.h"
#include "widgets/WaitCursor.h"

#include <QApplication>
#include <QClipboard>
#include <QCloseEvent>
#include <QDir>
#include <QFileDialog>
#include <QFileInfo>
#include <QMessageBox>
#include <QMimeData>
#include <QSessionManager>
#include <QSettings>
#include <QTimer>
#include <QUndoGroup>

#include <exception>

namespace {

constexpr int RECENT_COUNT = 10;

QString nameOf(const QString& path)
{
    return path.section('/', -1);
}

/// What keeps a picture file, which can be opened again, from being all of the document.
QString whatIsLost(const TEDocument& document)
{
    if (!document.isPlainPicture())
        return MainWindow::tr("It shows layers, texts and shapes as one picture.");
    return document.isCutByCanvas() ? MainWindow::tr("It lacks what lies beyond the edge.")
                                    : QString();
}

} // namespace

void MainWindow::warn(const QString& text)
{
    finishSplashScreen();
    QMessageBox::warning(this, "Tessaro", text);
}

// New

void MainWindow::onNew(bool fromWelcome)
{
    CreateDocument dialog(this);
    if (dialog.exec() != QDialog::Accepted) {
        if (fromWelcome) showWelcomeScreen();
        return;
    }
    m_paintTool->createNewDocument(dialog.documentSize());
    // The document has a resolution when none was given.
    if (dialog.dpi() > 0) m_paintTool->setDpi(dialog.dpi());
    updateFilterTemplates(fromWelcome);
}

void MainWindow::createFromClipboard()
{
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    if (!data) return;
    const QImage image = SelectionMimeData::pictureIn(data);
    if (!image.isNull() && SizeDialog::isUsable(image.size(), "Pixels", 0, this))
        m_paintTool->createNewDocument(image.convertToFormat(QImage::Format_ARGB32_Premultiplied));
}

// Open

/// Some kinds of files are only written, such as PDF.
bool MainWindow::canOpen(const QString& fileName) const
{
    const ImportTool* import = m_paintTool->tool<ImportTool>();
    return import &&
           import->supportSufixes().contains(QFileInfo(fileName).suffix(), Qt::CaseInsensitive);
}

QString MainWindow::askForFile()
{
    const ImportTool* import = m_paintTool->tool<ImportTool>();
    QStringList filters = import ? import->openFilter().split(";;") : QStringList();
    filters.insert(qMin(1, int(filters.size())), tr("Tessaro drawings (*.vrk)"));
    QString start = QSettings().value(SettingsKeys::IMAGE_PATH, QDir::homePath()).toString();
    if (const QFileInfo last(start); last.isFile() && !canOpen(start)) start = last.path();
    return QFileDialog::getOpenFileName(this, tr("Open File"), start, filters.join(";;"));
}

void MainWindow::onOpenFile(const QString& fileName, bool fromWelcome)
{
    const QString path = fileName.isEmpty() ? askForFile() : fileName;
    if (path.isEmpty()) {
        if (fromWelcome) showWelcomeScreen();
        return;
    }
    // What is made of the picture belongs beside it, whichever way it came.
    if (QFileInfo::exists(path)) PictureFolder::remember(path);
    if (Drawing::isFileName(path) ? openDrawing(path) : openImage(path)) saveRecent(path);
    updateFilterTemplates(fromWelcome);
}

void MainWindow::openAndSetupProject(const QString& fileName)
{
    skipWelcomeScreen();
    onOpenFile(fileName);
}

/// The document that a drawing file belongs to, or -1.
int MainWindow::documentOf(const KnownFile& drawing) const
{
    for (auto file = m_documentFiles.cbegin(); file != m_documentFiles.cend(); ++file)
        if (file->isSame(drawing)) return file.key();
    return -1;
}

void MainWindow::showDocument(int id)
{
    const bool isOpen = m_paintTool->layerManager()->document(id);
    if (isOpen && id != m_paintTool->currentDocumentId()) m_paintTool->switchDocument(id);
}

/// A file that was not read whole is never the document's own: Save must not replace it.
bool MainWindow::openDrawing(const QString& fileName)
{
    const KnownFile file(fileName);
    // Two documents of one file would overwrite each other's work.
    if (const int open = documentOf(file); open != -1) {
        if (!m_documentFiles[open].isReplaced()) {
            showDocument(open);
            return true;
        }
        // What it was opened from or saved to is gone.
        m_paintTool->layerManager()->document(open)->setChanged(true);
    }
    const int before = m_paintTool->currentDocumentId();
    const auto load = [&] {
        const WaitCursor cursor;
        return m_paintTool->loadFile(fileName);
    };
    try {
        if (load()) {
            takeFile(file);
            return true;
        }
    } catch (const std::exception&) {
        // Threads pass on in their own wrapping that there was no memory.
        warn(tr("%1 can't be opened.").arg(nameOf(fileName)) + "\n" + HVUtils::outOfMemory());
        return false;
    }
    finishSplashScreen();
    if (m_paintTool->currentDocumentId() == before) {
        m_paintTool->showImportError(fileName);
    } else {
        warn(tr("%1 is damaged, or too large for this computer. What could be read of it is a new "
                "document now.")
                 .arg(nameOf(fileName)));
    }
    return false;
}

bool MainWindow::openImage(const QString& fileName)
{
    if (m_paintTool->openPicture(fileName)) return true;
    updateDocumentActions();
    finishSplashScreen();
    m_paintTool->showImportError(fileName);
    return false;
}

// Save

bool MainWindow::onSave()
{
    m_paintTool->finishEdits();
    const KnownFile file = m_documentFiles.value(m_paintTool->currentDocumentId());
    return file.path().isEmpty() || !mayReplace(file) ? onSaveAs() : saveTo(file.path());
}

bool MainWindow::onSaveAs()
{
    const int id = m_paintTool->currentDocumentId();
    ExportTool* exporter = m_paintTool->tool<ExportTool>();
    if (id == -1 || !exporter) return false;
    m_paintTool->finishEdits();
    TEDocument* document = m_paintTool->layerManager()->document(id);
    const QString name =
        m_documentFiles.contains(id) ? m_documentFiles[id].path() : document->plainName();
    const QImage picture = m_paintTool->merged(id);
    const QString path = exporter->saveImage(picture, tr("Tessaro Drawing (*.vrk)"), name);
    if (path.isEmpty()) return false;
    if (!Drawing::isFileName(path)) {
        if (canOpen(path)) saveRecent(path);
        QString loss = canOpen(path) ? whatIsLost(*document) : QString();
        if (loss.isEmpty()) loss = imaging::whatIsLost(picture, path);
        if (!loss.isEmpty()) {
            if (document->isChanged())
                warn(tr("%1 is saved. %2\n"
                        "To keep the picture as it is here, save it as a drawing, too.")
                         .arg(nameOf(path), loss));
            return false;
        }
        document->setChanged(false);
        document->setName(nameOf(path));
        emit m_paintTool->layerManager()->documentNameChanged(id, document->name());
        m_documentFiles.remove(id);
        return true;
    }
    if (!saveTo(path)) return false;
    PictureFolder::remember(path);
    saveRecent(path);
    return true;
}

bool MainWindow::mayReplace(const KnownFile& file)
{
    return !file.isReplaced() ||
           QMessageBox::question(this, "Tessaro",
                                 tr("%1 has been changed elsewhere since you opened or saved it "
                                    "here.\nDo you want to replace it?")
                                     .arg(nameOf(file.path()))) == QMessageBox::Yes;
}

bool MainWindow::saveTo(const QString& fileName)
{
    QString refusal;
    try {
        const WaitCursor cursor;
        if (!m_paintTool->saveToFile(fileName)) refusal = HVUtils::whyUnwritten(fileName);
    } catch (const std::exception&) {
        // Threads pass on in their own wrapping that there was no memory.
        refusal = HVUtils::outOfMemory();
    }
    onDocumentChanged();
    if (!refusal.isEmpty()) {
        warn(tr("%1 can't be saved.").arg(nameOf(fileName)) + "\n" + refusal);
        return false;
    }
    takeFile(KnownFile(fileName));
    return true;
}

/// The file belongs to the current document. Another one that came from it is nowhere else now, and
/// must not replace it.
void MainWindow::takeFile(const KnownFile& file)
{
    const int id = m_paintTool->currentDocumentId();
    if (const int other = documentOf(file); other != -1 && other != id) {
        m_paintTool->layerManager()->document(other)->setChanged(true);
        m_documentFiles.remove(other);
    }
    m_documentFiles.insert(id, file);
}

// Close

bool MainWindow::confirmClose(int id)
{
    // The user decides about the picture on show, and only the current document can be saved.
    showDocument(id);
    QMessageBox question(QMessageBox::Warning, tr("Warning"),
                         tr("Do you want to save the changes?"),
                         QMessageBox::Save | QMessageBox::Discard | QMessageBox::Cancel, this);
    // The layout of the buttons would else make Return throw the changes away.
    question.setDefaultButton(QMessageBox::Save);
    question.setInformativeText(m_paintTool->layerManager()->document(id)->plainName());
    const int answer = question.exec();
    return answer == QMessageBox::Save ? onSave() : answer == QMessageBox::Discard;
}

void MainWindow::removeDocument(int id)
{
    if (m_paintTool->layerManager()->documents().size() == 1) {
        UndoStack::instance()->setStack(nullptr);
        m_undoGroup->addStack(UndoStack::instance()->stack());
        m_undoGroup->setActiveStack(UndoStack::instance()->stack());
    }
    m_paintTool->removeDocument(id);
    m_documentFiles.remove(id);
}

bool MainWindow::closeDocument(int id)
{
    m_paintTool->finishEdits();
    if (!m_paintTool->layerManager()->document(id)) return true;
    const int shown = m_paintTool->currentDocumentId();
    const bool agreed = !m_paintTool->documentIsChanged(id) || confirmClose(id);
    showDocument(shown);
    if (agreed) removeDocument(id);
    return agreed;
}

void MainWindow::onCloseDocument(int id)
{
    closeDocument(id);
    updateDocumentActions();
}

void MainWindow::onCloseCurrentDocument()
{
    onCloseDocument(m_paintTool->currentDocumentId());
}

/// All questions first: who cancels one of them keeps everything.
bool MainWindow::confirmCloseAll()
{
    m_paintTool->finishEdits();
    const int shown = m_paintTool->currentDocumentId();
    const QList<TEDocument*> documents = m_paintTool->layerManager()->documents();
    const bool agreed = std::all_of(documents.begin(), documents.end(), [this](auto* document) {
        return !document->isChanged() || confirmClose(document->id());
    });
    showDocument(shown);
    return agreed;
}

void MainWindow::closeEvent(QCloseEvent* event)
{
    // Whoever opened the menu waits for it and works on with what this would delete.
    if (QWidget* menu = QApplication::activePopupWidget()) {
        menu->close();
        event->ignore();
        QTimer::singleShot(0, this, &QWidget::close);
        return;
    }
    const bool agreed = confirmCloseAll();
    if (agreed)
        for (const TEDocument* document : m_paintTool->layerManager()->documents())
            removeDocument(document->id());
    updateDocumentActions();
    event->setAccepted(agreed);
}

// Log out

bool MainWindow::finishEditsAndFindWorkToLose()
{
    // The wait cursor stands for work that would end half done, such as a filter or an export.
    if (QGuiApplication::overrideCursor()) return true;
    // What floats or stands open is a change only once it has landed.
    if (!QApplication::activeModalWidget()) m_paintTool->finishEdits();
    const QList<TEDocument*> documents = m_paintTool->layerManager()->documents();
    return std::any_of(documents.begin(), documents.end(),
                       [](auto* document) { return document->isChanged(); });
}

void MainWindow::saveSession(QSessionManager& session)
{
    m_mayLoseChanges = false;
    // Other programs may be asking, too: this waits for its turn.
    if (!finishEditsAndFindWorkToLose() || !session.allowsInteraction()) return;
    if (mayLogOut()) {
        session.release();
    } else {
        session.cancel();
    }
}

bool MainWindow::mayLogOut()
{
    setWindowState(windowState() & ~Qt::WindowMinimized);
    raise();
    activateWindow();
    if (QWidget* menu = QApplication::activePopupWidget()) menu->close();
    // What waits for a dialog or for long work goes on with the documents as they are.
    if (!mayStartCommand()) {
        warn(tr("Finish what is open here, then log out again."));
        return false;
    }
    m_mayLoseChanges = confirmCloseAll();
    return m_mayLoseChanges;
}

void MainWindow::endSession()
{
    if (!m_mayLoseChanges) return;
    for (TEDocument* document : m_paintTool->layerManager()->documents())
        document->setChanged(false);
}

// The current document

void MainWindow::updateDocumentActions()
{
    updateMenus();
    onDocumentChanged();
}

void MainWindow::documentActivated(int id)
{
    // What it offers has come by another way, such as a file that the system asked to open.
    m_welcomeScreen->close();
    updateMenus();
    if (const TEDocument* document = m_paintTool->layerManager()->document(id)) {
        m_undoGroup->addStack(document->undoStack());
        m_undoGroup->setActiveStack(document->undoStack());
        m_paintTool->setUndoStack(document->undoStack());
    }
    setWindowModified(m_paintTool->documentIsChanged(id));
}

void MainWindow::onDocumentChanged()
{
    setWindowModified(m_paintTool->currentDocumentIsChanged());
}

void MainWindow::setupWindowTitle()
{
    setWindowTitle("Tessaro v1.5[*]");
}

// Recent files

void MainWindow::fillRecentMenu(const QStringList& files)
{
    fillRecentFilesMenu(m_openRecentAction->menu(), files);
    m_openRecentAction->setEnabled(!files.isEmpty());
    m_clearRecentAction->setEnabled(!files.isEmpty());
}

void MainWindow::saveRecent(const QString& fileName)
{
    QSettings settings;
    QStringList files = settings.value(SettingsKeys::RECENT_FILES).toStringList();
    if (!files.isEmpty() && files.first() == fileName) return;
    files.prepend(fileName);
    files = files.mid(0, RECENT_COUNT);
    settings.setValue(SettingsKeys::RECENT_FILES, files);
    fillRecentMenu(files);
}

void MainWindow::onOpenRecent(QAction* action)
{
    onOpenFile(action->data().toString());
}

void MainWindow::onClearRecent()
{
    QSettings().setValue(SettingsKeys::RECENT_FILES, QStringList());
    fillRecentMenu({});
}

// The documents' way through the tool host: each keeps its own active tool and option values.
#include "app/PaintTool.h"

#include "documents/Drawing.h"
#include "documents/MaterialMask.h"
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"
#include "files/ImportTool.h"
#include "hv_utils/hvu_file.h"
#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_stream.h"
#include "layers/LayerMgr.h"
#include "options/Option.h"
#include "tools/view/Scale.h"
#include "widgets/DialogOwner.h"

#include <QFileInfo>
#include <QMessageBox>

#include <exception>

#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace {

void showImportMessage(const QString& fileName, const QString& text)
{
    QMessageBox message(QMessageBox::Information, PaintTool::tr("Import Error"), text,
                        QMessageBox::Ok, dialogOwner());
    message.setInformativeText(QFileInfo(fileName).fileName());
    message.exec();
}

} // namespace

TEDocument* PaintTool::currentDocument() const
{
    return m_layerMgr->currentDocument();
}

bool PaintTool::hasDocuments() const
{
    return !m_layerMgr->documents().isEmpty();
}

int PaintTool::currentDocumentId() const
{
    return m_layerMgr->currentImageList();
}

bool PaintTool::documentIsChanged(int id) const
{
    const TEDocument* document = m_layerMgr->document(id);
    return document && document->isChanged();
}

QImage PaintTool::merged(int id) const
{
    return m_layerMgr->merged(id);
}

QImage PaintTool::merged(int id, const QRect& rect) const
{
    return m_layerMgr->merged(id, rect);
}

QList<QImage> PaintTool::images(int id) const
{
    return m_layerMgr->images(id);
}

QList<MaterialMask> PaintTool::materialMasks() const
{
    return m_layerMgr->materialMasks();
}

void PaintTool::setDpi(int dpi)
{
    m_layerMgr->mutableCanvas()->setDpi(dpi);
}

void PaintTool::cleanUndo()
{
    UndoStack::instance()->clear();
}

void PaintTool::setUndoStack(QUndoStack* stack)
{
    UndoStack::instance()->setStack(stack);
}

void PaintTool::addMaterialTemplate(const QString& uuid, const QString& name, const QImage& preview)
{
    m_layerMgr->addMaterialTemplate(uuid, name, preview);
}

void PaintTool::removeMaterialTemplate(const QString& uuid)
{
    m_layerMgr->removeMaterialTemplate(uuid);
}

void PaintTool::createNewLayer()
{
    m_layerMgr->addLayer();
}

void PaintTool::saveToolState()
{
    const int id = currentDocumentId();
    if (id == -1) return;
    QByteArray state;
    HVUtils::OutStream stream(&state);
    for (const Option* option : std::as_const(m_options)) option->serialize(&stream);
    m_optionStateByDocument.insert(id, state);
}

/// Leaves the current document and takes on the options of another one, or those of a new one. A
/// new one goes on with the tool in use, but not with texts: the next letter would be in it.
void PaintTool::rePrepareDocument(int id)
{
    finishEdits();
    const QString tool = m_toolStack.isEmpty() ? m_currentUuid : m_toolStack.first();
    deactivateCurrentTool();
    saveToolState();
    if (currentDocumentId() != -1 && !tool.isEmpty())
        m_toolByDocument.insert(currentDocumentId(), tool);
    const bool fits =
        !tool.isEmpty() && tool != m_textToolUuid && !m_noAutoActivation.contains(tool);
    if (id != -1 && !m_layerMgr->document(id))
        m_toolByDocument.insert(id, fits ? tool : m_firstToolUuid);

    HVUtils::InStream stream(m_optionStateByDocument.value(id, m_defaultOptionState));
    for (Option* option : std::as_const(m_options)) option->deserialize(&stream);
}

/// Activates the tool that the document was left with. The document has to be the current one:
/// tools read its layers at once.
void PaintTool::resumeTool(int id)
{
    const QString next = m_toolByDocument.value(id);
    if (!next.isEmpty() && !m_noAutoActivation.contains(next)) m_tools.value(next)->resume();
}

void PaintTool::createNewDocument(const QSize& size, bool addLayer)
{
    LayerList layers;
    if (addLayer) {
        QImage image = HVUtils::transparentImage(size);
        layers.append({image, QString()});
    }
    const int id = m_layerMgr->generateDocumentId();
    rePrepareDocument(id);
    m_layerMgr->slotSetImageList(id, layers);
    if (!addLayer) {
        // The pictures of a file come, whose clear parts stay clear.
        currentDocument()->setBackground(0);
        currentDocument()->setSize(size);
    }
    currentDocument()->setChanged(false);
    m_scaleTool->fitToVisible();
    resumeTool(id);
}

void PaintTool::createNewDocument(const QImage& image)
{
    const int id = m_layerMgr->generateDocumentId();
    rePrepareDocument(id);
    m_layerMgr->slotSetImageList(id, LayerList({image}), true);
    m_scaleTool->fitToVisible();
    m_layerMgr->paintVisualization();
    m_mainChain.updateChain();
    m_visualisationChain.updateChain();
    // The picture exists nowhere else.
    currentDocument()->setChanged(true);
    resumeTool(id);
}

void PaintTool::prepareDocument(const QSize&, int id, const LayerList& layers)
{
    rePrepareDocument(id);
    m_layerMgr->slotSetImageList(id, layers);
    resumeTool(id);
}

void PaintTool::prepareDocument(const QSize&, int id, const LayerList& layers, const QImage& mask)
{
    rePrepareDocument(id);
    m_layerMgr->slotSetImageList(id, layers, mask);
    resumeTool(id);
}

void PaintTool::editImage(int id)
{
    rePrepareDocument(id);
    m_layerMgr->editImage(id);
    resumeTool(id);
}

void PaintTool::switchDocument(int id)
{
    editImage(id);
    m_mainChain.updateChain();
}

void PaintTool::switchToNextDocument()
{
    const int next = m_layerMgr->nextDocumentId();
    if (next != -1 && next != currentDocumentId()) switchDocument(next);
}

void PaintTool::removeDocument(int id)
{
    if (id == currentDocumentId()) switchToNextDocument();
    m_layerMgr->deleteDocument(id);
    m_optionStateByDocument.remove(id);
    m_toolByDocument.remove(id);
#ifdef __GLIBC__
    // The history was made of many small blocks, which the allocator would keep.
    malloc_trim(0);
#endif
}

bool PaintTool::saveToFile(const QString& fileName)
{
    finishEdits();
    return m_layerMgr->saveToFile(fileName);
}

bool PaintTool::loadFile(const QString& fileName)
{
    int opened = -1;
    const bool isWhole = m_layerMgr->loadFromFile(fileName, [&](int id) {
        opened = id;
        rePrepareDocument(id);
    });
    if (opened == -1) return false;
    m_scaleTool->fitToVisible();
    resumeTool(opened);
    return isWhole;
}

bool PaintTool::openPicture(const QString& fileName)
{
    if (!m_imageImporter.import) return false;
    const QSize size = m_imageImporter.imageSize(fileName);
    if (!HVUtils::isUsableImageSize(size)) return false;
    const int before = currentDocumentId();
    createNewDocument(size, false);
    const int id = currentDocumentId();
    currentDocument()->setName(QFileInfo(fileName).fileName());
    emit m_layerMgr->documentNameChanged(id, currentDocument()->name());
    const bool isRead = m_imageImporter.import(fileName, true);
    // The event loop ran while the file was read.
    TEDocument* document = m_layerMgr->document(id);
    if (!document) return true;
    document->setChanged(false);
    if (isRead) {
        emit m_layerMgr->documentNameChanged(id, document->name());
        return true;
    }
    removeDocument(id);
    if (before != -1 && before != currentDocumentId()) switchDocument(before);
    return false;
}

void PaintTool::showImportError(const QString& fileName)
{
    showImportMessage(fileName, QFile::exists(fileName) && Drawing::isFileName(fileName)
                                    ? tr("The drawing is damaged, can't be read, or is too "
                                         "large for this computer.")
                                    : tool<ImportTool>()->whyUnreadable(fileName));
}

void PaintTool::showImportedPart(const QString& fileName, int pictures, int missing)
{
    const QString reason =
        tool<ImportTool>()->lacksMemory() ? "\n" + HVUtils::outOfMemory() : QString();
    showImportMessage(fileName, tr("The file could be read only in part.\n"
                                   "Pictures read: %1, missing: at least %2.")
                                        .arg(pictures)
                                        .arg(missing) +
                                    reason);
}

void PaintTool::processDrops(const QStringList& fileNames)
{
    const bool joins = hasDocuments();
    for (const QString& fileName : fileNames) {
        if (joins) {
            importFile(fileName);
        } else {
            emit documentOpenRequest(fileName);
        }
    }
}

void PaintTool::importFile(const QString& fileName)
{
    try {
        const bool isRead = Drawing::isFileName(fileName) ? m_layerMgr->importFromFile(fileName)
                                                          : importImage(fileName);
        if (!isRead) showImportError(fileName);
    } catch (const std::exception&) {
        showImportMessage(fileName, HVUtils::outOfMemory());
    }
}

bool PaintTool::importImage(const QString& fileName)
{
    if (!m_imageImporter.import || !m_imageImporter.import(fileName, false)) return false;
    TEDocument* document = currentDocument();
    if (document && !document->isEmpty()) {
        document->setChecked({document->layersCount() - 1});
        emit imageImported();
    }
    return true;
}

#include "app/PaintTool.h"

#include "app/FieldKeys.h"
#include "canvas/PaintCanvas.h"
#include "canvas/VisibleSizeLayer.h"
#include "documents/Drawing.h"
#include "documents/MaterialMask.h"
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"
#include "files/GflAdapter.h"
#include "hv_utils/hvu_image.h"
#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_stream.h"
#include "layers/LayerMgr.h"
#include "options/Option.h"
#include "subsystems/CoreMouseEventFilter.h"
#include "tools/ToolActionFlags.h"
#include "tools/view/Scale.h"
#include "tools/view/ToolGlobalSettings.h"

#include <QFileInfo>
#include <QMessageBox>
#include <QScopedValueRollback>

#ifdef __GLIBC__
#include <malloc.h>
#endif

PaintTool::PaintTool(QObject* parent)
    : QObject(parent)
    , m_viewport(new PaintCanvas)
    , m_subsystems({&m_vectorPaintSystem, &m_mainPaintSystem, &m_visualisationSystem,
                    &m_visualisationOnTopSystem, &m_visibleSizeSystem, &m_eventSubsystem,
                    &m_layerGeneratorSubsystem, &m_cursorsSubsystem, &m_canvasModifySubsystem,
                    &m_textSubsystem, &m_transformInteractor, &m_pasteResolveSubsystem,
                    &m_contextMenuSubsystem, &m_shortcutBlockSubsystem,
                    &m_viewportGeometrySubsystem})
{
    connectChains();
    connectSubsystems();
    createTools();
    connect(UndoStack::instance(), &UndoStack::indexChanged, this, &PaintTool::undoCommandReserve);
}

/// The tools go first, since they may still hold what the host lends them.
PaintTool::~PaintTool()
{
    disconnect(UndoStack::instance(), nullptr, this, nullptr);
    const QObjectList tools = children();
    for (QObject* tool : tools) tool->disconnect(this);
    for (auto tool = tools.rbegin(); tool != tools.rend(); ++tool) delete *tool;
    delete m_viewport;
}

void PaintTool::connectChains()
{
    InnerPaintCanvas* canvas = m_viewport->canvas();
    m_vectorPaintSystem.setChain(&m_mainChain);
    m_vectorPaintSystem.setRootTarget(canvas);
    m_mainPaintSystem.setChain(&m_mainChain);
    m_mainPaintSystem.addToolConnection(&CanvasTool::paintBegin, this,
                                        [this] { slotPaintBegin(); });
    m_mainPaintSystem.addToolConnection(&CanvasTool::paintFinished, this,
                                        [this] { slotPaintFinished(); });
    m_visualisationSystem.setChain(&m_visualisationChain);
    m_visualisationSystem.setRootTarget(canvas);
    m_visualisationOnTopSystem.setChain(&m_topVisualisationChain);
    m_visualisationOnTopSystem.setRootTarget(m_viewport->scrollArea()->scrollCanvasVisualisation());
    m_visualisationOnTopSystem.setRootTarget(canvas->visualisation());
    m_visibleSizeSystem.setChain(&m_visibleSizeChain);
    m_visibleSizeSystem.setRootTarget(canvas->visibleSizeLayer());
}

void PaintTool::connectSubsystems()
{
    InnerPaintCanvas* canvas = m_viewport->canvas();
    m_eventSubsystem.setEventSource(canvas);
    m_cursorsSubsystem.addReceiver(canvas);
    m_cursorsSubsystem.addReceiver(m_viewport->scrollArea());
    m_contextMenuSubsystem.setCanvas(canvas);
    m_shortcutBlockSubsystem.setCanvas(canvas);
    m_viewportGeometrySubsystem.setTarget(m_viewport->scrollArea());
    canvas->setSupportSufixes({Drawing::SUFFIX});
    connect(canvas, &InnerPaintCanvas::dropFiles, this, &PaintTool::processDrops);
}

void PaintTool::connectDocuments()
{
    connect(m_layerMgr, &LayerMgr::imageChanged, this, &PaintTool::imageChanged);
    connect(m_layerMgr, &LayerMgr::imageListChanged, &m_mainChain, &PaintChain::updateChain);
    connect(m_layerMgr, &LayerMgr::sizeChanged, &m_viewportGeometrySubsystem,
            &ViewportGeometrySubsystem::setSize);
    connect(m_layerMgr, &LayerMgr::documentAdded, m_viewport, &PaintCanvas::addDocument);
    connect(m_layerMgr, &LayerMgr::documentRemoved, m_viewport, &PaintCanvas::removeDocument);
    connect(m_layerMgr, &LayerMgr::documentNameChanged, m_viewport,
            &PaintCanvas::updateDocumectName);
    connect(m_layerMgr, &LayerMgr::documentActivated, m_viewport, &PaintCanvas::selectDocument);
    connect(m_layerMgr, &LayerMgr::documentRemovRequest, this, &PaintTool::documentRemoveRequest);
    connect(m_viewport, &PaintCanvas::closeDocument, m_layerMgr, &LayerMgr::documentRemovRequest);
    connect(m_viewport, &PaintCanvas::chooseDocument, this, &PaintTool::switchDocument);
}

GlobalSettings* PaintTool::colours() const
{
    return m_globalSettings;
}

PaintCanvas* PaintTool::viewport() const
{
    return m_viewport;
}

void PaintTool::setImageImporter(const ImageImporter& importer, const QStringList& suffixes)
{
    m_imageImporter = importer;
    m_viewport->canvas()->setSupportSufixes(suffixes);
}

// Registration

void PaintTool::registerTool(const QString& uuid, Tool* tool, bool toolbox)
{
    m_tools.insert(uuid, tool);
    connect(tool, &Tool::activated, this, &PaintTool::onToolActivated);
    connect(tool, &Tool::activatedInStack, this, &PaintTool::onToolActivatedInStack);
    connect(tool, &Tool::deactivated, this, &PaintTool::onToolDeactivated);
    connect(tool, &Tool::workDone, this, &PaintTool::resumeFormerTool);
    connect(tool, &Tool::editPending, this, &PaintTool::editPending);
    if (toolbox) {
        auto category =
            std::find_if(m_toolCategories.begin(), m_toolCategories.end(),
                         [&](const auto& entry) { return entry.first == tool->category(); });
        if (category == m_toolCategories.end())
            category = m_toolCategories.insert(category, {tool->category(), {}});
        category->second.append(tool);
        m_toolboxTools.append(tool);
    }
    for (const auto& [flags, action] : tool->toolActions()) {
        m_shortcutBlockSubsystem.addActionToBlock(action);
        if (flags & ToolActionFlags::AlwaysInContextMenu) {
            m_contextMenuSubsystem.addAlwaysAcessibleAction(action);
        } else if (flags & ToolActionFlags::ContextAction) {
            m_contextMenuSubsystem.addContextAction(uuid, action);
        }
    }
}

void PaintTool::registerPaintTarget(const QString& uuid, PaintTarget* target, bool permanent)
{
    m_mainPaintSystem.registerTarget(uuid, target, permanent);
}

void PaintTool::registerVectorTarget(const QString& uuid, VectorPaintTarget* target)
{
    m_vectorPaintSystem.registerTarget(uuid, target, true);
}

void PaintTool::registerVisualisationTarget(const QString& uuid, PaintTarget* target,
                                            bool permanent)
{
    m_visualisationSystem.registerTarget(uuid, target, permanent);
}

void PaintTool::registerTopVisualisationTarget(VectorPaintTarget* target)
{
    m_visualisationOnTopSystem.registerTarget(QString(), target, true);
}

void PaintTool::wantDraw(const QString& uuid, CanvasTool* tool)
{
    m_mainPaintSystem.registerHandler(uuid, tool);
}

void PaintTool::wantVector(const QString& uuid, VectorHandler* handler)
{
    m_vectorPaintSystem.registerHandler(uuid, handler);
}

void PaintTool::wantVisualize(const QString& uuid, Visualiser* visualiser)
{
    m_visualisationSystem.registerHandler(uuid, visualiser);
}

void PaintTool::wantVisualizeOnTop(const QString& uuid, VisualiserOnTop* visualiser)
{
    m_visualisationOnTopSystem.registerHandler(uuid, visualiser);
}

void PaintTool::registerEventLink(const QString&, AbstractMouseEventLink* link)
{
    m_eventSubsystem.registerEventLink(link);
}

void PaintTool::registerEventEndPoint(const QString& uuid, AbstractEventListener* listener)
{
    m_eventSubsystem.registerEventListener(uuid, listener);
}

void PaintTool::notAutoDeactivate(const QString& uuid)
{
    m_notAutoDeactivate.insert(uuid);
}

void PaintTool::noActivation(const QString& uuid)
{
    m_noActivation.insert(uuid);
}

void PaintTool::noAutoActivation(const QString& uuid)
{
    m_noAutoActivation.insert(uuid);
}

void PaintTool::registerLayerGenerator(const QString& uuid, LayerGenerator* generator)
{
    m_layerGeneratorSubsystem.registerLayerGenerator(uuid, generator);
}

void PaintTool::registerOption(Option* option)
{
    m_options.append(option);
    QByteArray state;
    HVUtils::OutStream stream(&state);
    option->serialize(&stream);
    m_defaultOptionState += state;
}

void PaintTool::registerPathSource(const QString&, PathSource* source)
{
    m_vectorInteractor.registerSource(source);
}

void PaintTool::registerPathReceiver(const QString& uuid, PathReceiver* receiver)
{
    m_vectorInteractor.registerReceiver(uuid, receiver);
}

void PaintTool::registerTransformTool(const QString& uuid, Transformer* transformer)
{
    m_transformInteractor.registerTool(uuid, transformer);
}

void PaintTool::registerTransformReceiver(const QString& uuid, TransformReceiver* receiver,
                                          int priority)
{
    m_transformInteractor.registerReceiver(uuid, receiver, priority);
}

void PaintTool::registerCursor(const QString& uuid, CursorBuilder* cursor)
{
    m_cursorsSubsystem.registerCursor(uuid, cursor);
}

void PaintTool::registerCanvasModifier(const QString& uuid, CanvasModifier* modifier)
{
    m_canvasModifySubsystem.addModifier(uuid, modifier);
}

void PaintTool::registerCanvasModificationListener(const QString& uuid,
                                                   CanvasModificationListener* listener)
{
    m_canvasModifySubsystem.addListener(uuid, listener);
}

void PaintTool::registerCanvasImageListener(QObject* receiver,
                                            std::function<void(const QImage&)> slot)
{
    connect(&m_mainChain, &PaintChain::imageChanged, receiver, std::move(slot));
}

void PaintTool::registerTextSource(TextSource* source)
{
    m_textSubsystem.registerTextSource(source);
}

void PaintTool::registerTextReciver(const QString& uuid, TextReciver* receiver)
{
    m_textSubsystem.registerTextReciver(uuid, receiver);
}

void PaintTool::registerPasteResolver(PasteResolver* resolver)
{
    m_pasteResolveSubsystem.setPasteResolver(resolver);
}

void PaintTool::registerPasteReceiver(const QString& uuid, const QString& mime,
                                      PasteReceiver* receiver)
{
    m_pasteResolveSubsystem.addPasteReceiver(uuid, mime, receiver);
}

void PaintTool::requireShortcutsBlocked(const QString& uuid)
{
    m_shortcutBlockSubsystem.registerTool(uuid);
}

void PaintTool::registerViewportModifier(const QString& uuid, ViewportGeometryModifier* modifier,
                                         bool permanent)
{
    m_viewportGeometrySubsystem.registerModifier(uuid, modifier, permanent);
}

void PaintTool::registerViewportListener(ViewportGeometryListener* listener)
{
    m_viewportGeometrySubsystem.registerListener(listener);
}

void PaintTool::registerVisibleSizeTarget(const QString& uuid, PaintTarget* target)
{
    m_visibleSizeSystem.registerTarget(uuid, target, true);
}

void PaintTool::registerVisibleSizeVisualiser(const QString& uuid,
                                              VisibleSizeVisualiser* visualiser)
{
    m_visibleSizeSystem.registerHandler(uuid, visualiser);
}

// The active tool

void PaintTool::onToolActivated(const QString& uuid)
{
    const bool isInStack = std::exchange(m_activatingInStack, false);
    if (!isInStack) m_toolStack.clear();
    // Letters and blanks would press whatever button has the focus, also when the tool was active.
    if (uuid == m_textToolUuid && m_viewport) m_viewport->canvas()->setFocus();
    if (m_noActivation.contains(uuid) || uuid == m_currentUuid) return;
    if (!isInStack && !m_currentUuid.isEmpty() && !m_noAutoActivation.contains(m_currentUuid)) {
        m_formerTools.removeOne(m_currentUuid);
        m_formerTools.append(m_currentUuid);
    }
    if (!m_currentUuid.isEmpty() && !m_notAutoDeactivate.contains(m_currentUuid)) {
        const QScopedValueRollback switching(m_switchingTools, true);
        m_tools.value(m_currentUuid)->deactivate();
    }
    m_currentUuid = uuid;
    for (GenericSubsystem* subsystem : m_subsystems) subsystem->activateTool(uuid);
    m_layerMgr->setWorkWithText(uuid == m_textToolUuid);
    m_coreMouseFilter->setShiftModeEnabled(!m_shiftTools.contains(uuid));
    m_coreMouseFilter->setSegmentsEnabled(!m_dragTools.contains(uuid));
}

void PaintTool::onToolActivatedInStack(const QString& uuid)
{
    // A tool may interrupt itself, as the zoom tool does while Space makes a hand of it.
    const bool isNew = m_currentUuid != uuid || m_toolStack.isEmpty();
    if (!m_currentUuid.isEmpty() && isNew && !m_noAutoActivation.contains(m_currentUuid))
        m_toolStack.push(m_currentUuid);
    m_activatingInStack = true;
    onToolActivated(uuid);
}

void PaintTool::onToolDeactivated(const QString& uuid)
{
    if (m_currentUuid == uuid) {
        m_currentUuid.clear();
        if (m_painting) slotPaintFinished();
    }
    for (GenericSubsystem* subsystem : m_subsystems) subsystem->deactivateTool(uuid);
    if (!m_toolStack.isEmpty() && !m_switchingTools) m_tools.value(m_toolStack.pop())->activate();
    m_coreMouseFilter->setShiftModeEnabled(!m_shiftTools.contains(m_currentUuid));
}

void PaintTool::resumeFormerTool(const QString& uuid)
{
    if (!m_currentUuid.isEmpty() && m_currentUuid != uuid) return;
    m_formerTools.removeOne(uuid);
    if (!m_formerTools.isEmpty()) m_tools.value(m_formerTools.takeLast())->activate();
}

void PaintTool::deactivateCurrentTool()
{
    m_toolStack.clear();
    if (!m_currentUuid.isEmpty()) m_tools.value(m_currentUuid)->deactivate();
    m_currentUuid.clear();
}

void PaintTool::finishEdits()
{
    QWidget* const focus = QApplication::focusWidget();
    takeTypedValue(focus || !m_viewport ? focus : m_viewport->window()->focusWidget());
    for (Tool* tool : std::as_const(m_tools)) tool->finishEdit();
}

void PaintTool::undo()
{
    finishEdits();
    UndoStack::instance()->undo();
}

void PaintTool::redo()
{
    finishEdits();
    UndoStack::instance()->redo();
}

void PaintTool::slotPaintBegin()
{
    m_painting = true;
    m_layerMgr->beginPainting();
}

void PaintTool::slotPaintFinished()
{
    m_mainChain.updateChain();
    if (m_viewport) m_viewport->canvas()->clearVisualisation();
    emit paintingFinished();
    m_layerMgr->endPainting();
    m_painting = false;
}

void PaintTool::undoCommandReserve()
{
    if (!m_painting) m_mainChain.updateChain();
}

// Documents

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
    if (!next.isEmpty() && !m_noAutoActivation.contains(next)) m_tools.value(next)->activate();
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

void PaintTool::createNewDocument(const QImage& image, bool)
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
    const QFileInfo file(fileName);
    const QString text = file.exists() && Drawing::isFileName(fileName)
                             ? tr("The drawing is damaged or can't be read.")
                             : GflAdapter::whyUnreadable(fileName);
    QMessageBox message(QMessageBox::Information, tr("Import Error"), text, QMessageBox::Ok,
                        QApplication::activeWindow());
    message.setInformativeText(file.fileName());
    message.exec();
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
    const bool isRead = Drawing::isFileName(fileName) ? m_layerMgr->importFromFile(fileName)
                                                      : importImage(fileName);
    if (!isRead) showImportError(fileName);
}

bool PaintTool::importImage(const QString& fileName)
{
    if (!m_imageImporter.import || !m_imageImporter.import(fileName, false)) return false;
    TEDocument* document = currentDocument();
    if (document && !document->isEmpty()) {
        document->selectedLayer().setChecked(false);
        document->layer(document->layersCount() - 1).setChecked(true);
        emit imageImported();
    }
    return true;
}

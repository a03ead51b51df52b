#include "app/PaintTool.h"

#include "app/FieldKeys.h"
#include "canvas/PaintCanvas.h"
#include "canvas/VisibleSizeLayer.h"
#include "documents/Drawing.h"
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"
#include "hv_utils/hvu_stream.h"
#include "layers/LayerMgr.h"
#include "options/Option.h"
#include "subsystems/CoreMouseEventFilter.h"
#include "tools/ToolActionFlags.h"
#include "tools/view/Scale.h"
#include "tools/view/ToolGlobalSettings.h"

#include <QApplication>
#include <QScopedValueRollback>
#include <QToolTip>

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
    connect(tool, &Tool::editPending, this, &PaintTool::onEditPending);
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

void PaintTool::keepsShift(const QString& uuid)
{
    m_shiftTools.insert(uuid);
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
    m_dragTools.insert(uuid);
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
    m_textToolUuid = uuid;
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
    emit toolChanged(uuid);
    m_currentUuid = uuid;
    for (GenericSubsystem* subsystem : m_subsystems) subsystem->activateTool(uuid);
    m_layerMgr->setWorkWithText(uuid == m_textToolUuid);
    m_coreMouseFilter->setShiftModeEnabled(!m_shiftTools.contains(uuid));
    m_coreMouseFilter->setSegmentsEnabled(!m_dragTools.contains(uuid));
}

void PaintTool::onToolActivatedInStack(const QString& uuid)
{
    // A tool may interrupt itself, as the one that turns the selection does to turn the canvas.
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
    if (!m_toolStack.isEmpty() && !m_switchingTools) {
        // Tools that were interrupted before this one go on waiting.
        const QScopedValueRollback inStack(m_activatingInStack, true);
        m_tools.value(m_toolStack.pop())->resume();
    }
    m_coreMouseFilter->setShiftModeEnabled(!m_shiftTools.contains(m_currentUuid));
}

void PaintTool::resumeFormerTool(const QString& uuid)
{
    if (!m_currentUuid.isEmpty() && m_currentUuid != uuid) return;
    m_formerTools.removeOne(uuid);
    if (!m_formerTools.isEmpty()) m_tools.value(m_formerTools.takeLast())->resume();
}

void PaintTool::deactivateCurrentTool()
{
    m_toolStack.clear();
    if (!m_currentUuid.isEmpty()) m_tools.value(m_currentUuid)->deactivate();
    m_currentUuid.clear();
}

void PaintTool::takeTypedValues() const
{
    QWidget* const focus = QApplication::focusWidget();
    takeTypedValue(focus || !m_viewport ? focus : m_viewport->window()->focusWidget());
}

void PaintTool::finishEdits()
{
    takeTypedValues();
    for (Tool* tool : std::as_const(m_tools)) tool->finishEdit();
}

/// What undo and redo can't reach yet.
void PaintTool::finishUnrecordedEdits()
{
    takeTypedValues();
    for (Tool* tool : std::as_const(m_tools))
        if (!tool->isEditInHistory()) tool->finishEdit();
}

void PaintTool::undo()
{
    // A tip may tell of what is taken back now, and keys don't hide it.
    QToolTip::hideText();
    finishUnrecordedEdits();
    UndoStack::instance()->undo();
}

void PaintTool::redo()
{
    finishUnrecordedEdits();
    UndoStack::instance()->redo();
}

void PaintTool::goToStep(int index)
{
    finishUnrecordedEdits();
    UndoStack::instance()->goTo(index);
}

void PaintTool::onEditPending(bool isPending)
{
    if (TEDocument* document = currentDocument()) document->setEditPending(isPending);
    emit editPending(isPending);
}

/// The active tool stays the active one meanwhile (see PointerLoan).
void PaintTool::onPointerLent(bool isLent)
{
    m_cursorsSubsystem.lendPointer(isLent ? Scale::UUID : QString());
    // The release of the key that is held has to come here.
    if (isLent && m_viewport) m_viewport->canvas()->setFocus();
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

#include "tools/select/SelectionTool.h"

#include "documents/LayerGroup.h"
#include "documents/NormalLayer.h"
#include "documents/TEDocument.h"
#include "documents/UndoMacro.h"
#include "documents/UndoStep.h"
#include "hv_utils/AutoCrop.h"
#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_rects.h"
#include "hv_utils/hvu_rounding.h"
#include "layers/LayerMgr.h"
#include "tools/Command.h"
#include "tools/LayerEvent.h"
#include "tools/MutableCanvas.h"
#include "tools/PaintChain.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"
#include "tools/select/AIFile.h"
#include "tools/select/EllipticSelector.h"
#include "tools/select/FreeSelector.h"
#include "tools/select/LandedPixelsRemoval.h"
#include "tools/select/RectSelector.h"
#include "tools/select/SelectionMask.h"
#include "tools/select/SelectionMimeData.h"
#include "widgets/DialogOwner.h"
#include "widgets/Information.h"
#include "widgets/StatusTip.h"

#include <QAction>
#include <QApplication>
#include <QClipboard>
#include <QFileInfo>
#include <QMessageBox>
#include <QPainter>

namespace {

/// Room for the drawn outline.
constexpr double MARGIN = 1.0;

TESelection nothing()
{
    return {QPainterPath(), MARGIN};
}

TESelection selectionOf(const QRectF& rect, double margin = MARGIN)
{
    QPainterPath path;
    path.addRect(rect);
    return {path, margin};
}

void showProblem(const QString& text)
{
    QMessageBox::critical(dialogOwner(), SelectionTool::tr("Saving Selection"), text,
                          QMessageBox::Ok);
}

/// Where pasted pixels go: to their old place if the canvas has it, else into the middle, or the
/// corner when they are larger than the canvas. The outline moves by whole pixels, as they do.
TESelection placed(const TESelection& copied, const QSize& picture, const QSize& canvas)
{
    TESelection selection = copied;
    selection.setMargin(MARGIN);
    if (!selection.isValid()) {
        QRect place({0, 0}, picture);
        place.moveCenter({canvas.width() / 2, canvas.height() / 2});
        selection = selectionOf(place);
    } else if (!QRect({0, 0}, canvas).contains(selection.alignedRect())) {
        const QPointF middle((canvas.width() - 1) / 2, (canvas.height() - 1) / 2);
        selection.translate(HVUtils::toPoint4(middle - selection.boundingRect(false).center()));
    }
    const QRect place = selection.alignedRect();
    const QSize room = canvas - place.size();
    const bool fits = room.width() >= 0 && room.height() >= 0;
    // Those middles are rounded: what is as wide as the canvas would lie a pixel beside it.
    const QPoint corner = fits ? QPoint(std::clamp(place.x(), 0, room.width()),
                                        std::clamp(place.y(), 0, room.height()))
                               : QPoint(0, 0);
    selection.translate(corner - place.topLeft());
    return selection;
}

/// With the outline of just these pixels: that is how they find their place again.
void putOnClipboard(const LayerContent& pixels, const TESelection& selection)
{
    const bool isWhole = pixels.rect().contains(selection.alignedRect());
    const TESelection outline = isWhole ? selection : selection.intersected(pixels.rect());
    QApplication::clipboard()->setMimeData(new SelectionMimeData(pixels.pixels(), outline));
}

} // namespace

SelectionTool::SelectionTool(QObject* parent)
    : Tool(parent)
    , m_currentSelector(FreeSelector::UUID)
    , m_cropAction(new QAction(tr("Crop to Selection"), this))
{
    m_cropAction->setStatusTip(tr("Crops image to selected area"));
    connectCommand(m_cropAction, this, &SelectionTool::cropToSelection);
    m_settings.setCurrentSelection(nothing());
    addSelector(new RectSelector(this, &m_settings));
    addSelector(new EllipticSelector(this, &m_settings));
    addSelector(new FreeSelector(this, &m_settings));
    connectSettings();
    m_painting.onMissed([] {
        showPointerTip(
            tr("Only the selected part can be painted on. Ctrl+D removes the selection."));
    });
}

void SelectionTool::connectSettings()
{
    const auto follow = [this](auto signal, auto slot) {
        connect(&m_settings, signal, this, slot);
    };
    follow(&SelectionToolSettings::loadAction, &SelectionTool::loadSelection);
    follow(&SelectionToolSettings::saveAction, &SelectionTool::saveSelection);
    follow(&SelectionToolSettings::createLayer, &SelectionTool::copyToNewLayer);
    follow(&SelectionToolSettings::deserialized, &SelectionTool::showSelection);
    follow(&SelectionToolSettings::positionChanged, &SelectionTool::onPositionChanged);
}

void SelectionTool::addSelector(Selector* selector)
{
    m_selectors.insert(selector->uuid(), selector);
    const auto follow = [this, selector](auto signal, auto slot) {
        connect(selector, signal, this, slot);
    };
    follow(&Selector::aboutToChange, &SelectionTool::aboutToChange);
    follow(&Selector::ready, &SelectionTool::onSelectorActivated);
    follow(&Selector::deactivated, &SelectionTool::flushBuffer);
    follow(&Selector::selectionChanged, &SelectionTool::onSelectionChanged);
    follow(&Selector::applyRequest, &SelectionTool::flushBuffer);
    follow(&Selector::cancelRequest, &SelectionTool::onSelectionCanceled);
    follow(&Selector::copyRequest, &SelectionTool::copySelection);
    follow(&Selector::cutRequest, &SelectionTool::cutSelection);
    follow(&Selector::selectAllRequest, &SelectionTool::selectAll);
    follow(&Selector::invertRequest, &SelectionTool::invertSelection);
    follow(&Selector::reselectRequest, &SelectionTool::reselectSelection);
    follow(&Selector::clearRegionRequest, &SelectionTool::onClearRegionRequest);
    follow(&Selector::modeChanged, &SelectionTool::onModeChanged);
}

ActionList SelectionTool::toolActions()
{
    return {{ToolActionFlags::ImageMenu, m_cropAction}};
}

void SelectionTool::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->registerOption(&m_settings);
    handler->notAutoDeactivate(UUID);
    handler->registerEventLink(UUID, this);
    handler->registerPaintTarget(UUID, &m_painting, true);
    handler->registerVisualisationTarget(UUID, &m_display, true);
    handler->registerVisibleSizeTarget(UUID, &m_reducedDisplay);
    handler->registerTopVisualisationTarget(&m_outline);
    handler->registerPathReceiver(UUID, this);
    for (const QString& mime :
         {SelectionMimeData::FormatString, QString("image/.*"), QString("application/x-qt-image")})
        handler->registerPasteReceiver(UUID, mime, this);
    handler->registerCanvasModifier(UUID, this);
    handler->registerCanvasModificationListener(UUID, this);
    handler->registerViewportListener(this);
    handler->registerCanvasImageListener(this, [this](const QImage&) {
        m_transformReceiver.forgetPreview();
        // The document has been drawn over what floats above it.
        m_display.refresh();
    });

    for (auto selector = m_selectors.begin(); selector != m_selectors.end(); ++selector) {
        selector.value()->setup(handler);
        handler->registerTransformReceiver(selector.key(), &m_transformReceiver, 1);
        handler->registerCursor(selector.key(), &m_cursor);
    }
}

void SelectionTool::renewCanvas(const QRect& area) const
{
    if (m_layerManager) m_layerManager->renew(area & canvasRect());
}

// What is selected

void SelectionTool::showSelection()
{
    const TESelection selection = currentSelection();
    for (SelectionStage* stage :
         {&m_painting, static_cast<SelectionStage*>(&m_display), &m_reducedDisplay})
        stage->setSelection(selection);
    m_transformReceiver.dropPreview();
    if (hasFloatingPixels())
        m_display.showContent(m_display.content(), selection.alignedRect().topLeft());
    m_outline.showSelection(selection);
    QEvent event(LayerEvent::SelectionChanged);
    generatedEvent(event);
}

void SelectionTool::onToolChanged(const QString& uuid)
{
    m_isSelecting = m_selectors.contains(uuid);
    if (!m_isSelecting) flushBuffer();
    const bool showsWhole = m_wholeTools.contains(uuid);
    m_display.setOpen(showsWhole);
    m_reducedDisplay.setOpen(showsWhole);
}

void SelectionTool::mousePressEvent(PaintMouseEvent& event)
{
    // Undo may have brought them back since the tool was chosen.
    if (!m_isSelecting) flushBuffer();
    AbstractMouseEventLink::mousePressEvent(event);
}

void SelectionTool::generatedEvent(QEvent& event)
{
    if (event.type() == LayerEvent::Deselected) flushBuffer();
    if (event.type() == LayerEvent::SelectionChanged || event.type() == LayerEvent::Selected)
        emit groundChanged();
    AbstractMouseEventLink::generatedEvent(event);
}

void SelectionTool::onSelectionChanged(const TESelection& selection, int flags)
{
    if (flags == Selector::Reshaped) flushBuffer();
    m_settings.setCurrentSelection(selection.isTooSmall() ? nothing() : selection);
    showSelection();
}

void SelectionTool::changeSelection(const TESelection& selection)
{
    currentSelector()->changeSelection(selection, Selector::Reshaped);
}

void SelectionTool::removeSelection()
{
    currentSelector()->cancelSelection();
}

void SelectionTool::onSelectionCanceled()
{
    flushBuffer();
    if (!currentSelection().isValid()) return;
    m_settings.setStoredSelection(currentSelection());
    m_settings.setCurrentSelection(nothing());
    showSelection();
}

void SelectionTool::selectAll()
{
    if (m_canvasSize.isEmpty()) return;
    flushBuffer();
    changeSelection(selectionOf(canvasRect()));
}

void SelectionTool::invertSelection()
{
    if (m_canvasSize.isEmpty()) return;
    flushBuffer();
    changeSelection(currentSelection().subtractFrom(QRectF(canvasRect())));
}

void SelectionTool::reselectSelection()
{
    const TESelection stored = m_settings.storedSelection();
    if (!stored.isValid()) return;
    flushBuffer();
    m_settings.setStoredSelection(nothing());
    changeSelection(stored);
}

void SelectionTool::onPositionChanged(int x, int y)
{
    TESelection selection = currentSelection();
    const QPoint way = QPoint(x, y) - HVUtils::toPoint4(selection.boundingRect(false).topLeft());
    if (!selection.isValid() || way.isNull()) return;
    selection.translate(way);
    currentSelector()->setSelection(selection, Selector::Moved);
}

void SelectionTool::receviePath(const QPainterPath& path, PaintChain*)
{
    QPainterPath closed = path;
    closed.closeSubpath();
    changeSelection({closed, MARGIN});
}

// The selectors

void SelectionTool::onSelectorActivated(const QString& uuid)
{
    m_currentSelector = uuid;
    m_settings.showOptionsOf(uuid == RectSelector::UUID       ? SelectionToolSettings::Rectangle
                             : uuid == EllipticSelector::UUID ? SelectionToolSettings::Ellipse
                                                              : SelectionToolSettings::Lasso);
}

void SelectionTool::onModeChanged(TESelection::Mode mode)
{
    switch (mode) {
    case TESelection::Replace:
        return m_cursor.setCursorById(TransformCursorBuilder::Selection);
    case TESelection::Union:
        return m_cursor.setCursorById(TransformCursorBuilder::SelectionAdd);
    case TESelection::Subtraction:
        return m_cursor.setCursorById(TransformCursorBuilder::SelectionRemove);
    case TESelection::Intersection:
        return m_cursor.setCursorById(TransformCursorBuilder::SelectionIntersect);
    }
}

// Pixels

LayerAdapter SelectionTool::selectedLayer() const
{
    const TEDocument* document = m_layerManager ? m_layerManager->currentDocument() : nullptr;
    return document ? document->selectedLayer() : LayerAdapter(-1, -1);
}

bool SelectionTool::canDraw() const
{
    const TEDocument* document = m_layerManager ? m_layerManager->currentDocument() : nullptr;
    return document && document->selectedLayer().isValid() && document->refusal().isEmpty();
}

bool SelectionTool::isLayerEmpty() const
{
    const LayerGroup* item = selectedLayer().item();
    return !item || AutoCrop::boxOfPixels(item->toLayer()->realLayerData(), 0).isNull();
}

/// Past the restriction: the image is what belongs there.
void SelectionTool::commit(const QImage& image, const QRect& rect)
{
    m_painting.setOpen(true);
    m_painting.chain(image, rect);
    m_painting.setOpen(false);
    if (m_painting.paintChain()) m_painting.paintChain()->updateChain();
}

LayerContent SelectionTool::selectedPixels()
{
    if (hasFloatingPixels()) return {m_display.content(), m_display.contentRect()};
    const QRect rect = selectedRect();
    if (rect.isEmpty()) return {};
    const QImage pixels = SelectionMask::clearedOuter(
        layerPixels(rect), SelectionMask::createMask(currentSelection(), rect, m_painting.input()));
    return AutoCrop::boxOfPixels(pixels, 0).isNull() ? LayerContent() : LayerContent(pixels, rect);
}

LayerContent SelectionTool::takeSelectedPixels()
{
    const LayerContent pixels = selectedPixels();
    if (!pixels.isEmpty()) onClearRegionRequest();
    return pixels;
}

void SelectionTool::onClearRegionRequest()
{
    if (hasFloatingPixels()) return UndoStack::instance()->stack()->push(landToRemove().release());
    const QRect rect = selectedRect();
    if (rect.isEmpty()) return;
    commit(SelectionMask::clearedInner(
               layerPixels(rect),
               SelectionMask::createMask(currentSelection(), rect, m_painting.input())),
           rect);
}

/// Also beyond the canvas, where the layer may hold something, too.
QRect SelectionTool::roomOnLayer(const QRect& place) const
{
    const LayerGroup* item = selectedLayer().item();
    if (!item) return {};
    const QRect all = place | item->toLayer()->realLayerRect();
    return LayerContent::isWithinReach(all, canvasRect()) ? place : place & canvasRect();
}

void SelectionTool::drawOnLayer(const LayerContent& pixels)
{
    const QRect rect = roomOnLayer(pixels.rect());
    if (rect.isEmpty()) return;
    QImage picture = selectedLayer().item()->toLayer()->dataForRect(rect);
    if (picture.isNull()) return;
    QPainter painter(&picture);
    painter.drawImage(pixels.rect().topLeft() - rect.topLeft(), pixels.pixels());
    painter.end();
    commit(picture, rect);
}

void SelectionTool::setFloatingPixels(const LayerContent& pixels,
                                      const std::optional<TESelection>& selection)
{
    m_display.removeContent();
    if (selection) onSelectionChanged(*selection, Selector::Announced);
    m_display.showContent(pixels.pixels(), pixels.rect().topLeft());
}

void SelectionTool::flushBuffer()
{
    // Nobody may push while the stack moves; what floats then stays.
    if (!hasFloatingPixels() || UndoStep::isStackMoving()) return;
    const LayerContent pixels = selectedPixels();
    std::optional<TESelection> ground;
    // What goes on beyond the canvas, where nothing can be selected, is no longer selected then:
    // the next tool, which may move or scale it, gets the whole layer.
    if (!canvasRect().contains(pixels.rect())) ground = nothing();
    auto* landing = new FloatingPixelsCommand(this, FloatingPixelsCommand::Change::Land, pixels,
                                              currentSelection(), ground);
    m_display.removeContent();
    // Once there is later work, this step stands for the paste in the history.
    const UndoMacro macro(tr("Paste"));
    UndoStack::instance()->stack()->push(landing);
    drawOnLayer(pixels);
}

std::unique_ptr<QUndoCommand> SelectionTool::landToRemove()
{
    const LayerAdapter layer = selectedLayer();
    auto removal = std::make_unique<LandedPixelsRemoval>(layer, layer.item()->toLayer(),
                                                         roomOnLayer(selectedPixels().rect()));
    flushBuffer();
    return removal;
}

// The clipboard

bool SelectionTool::copySelection()
{
    // What is shown is copied, also in the middle of a transform.
    if (currentSelection().isValid()) emit aboutToChange();
    const LayerContent pixels = selectedPixels();
    if (pixels.isEmpty()) {
        // The next paste would bring what was copied before.
        showPointerTip(currentSelection().isValid()
                           ? tr("Nothing was copied: the selected layer is empty here.")
                           : tr("Nothing was copied: nothing is selected."));
        return false;
    }
    putOnClipboard(pixels, currentSelection());
    return true;
}

void SelectionTool::cutSelection()
{
    if (copySelection()) onClearRegionRequest();
}

bool SelectionTool::checkMime(const QMimeData* data) const
{
    return data && (data->hasImage() || data->hasFormat(SelectionMimeData::FormatString));
}

void SelectionTool::paste(const QMimeData* data, const std::function<void()>& makeRoom)
{
    if (!data || m_canvasSize.isEmpty()) return;
    const QImage picture = SelectionMimeData::pictureIn(data);
    if (!HVUtils::isUsableImageSize(picture.size())) return;
    const TESelection selection =
        placed(SelectionMimeData::selectionIn(data), picture.size(), m_canvasSize);
    const QRect place(selection.alignedRect().topLeft(), picture.size());
    const LayerContent pixels(picture.convertToFormat(QImage::Format_ARGB32_Premultiplied), place);
    // Asked before a step begins, which would end all that can be redone.
    const TEDocument* document = m_layerManager ? m_layerManager->currentDocument() : nullptr;
    const QString refusal = document && !makeRoom ? document->refusal() : QString();
    if (!refusal.isEmpty()) return showInformation(refusal);
    const UndoMacro macro(tr("Paste"));
    if (makeRoom) makeRoom();
    currentSelector()->activate();
    UndoStack::instance()->stack()->push(new FloatingPixelsCommand(
        this, FloatingPixelsCommand::Change::Begin, pixels, selection, currentSelection()));
}

void SelectionTool::copyToNewLayer()
{
    if (!m_layerManager || !currentSelection().isValid()) return;
    emit aboutToChange();
    const LayerContent pixels = selectedPixels();
    if (pixels.isEmpty()) return;
    putOnClipboard(pixels, currentSelection());
    // What floats goes to the new layer only.
    std::unique_ptr<QUndoCommand> removal = hasFloatingPixels() ? landToRemove() : nullptr;
    const UndoMacro macro(tr("New Layer"));
    if (removal) UndoStack::instance()->stack()->push(removal.release());
    m_layerManager->addLayer();
    drawOnLayer(pixels);
}

// The canvas

void SelectionTool::resize(QSize size)
{
    m_canvasSize = size;
    m_display.removeContent();
    showSelection();
}

void SelectionTool::scaleChanged(int percent)
{
    m_scale = percent / 100.0;
    m_reducedDisplay.setScale(std::min(m_scale, 1.0));
    m_display.setVisibleRect(visibleRect());
}

void SelectionTool::visibleAreaChanged(const QRect& rect)
{
    m_visibleArea = rect;
    m_display.setVisibleRect(visibleRect());
}

QRect SelectionTool::visibleRect() const
{
    if (m_visibleArea.isEmpty()) return {};
    return (m_visibleArea / m_scale).toAlignedRect().adjusted(-1, -1, 1, 1);
}

void SelectionTool::onCanvasModified(MutableCanvas*)
{
    if (currentSelection().isValid()) changeSelection(nothing());
}

void SelectionTool::cropToSelection()
{
    const QRect floating = currentSelection().alignedRect();
    activateInStack();
    // A part over the edge has lost its outline when it landed.
    const QRect landed = currentSelection().alignedRect();
    const QRect canvas = m_mutableCanvas ? m_mutableCanvas->workingRect() : QRect();
    const QRect kept = (landed.isEmpty() ? floating : landed) & canvas;
    if (!kept.isEmpty() && kept != canvas) {
        const UndoMacro macro("Modify canvas");
        m_mutableCanvas->modifyCanvas(kept, QTransform());
        changeSelection(selectionOf(m_mutableCanvas->workingRect(), 0));
    }
    deactivate();
}

// Files

void SelectionTool::saveSelection(const QString& filePath)
{
    const TESelection selection = currentSelection();
    if (!selection.isValid()) {
        showProblem(tr("There is no selection to save"));
    } else if (!AIFile::savePath(filePath, canvasRect(), selection.fullPath())) {
        showProblem(tr("The file %1 could not be written.").arg(QFileInfo(filePath).fileName()));
    }
}

void SelectionTool::loadSelection(const QString& filePath)
{
    QPainterPath path;
    AIFile::loadPath(filePath, path);
    const TESelection selection(path, MARGIN);
    if (selection.isValid()) changeSelection(selection);
}

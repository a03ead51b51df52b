#include "documents/UndoStack.h"

#include "documents/LayerAdapter.h"
#include "documents/LayerListCommands.h"
#include "documents/LayerPixelCommands.h"
#include "documents/LayerValueCommands.h"
#include "documents/StepPixels.h"
#include "documents/TEDocument.h"
#include "documents/UndoMacro.h"
#include "documents/UndoStep.h"
#include "vector/VectorLayer.h"
#include "widgets/LongWork.h"

#include <QAction>

/// A macro is as the first of its steps that has to do with an open edit.
static UndoStep::Edit editOf(const QUndoCommand* command)
{
    if (const auto* step = dynamic_cast<const UndoStep*>(command)) return step->edit();
    for (int i = 0; command && i < command->childCount(); ++i)
        if (const auto edit = editOf(command->child(i)); edit != UndoStep::Edit::Whole) return edit;
    return UndoStep::Edit::Whole;
}

UndoStack* UndoStack::instance()
{
    // Never destroyed: documents and tools may still look it up while the program ends.
    static UndoStack* const instance = new UndoStack;
    return instance;
}

UndoStack::UndoStack()
{
    setStack(nullptr);
}

void UndoStack::setLayerManager(OpenDocuments* manager)
{
    UndoSettings::setLayerMgr(manager);
}

void UndoStack::setStack(QUndoStack* stack)
{
    if (stack && stack == m_stack) return;
    if (m_stack) m_stack->disconnect(this);
    const std::unique_ptr<QUndoStack> replaced = std::move(m_privateStack);
    // What was done while there was no document belongs to nothing that stays.
    while (replaced && replaced->canUndo()) replaced->undo();

    if (!stack) m_privateStack = std::make_unique<QUndoStack>();
    m_stack = stack ? stack : m_privateStack.get();
    m_lastIndex = m_stack->index();
    connect(m_stack, &QUndoStack::indexChanged, this, &UndoStack::slotIndexChange);
    if (stack) connect(m_stack, &QObject::destroyed, this, [this] { setStack(nullptr); });
}

void UndoStack::slotIndexChange(int index)
{
    const bool forward = index > std::exchange(m_lastIndex, index);
    StepPixels::assignTo(m_stack->command(forward ? index - 1 : index));
    // Listeners may still ask what moved the stack.
    const UndoStep::Moving moving(std::exchange(UndoStep::m_last, UndoStep::Movement::None));
    emit indexChanged(index);
    if (forward) {
        emit redoSignal();
    } else {
        emit undoSignal();
    }
}

void UndoStack::clear()
{
    m_stack->clear();
}

QSet<int> UndoStack::passedPlaces(const QUndoStack* stack)
{
    QSet<int> places;
    const int count = stack ? stack->count() : 0;
    int begin = count;
    for (int step = 0; step < count; ++step) {
        const UndoStep::Edit edit = editOf(stack->command(step));
        if (edit == UndoStep::Edit::Begins) begin = step;
        if (edit != UndoStep::Edit::Lands) continue;
        const bool isRemoved = editOf(stack->command(step + 1)) == UndoStep::Edit::Removes;
        const int end = step + 1 + isRemoved;
        if (end < count) {
            for (int place = begin + 1; place <= step; ++place) places += place;
        } else {
            // Just before and after the landing all looks the same. What was removed at once comes
            // back open, as the user has left it.
            places += isRemoved ? step + 1 : step;
        }
    }
    return places;
}

void UndoStack::undo()
{
    const QSet<int> passed = passedPlaces(m_stack);
    do stepBack();
    while (passed.contains(m_stack->index()));
}

void UndoStack::redo()
{
    const QSet<int> passed = passedPlaces(m_stack);
    do stepForward();
    while (passed.contains(m_stack->index()));
}

void UndoStack::stepBack()
{
    StepPixels::fetch(m_stack->command(m_stack->index() - 1));
    m_stack->undo();
}

void UndoStack::stepForward()
{
    StepPixels::fetch(m_stack->command(m_stack->index()));
    m_stack->redo();
}

void UndoStack::goTo(int index)
{
    index = std::clamp(index, 0, m_stack->count());
    for (const QSet<int> passed = passedPlaces(m_stack); passed.contains(index);) ++index;
    const int way = index - m_stack->index();
    // One by one: each step's pixels come from the disk just before it runs, and go there again.
    LongWork::runSteps(tr("Going through the history..."), std::abs(way),
                       [this, way] { way < 0 ? stepBack() : stepForward(); });
}

QAction* UndoStack::createUndoAction(QObject* parent, const QString& prefix) const
{
    return m_stack->createUndoAction(parent, prefix);
}

QAction* UndoStack::createRedoAction(QObject* parent, const QString& prefix) const
{
    return m_stack->createRedoAction(parent, prefix);
}

void UndoStack::addLayer(int documentId, int index, const QImage& image,
                         const QString& materialUuid)
{
    emit aboutToChangeLayers();
    const TEDocument* document = UndoSettings::document(documentId);
    if (index < 0 && document) index = document->layersCount();
    m_stack->push(new AddLayerCommand(documentId, index, image, materialUuid));
}

void UndoStack::removeLayer(const LayerAdapter& layer)
{
    emit aboutToChangeLayers();
    const int document = layer.documentId();
    const int index = layer.index();
    auto* removal = new RemoveLayerCommand(document, index);
    if (!layer.isGroup()) {
        m_stack->push(removal);
        return;
    }
    // The layers below the top one wait in a step of their own.
    const UndoMacro macro(removal->text());
    m_stack->push(new RasterizeGroupCommand(document, index));
    m_stack->push(removal);
}

void UndoStack::cloneLayer(int documentId, int source, int copy)
{
    emit aboutToChangeLayers();
    m_stack->push(new CloneCommand(documentId, source, copy));
}

void UndoStack::swapLayers(int documentId, int first, int second)
{
    emit aboutToChangeLayers();
    m_stack->push(new SwapLayersCommand(documentId, first, second));
}

void UndoStack::onLayer(const LayerAdapter& layer)
{
    m_stack->push(new OnLayerCommand(layer.documentId(), layer.index()));
}

void UndoStack::offLayer(const LayerAdapter& layer)
{
    emit aboutToChangeLayers();
    m_stack->push(new OffLayerCommand(layer.documentId(), layer.index()));
}

void UndoStack::lockLayer(int documentId, int index)
{
    emit aboutToChangeLayers();
    m_stack->push(new LockLayerCommand(documentId, index));
}

void UndoStack::unlockLayer(int documentId, int index)
{
    m_stack->push(new UnlockLayerCommand(documentId, index));
}

void UndoStack::changeLayerOpacity(const LayerAdapter& layer, double opacity)
{
    m_stack->push(
        new ChangeLayerOpacityCommand(layer.documentId(), layer.index(), layer.opacity(), opacity));
}

void UndoStack::changeLayerName(const LayerAdapter& layer, const QString& name)
{
    m_stack->push(
        new ChangeLayerNameCommand(layer.documentId(), layer.index(), layer.name(), name));
}

void UndoStack::drawLayer(const LayerAdapter& layer, const QImage& image, const QRect& rect)
{
    auto* drawing = new DrawLayerCommand(layer.documentId(), layer.index(), image, rect, "Drawing");
    drawing->keepChanges();
    m_stack->push(drawing);
}

void UndoStack::drawLayerVector(const LayerAdapter& layer, const QByteArray& bytes,
                                const QRectF& rect)
{
    const VectorLayer* overlay = layer.vectorLayer();
    m_stack->push(new DrawLayerVectorCommand(layer.documentId(), layer.index(),
                                             overlay ? overlay->serealize() : QByteArray(), bytes,
                                             rect, "Vector drawing"));
}

void UndoStack::clearLayer(int documentId, int index)
{
    m_stack->push(new ClearLayerCommand(documentId, index));
}

void UndoStack::replaceContents(const LayerAdapter& layer, const QList<LayerContent>& contents,
                                const QList<QByteArray>& overlays)
{
    m_stack->push(
        new ReplaceContentsCommand(layer.documentId(), layer.index(), contents, overlays));
}

void UndoStack::resize(const QRect& oldRect, const QRect& newRect, int documentId)
{
    m_stack->push(new ResizeCommand(documentId, oldRect, newRect));
}

void UndoStack::groupLayers(int documentId, const QList<int>& indices)
{
    if (indices.size() < 2) return;
    const UndoMacro macro("Group");
    const auto item = [=](int index) { return LayerAdapter(index, documentId); };
    // A group of hidden items hides them itself, so that its eye shows them all.
    const bool isHidden = std::none_of(indices.begin(), indices.end(),
                                       [&](int index) { return item(index).isVisible(); });
    if (isHidden)
        for (int index : indices) onLayer(item(index));
    // Items know no groups within groups: one joins the others as its single layers.
    QList<int> layers = indices;
    for (auto index = indices.rbegin(); index != indices.rend(); ++index) {
        if (!item(*index).isGroup()) continue;
        const int more = item(*index).groupItemsCount() - 1;
        ungroupLayer(documentId, *index);
        for (int i = 0; i < more; ++i) layers.append(layers.last() + 1);
    }
    joinGroup(documentId, layers);
    if (isHidden) offLayer(item(layers.first()));
}

void UndoStack::ungroupLayer(int documentId, int index)
{
    emit aboutToChangeLayers();
    m_stack->push(new UngroupLayers(documentId, index, UngroupLayers::Purpose::Free));
}

void UndoStack::splitGroup(int documentId, int index)
{
    emit aboutToChangeLayers();
    m_stack->push(new UngroupLayers(documentId, index, UngroupLayers::Purpose::Change));
}

void UndoStack::joinGroup(int documentId, const QList<int>& layers)
{
    m_stack->push(new GroupLayers(documentId, layers));
}

void UndoStack::importLayers(int documentId, const QList<imaging::PictureLayer>& layers,
                             const QRect& placement)
{
    auto import = std::make_unique<ImportCommand>(documentId, layers, placement);
    // The picture that opens a document is its beginning, not a change to it.
    const TEDocument* document = UndoSettings::document(documentId);
    if (!document || document->isEmpty()) {
        import->redo();
    } else {
        m_stack->push(import.release());
    }
}

void UndoStack::rasterizeLayer(int documentId, int index)
{
    const LayerAdapter layer(index, documentId);
    if (layer.isLocked()) return;
    if (layer.isGroup()) m_stack->push(new RasterizeGroupCommand(documentId, index));
    if (layer.isTextLayer()) m_stack->push(new RasterizeCommand(documentId, index));
}

void UndoStack::setText(int documentId, int index, const Text& text)
{
    m_stack->push(new SetTextCommand(documentId, index, text));
}

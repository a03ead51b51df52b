#include "layers/LayerMgr.h"

#include "documents/DocumentDrawing.h"
#include "documents/LayerGroup.h"
#include "documents/MaterialHandler.h"
#include "documents/MaterialMask.h"
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"
#include "hv_utils/hvu_file.h"
#include "hv_utils/hvu_limits.h"
#include "layers/LayerMgrSettings.h"
#include "layers/TabLMWidget.h"
#include "style/HVStyleValues.h"
#include "tools/LayerEvent.h"
#include "tools/PaintChain.h"
#include "tools/PanelSwitch.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"
#include "tools/ToolWidgetFlags.h"
#include "widgets/LongWork.h"
#include "widgets/StatusTip.h"

#include <QFileInfo>
#include <QIcon>
#include <QSaveFile>

LayerMgr::LayerMgr(QObject* parent)
    : Tool(parent)
    , m_materialHandler(new MaterialHandler(this))
    , m_settings(new LayerMgrSettings(m_materialHandler, nullptr))
    , m_backgroundChooser(new TabLMWidget(nullptr))
    , m_sizeIndicator(new ImageSizeIndicator(nullptr))
{
    UndoStack::setLayerManager(this);
    connect(UndoStack::instance(), &UndoStack::redoSignal, this, [this] {
        m_layerTransform.forgetPreview();
        sendLayerEvent(LayerEvent::Redone);
        refresh();
    });
    connect(UndoStack::instance(), &UndoStack::undoSignal, this, [this] {
        m_layerTransform.forgetPreview();
        sendLayerEvent(LayerEvent::Undone);
        refresh();
    });
    connect(this, &LayerMgr::sizeChanged, m_sizeIndicator, &ImageSizeIndicator::showSize);
}

LayerMgr::~LayerMgr()
{
    UndoStack::instance()->disconnect(this);
    m_currentDocument = nullptr;
    delete m_settings;
    for (TEDocument* document : std::exchange(m_documents, {})) {
        disconnect(document, nullptr, this, nullptr);
        delete document;
    }
    UndoStack::setLayerManager(nullptr);
    delete m_backgroundChooser;
    delete m_sizeIndicator;
}

QString LayerMgr::toolName() const
{
    return tr("Layer Manager");
}

QPixmap LayerMgr::toolIcon() const
{
    return HVStyleValues::pixmap("layer_mgr_icon");
}

QString LayerMgr::category() const
{
    return "Core tools";
}

QWidget* LayerMgr::toolSettings()
{
    return m_settings;
}

WidgetList LayerMgr::toolWidgets()
{
    return {{ToolWidgetFlags::RightPanelPage, m_settings},
            {ToolWidgetFlags::PreferencesTab, m_backgroundChooser},
            {ToolWidgetFlags::StatusBarItem, m_sizeIndicator}};
}

ActionList LayerMgr::toolActions()
{
    if (!m_panelAction) m_panelAction = createPanelSwitch(tr("Layers"), toolIcon(), true, this);
    ActionList actions = m_settings->actionList();
    actions.append({ToolActionFlags::RightPanelSwitch, m_panelAction});
    return actions;
}

void LayerMgr::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->notAutoDeactivate(UUID);
    handler->registerVectorTarget(UUID, this);
    handler->noActivation(UUID);
    handler->registerVisualisationTarget(UUID, &m_visualization, true);
    handler->registerTransformReceiver(UUID, this, 0);
    handler->registerTextSource(this);
    handler->registerEventLink(UUID, this);
    handler->registerVisibleSizeTarget(UUID, &m_realSizeVisualization);
    handler->registerViewportListener(&m_realSizeVisualization);
    handler->registerViewportListener(&m_layerTransform);
}

TEDocument* LayerMgr::currentDocument() const
{
    return m_currentDocument;
}

TEDocument* LayerMgr::document(int id) const
{
    return m_documents.value(id);
}

QList<TEDocument*> LayerMgr::documents() const
{
    return m_documents.values();
}

int LayerMgr::generateDocumentId()
{
    return m_nextDocumentId++;
}

int LayerMgr::currentImageList() const
{
    return m_currentDocument ? m_currentDocument->id() : -1;
}

int LayerMgr::nextDocumentId() const
{
    if (!m_currentDocument) return -1;
    const auto next = m_documents.upperBound(m_currentDocument->id());
    return next == m_documents.end() ? m_documents.firstKey() : next.key();
}

TEDocument* LayerMgr::makeDocument(int id)
{
    auto* document = new TEDocument(id, QSize(100, 100), m_materialHandler, QImage(), nullptr);
    if (id != 0) {
        document->setName("Untitled" + QString::number(id + 1));
        emit documentNameChanged(id, document->name());
    }
    m_documents.insert(id, document);
    connectDocument(document);
    document->setBackground(m_backgroundChooser->background());
    m_settings->addDocument(document);
    return document;
}

void LayerMgr::connectDocument(TEDocument* document)
{
    connect(document, &TEDocument::sizeChanged, this, &LayerMgr::sizeChanged);
    connect(document, &TEDocument::dpiChanged, this, &LayerMgr::dpiChanged);
    connect(document, &TEDocument::needDeleted, this, &LayerMgr::documentRemovRequest);
    connect(document, &TEDocument::changed, this,
            [this, document] { emit documentNameChanged(document->id(), document->name()); });
    connect(document, &TEDocument::layerSelected, this, &LayerMgr::onLayerSelected);
    connect(document, &TEDocument::layerVisibilityChanged, this,
            &LayerMgr::onLayerVisibilityChanged);
    connect(document, &TEDocument::lockChanged, this, &LayerMgr::paintVisualization);
    connect(document, &TEDocument::layerMaterialChanged, this, &LayerMgr::refresh);
    connect(document, &TEDocument::layerCompositionModeChanged, this, &LayerMgr::refresh);
}

TEDocument* LayerMgr::getExistingDocument(int id)
{
    if (m_currentDocument && m_currentDocument->id() == id) return m_currentDocument;
    TEDocument* document = m_documents.value(id);
    if (!document) document = makeDocument(id);
    m_pendingRect = document->rect();
    emit documentActivated(id);
    emit dpiChanged(document->dpi());
    return document;
}

void LayerMgr::makeCurrent(TEDocument* document)
{
    m_currentDocument = document;
    UndoStack::instance()->setStack(document ? document->undoStack() : nullptr);
    m_settings->showDocument(document);
}

void LayerMgr::editImage(int id)
{
    if (id == -1) m_currentDocument = nullptr;
    if (!m_currentDocument || id == m_currentDocument->id()) return;
    makeCurrent(getExistingDocument(id));
    m_pendingRect = m_currentDocument->rect();
    emit sizeChanged(m_currentDocument->size());
    refresh();
}

void LayerMgr::deleteDocument(int id)
{
    TEDocument* document = m_documents.take(id);
    if (!document) return;
    // Its last signals must not reach the tool that works on another document by now.
    disconnect(document, nullptr, this, nullptr);
    m_settings->removeDocument(document);
    if (document == m_currentDocument) {
        if (m_documents.isEmpty()) {
            makeCurrent(nullptr);
            emit sizeChanged(QSize(-1, -1));
        } else {
            editImage(m_documents.firstKey());
        }
    }
    delete document;
    emit documentRemoved(id);
}

void LayerMgr::slotSetImageList(int id, const LayerList& list, bool arePictures)
{
    TEDocument* document = getExistingDocument(id);
    if (arePictures) document->setBackground(0);
    makeCurrent(document);
    if (!list.isEmpty()) {
        // The steps of the layers that go would undo something else.
        document->undoStack()->clear();
        // The canvas takes the document once, when all its layers are there.
        m_pendingRect = QRect();
        document->clear();
        {
            const QSignalBlocker blocker(document);
            document->setSize(list.first().image.size());
        }
        for (int i = 0; i < list.size(); ++i)
            document->insertLayer(i, "New Layer", 1.0, true, list[i].image, list[i].materialUuid);
    }
    document->setChanged(false);
    emit documentAdded(id, document->name());
    emit sizeChanged(document->size());
    emit imageListChanged();
    emit imageChanged(id);
    m_pendingRect = document->rect();
    refresh();
}

void LayerMgr::slotSetImageList(int id, const LayerList& list, const QImage&)
{
    slotSetImageList(id, list);
}

void LayerMgr::resize(const QSize& size, int id)
{
    TEDocument* document = id == -1 ? m_currentDocument : m_documents.value(id);
    if (document) document->setSize(size);
}

void LayerMgr::addLayer()
{
    if (m_currentDocument)
        UndoStack::instance()->addLayer(m_currentDocument->id(), -1, QImage(), QString());
}

void LayerMgr::cloneLayer(int index, int dest)
{
    if (m_currentDocument) m_currentDocument->cloneLayer(index, dest);
}

void LayerMgr::beginPainting()
{
    if (m_currentDocument) m_currentDocument->lockLayer();
}

void LayerMgr::endPainting()
{
    if (m_currentDocument) m_currentDocument->unlockLayer();
}

QImage LayerMgr::merged(int id, const QRect& rect) const
{
    TEDocument* document = m_documents.value(id);
    return document ? document->merge(rect, false) : QImage();
}

QImage LayerMgr::merged(int id) const
{
    const TEDocument* document = m_documents.value(id);
    return document ? merged(id, document->rect()) : QImage();
}

QList<QImage> LayerMgr::images(int id) const
{
    const TEDocument* document = m_documents.value(id);
    return document ? document->images() : QList<QImage>();
}

QList<MaterialMask> LayerMgr::materialMasks() const
{
    return m_currentDocument ? m_currentDocument->materialMasks() : QList<MaterialMask>();
}

QList<Material> LayerMgr::materials() const
{
    return m_materialHandler->materials();
}

void LayerMgr::addMaterialTemplate(const QString& uuid, const QString& name, const QImage& preview)
{
    m_materialHandler->addMaterial(uuid, name, preview);
}

void LayerMgr::removeMaterialTemplate(const QString& uuid)
{
    m_materialHandler->removeMaterial(uuid);
}

void LayerMgr::setImportMode(bool on)
{
    m_settings->setUpdatesEnabled(!on);
    if (!m_currentDocument) return;
    m_currentDocument->setUpdatesSuppressed(on);
    if (on) return;
    m_currentDocument->updateMerge(m_currentDocument->rect());
    m_pendingRect = m_currentDocument->rect();
    refresh();
}

LayerAdapter LayerMgr::selectedLayer() const
{
    return m_currentDocument ? m_currentDocument->selectedLayer() : LayerAdapter(-1, -1);
}

Text LayerMgr::text() const
{
    return selectedLayer().text();
}

void LayerMgr::setText(const Text& text)
{
    const LayerAdapter layer = selectedLayer();
    if (layer.isValid()) UndoStack::instance()->setText(layer.documentId(), layer.index(), text);
}

bool LayerMgr::isTextLayer() const
{
    return selectedLayer().isTextLayer();
}

bool LayerMgr::hasRasterData() const
{
    return selectedLayer().hasRasterData();
}

bool LayerMgr::isVisible() const
{
    const LayerGroup* item = selectedLayer().item();
    return item && item->showsTopLayer();
}

void LayerMgr::visualize(const QTransform& transform, PaintChain* canvas)
{
    m_visualization.setWholeItem(true);
    m_layerTransform.visualize(transform, canvas);
    m_visualization.setWholeItem(false);
}

void LayerMgr::save(const QTransform& transform, VectorPaintChain* canvas)
{
    m_layerTransform.save(transform, canvas);
}

void LayerMgr::paintVisualization()
{
    m_realSizeVisualization.clean();
    if (!m_currentDocument) return;
    if (m_currentDocument->selectedLayer().isValid()) m_visualization.setTextLayer(isTextLayer());
    m_currentDocument->setupVisualisation(&m_visualization);
}

void LayerMgr::setWorkWithText(bool working)
{
    if (!m_currentDocument) return;
    if (m_currentDocument->selectedLayer().isValid()) m_visualization.setTextLayer(isTextLayer());
    m_visualization.setTextWork(working);
}

void LayerMgr::updateChain()
{
    if (paintChain()) paintChain()->updateChain();
}

void LayerMgr::refresh()
{
    paintVisualization();
    updateChain();
}

void LayerMgr::sendLayerEvent(QEvent::Type type)
{
    QEvent event(type);
    generatedEvent(event);
}

void LayerMgr::onLayerSelected(bool selected)
{
    // What a tool shows of the layer at once belongs in that one's place.
    paintVisualization();
    sendLayerEvent(selected ? LayerEvent::Selected : LayerEvent::Deselected);
    sendLayerEvent(LayerEvent::StateChanged);
    refresh();
}

void LayerMgr::onLayerVisibilityChanged()
{
    if (selectedLayer().hasVector()) sendLayerEvent(LayerEvent::StateChanged);
    paintVisualization();
}

QImage LayerMgr::input()
{
    return m_currentDocument ? m_currentDocument->input() : QImage();
}

QRect LayerMgr::inputRect() const
{
    return m_currentDocument ? m_currentDocument->rect() : QRect();
}

QImage LayerMgr::pixels(const QRect& rect)
{
    return m_currentDocument ? m_currentDocument->input(rect) : QImage();
}

void LayerMgr::chain(const QImage& image, const QRect& rect)
{
    m_layerTransform.forgetPreview();
    if (!m_currentDocument) return;
    m_currentDocument->update(image, rect);
    emit imageChanged(m_currentDocument->id());
}

QImage LayerMgr::output(const QRect& rect)
{
    if (!m_currentDocument) return {};
    m_currentDocument->cleanRects();
    m_pendingRect = QRect();
    return m_currentDocument->merge(rect, true);
}

QList<QRect> LayerMgr::affectedArea()
{
    QList<QRect> changed;
    if (m_pendingRect.isValid()) changed.append(m_pendingRect);
    if (m_currentDocument) changed += m_currentDocument->currentRects();

    // Each rectangle is copied down the whole chain: those inside another one add nothing.
    QList<QRect> result;
    for (const QRect& rect : std::as_const(changed)) {
        const auto covers = [&](const QRect& other) { return other.contains(rect); };
        if (std::any_of(result.begin(), result.end(), covers)) continue;
        result.removeIf([&](const QRect& other) { return rect.contains(other); });
        result.append(rect);
    }
    return result;
}

QByteArray LayerMgr::vectorInput()
{
    return m_currentDocument ? m_currentDocument->vectorInput() : QByteArray();
}

QByteArray LayerMgr::vectorOutput()
{
    return m_layerTransform.shownOverlay(vectorInput());
}

QList<QRect> LayerMgr::vectorAffectedArea()
{
    return m_currentDocument ? m_currentDocument->vectorRects() : QList<QRect>();
}

void LayerMgr::vectorChain(const QByteArray& data, const QRect& rect)
{
    if (!m_currentDocument) return;
    m_currentDocument->updateVector(data, rect);
    emit imageChanged(m_currentDocument->id());
    if (!selectedLayer().isVisibleVector()) sendLayerEvent(LayerEvent::StateChanged);
}

static void logUnopened(const QString& fileName)
{
    qDebug() << "LayerMgr. Can't open file" << fileName;
}

static bool writeDrawing(const Drawing& drawing, const QString& fileName,
                         const HVUtils::Progress& report)
{
    // The old file stays until the new one is complete.
    QSaveFile file(fileName);
    if (!file.open(QIODevice::WriteOnly)) {
        logUnopened(fileName);
        return false;
    }
    if (drawing.write(&file, report) && HVUtils::commit(&file)) return true;
    qDebug() << "LayerMgr. Can't write file" << fileName << file.errorString();
    return false;
}

static std::optional<Drawing> readDrawing(const QString& fileName, const HVUtils::Progress& report)
{
    QFile file(fileName);
    // Reading a pipe would wait for whoever writes into it.
    if (QFileInfo(file).isFile() && file.open(QIODevice::ReadOnly))
        return Drawing::read(&file, report);
    logUnopened(fileName);
    return std::nullopt;
}

static std::optional<Drawing> openDrawing(const QString& fileName)
{
    const QString text = LayerMgr::tr("Opening %1...").arg(QFileInfo(fileName).fileName());
    return LongWork::run(
        text, [&](const HVUtils::Progress& report) { return readDrawing(fileName, report); });
}

bool LayerMgr::saveToFile(const QString& fileName)
{
    if (!m_currentDocument) return false;
    const Drawing drawing = drawingOf(*m_currentDocument);
    const QPointer<TEDocument> document = m_currentDocument;
    const QString text = tr("Saving %1...").arg(QFileInfo(fileName).fileName());
    const bool isWritten = LongWork::run(text, [&](const HVUtils::Progress& report) {
        return writeDrawing(drawing, fileName, report);
    });
    if (!isWritten || !document) return isWritten;
    document->setChanged(false);
    document->setName(QFileInfo(fileName).completeBaseName());
    emit imageChanged(document->id());
    emit documentNameChanged(document->id(), document->name());
    return true;
}

bool LayerMgr::loadFromFile(const QString& fileName, const std::function<void(int id)>& beforeShown)
{
    qDebug() << "loading new document";
    const std::optional<Drawing> drawing = openDrawing(fileName);
    if (!drawing || !HVUtils::isUsableImageSize(drawing->size)) return false;
    HVUtils::checkRoomToShow(drawing->size);

    const int id = generateDocumentId();
    if (beforeShown) beforeShown(id);
    TEDocument* document = getExistingDocument(id);
    document->setBackground(0);
    makeCurrent(document);
    document->setSize(drawing->size);
    if (drawing->dpi > 0) document->setDpi(drawing->dpi);
    setImportMode(true);
    insertItems(document, *drawing);
    setImportMode(false);

    // Saving a fragment must not replace the file that it came from.
    document->setChanged(drawing->damaged);
    if (!drawing->damaged) document->setName(QFileInfo(fileName).completeBaseName());
    emit imageChanged(id);
    emit documentAdded(id, document->name());
    return !drawing->damaged;
}

bool LayerMgr::importFromFile(const QString& fileName)
{
    qDebug() << "import to current document requested";
    if (!m_currentDocument) return loadFromFile(fileName);
    const std::optional<Drawing> drawing = openDrawing(fileName);
    if (!drawing || !m_currentDocument) return false;
    if (drawing->layers.isEmpty()) return !drawing->damaged;
    if (importLayers(m_currentDocument, *drawing))
        showPointerTip(tr("Texts of the drawing have come as pixels and can't be edited here."));
    emit imageChanged(m_currentDocument->id());
    return !drawing->damaged;
}

#pragma once

#include "documents/LayerList.h"
#include "subsystems/CanvasModifySubsystem.h"
#include "subsystems/ContextMenuSubsystem.h"
#include "subsystems/CursorsSubsystem.h"
#include "subsystems/EventSubsystem.h"
#include "subsystems/LayerGeneratoSubsystem.h"
#include "subsystems/PaintSystem.h"
#include "subsystems/PasteResolveSubsystem.h"
#include "subsystems/ShortcutBlockSubsystem.h"
#include "subsystems/TextSubsystem.h"
#include "subsystems/TransformInteractor.h"
#include "subsystems/VectorInteractorSystem.h"
#include "subsystems/ViewportGeometrySubsystem.h"
#include "tools/ToolHandler.h"

#include <QMap>
#include <QPointer>
#include <QStack>

class CoreMouseEventFilter;
class GuidesTool;
class ImportTool;
class KyxFilterTool;
class LayerMgr;
class PaintCanvas;
class QUndoStack;
class Scale;
class SelectionTool;
class TEDocument;
class TextTool;
class ToolGlobalSettings;
struct MaterialMask;

/// The tool host. It owns the paint chains, the canvas, one subsystem for each role and one object
/// of every tool (ToolRoster.cpp lists them), and says which tool is active: the subsystems then
/// hand that tool what it registered for. It also opens, switches and closes documents, since each
/// document keeps its own active tool and option values.
///
/// Three files: PaintTool.cpp (registration and the active tool), PaintToolDocuments.cpp (documents
/// and files), ToolRoster.cpp (all tools).
class PaintTool : public QObject, public ToolHandler
{
    Q_OBJECT

public:
    /// How picture files are read. `newDocument` tells that the document was made for the file.
    struct ImageImporter
    {
        std::function<QSize(const QString& fileName)> imageSize;
        std::function<bool(const QString& fileName, bool newDocument)> import;
    };

    explicit PaintTool(QObject* parent);
    ~PaintTool() override;

    /// Null once its window has deleted it.
    PaintCanvas* viewport() const;
    LayerMgr* layerManager() const { return m_layerMgr; }

    /// Makes a tool and sets it up; the host owns it.
    template <class T>
    T* createTool()
    {
        T* tool = new T(this);
        if (m_globalSettings) tool->setGlobalSettings(colours());
        tool->setup(this);
        return tool;
    }
    /// The tool of a class, or null while there is none.
    template <class T>
    T* tool() const
    {
        return findChild<T*>(QString(), Qt::FindDirectChildrenOnly);
    }
    /// The tools of the left tool bar, from the top. Any others follow them.
    static QStringList leftToolBar();
    /// The tools whose menu entries stand before all others, in that order.
    static QStringList firstInMenus();
    /// The listed tools by category, both in the order of their registration.
    QList<QPair<QString, QList<Tool*>>> tools() const { return m_toolCategories; }
    QList<Tool*> toolPlainList() const { return m_toolboxTools; }
    QMap<QString, Tool*> toolsMap() const { return m_tools; }
    QString currentToolUuid() const { return m_currentUuid; }
    void deactivateCurrentTool();
    /// Whatever is begun and not yet in the document lands there: a value that somebody is typing,
    /// what a tool holds back (Tool::finishEdit). Every way to save, export, close or leave the
    /// current document calls it first.
    void finishEdits();
    /// Undo and redo as the user means them: what is begun lands first, so that undo takes back
    /// just that, and redo brings it back (but see Tool::isEditInHistory).
    void undo();
    void redo();
    /// The same for many steps, until so many are done.
    void goToStep(int index);
    void addActionToBlock(QAction* action) { m_shortcutBlockSubsystem.addActionToBlock(action); }
    /// Sets what may be dropped on the canvas beside drawings.
    void setImageImporter(const ImageImporter& importer, const QStringList& suffixes);
    /// Says which file was not opened or imported, and why.
    void showImportError(const QString& fileName);
    /// Says how much of a file was imported.
    void showImportedPart(const QString& fileName, int pictures, int missing);

    bool hasDocuments() const;
    int currentDocumentId() const;
    bool documentIsChanged(int id) const;
    bool currentDocumentIsChanged() const { return documentIsChanged(currentDocumentId()); }
    /// Shows the next document first when it is the shown one.
    void removeDocument(int id);
    void switchToNextDocument();
    QImage merged(int id) const;
    QImage merged(int id, const QRect& rect) const;
    QList<QImage> images(int id) const;
    QList<MaterialMask> materialMasks() const;
    void setDpi(int dpi);
    void cleanUndo();

    void registerTool(const QString& uuid, Tool* tool, bool toolbox) override;
    void registerPaintTarget(const QString& uuid, PaintTarget* target, bool permanent) override;
    void registerVectorTarget(const QString& uuid, VectorPaintTarget* target) override;
    void registerVisualisationTarget(const QString& uuid, PaintTarget* target,
                                     bool permanent) override;
    void registerTopVisualisationTarget(VectorPaintTarget* target) override;
    void wantDraw(const QString& uuid, CanvasTool* tool) override;
    void wantVector(const QString& uuid, VectorHandler* handler) override;
    void wantVisualize(const QString& uuid, Visualiser* visualiser) override;
    void wantVisualizeOnTop(const QString& uuid, VisualiserOnTop* visualiser) override;
    void registerEventLink(const QString& uuid, AbstractMouseEventLink* link) override;
    void registerEventEndPoint(const QString& uuid, AbstractEventListener* listener) override;
    void notAutoDeactivate(const QString& uuid) override;
    void noActivation(const QString& uuid) override;
    void noAutoActivation(const QString& uuid) override;
    void keepsShift(const QString& uuid) override;
    void registerLayerGenerator(const QString& uuid, LayerGenerator* generator) override;
    void registerOption(Option* option) override;
    void registerPathSource(const QString& uuid, PathSource* source) override;
    void registerPathReceiver(const QString& uuid, PathReceiver* receiver) override;
    void registerTransformTool(const QString& uuid, Transformer* transformer) override;
    void registerTransformReceiver(const QString& uuid, TransformReceiver* receiver,
                                   int priority) override;
    void registerCursor(const QString& uuid, CursorBuilder* cursor) override;
    void registerCanvasModifier(const QString& uuid, CanvasModifier* modifier) override;
    void registerCanvasModificationListener(const QString& uuid,
                                            CanvasModificationListener* listener) override;
    void registerCanvasImageListener(QObject* receiver,
                                     std::function<void(const QImage&)> slot) override;
    void registerTextSource(TextSource* source) override;
    void registerTextReciver(const QString& uuid, TextReciver* receiver) override;
    void registerPasteResolver(PasteResolver* resolver) override;
    void registerPasteReceiver(const QString& uuid, const QString& mime,
                               PasteReceiver* receiver) override;
    void requireShortcutsBlocked(const QString& uuid) override;
    void registerViewportModifier(const QString& uuid, ViewportGeometryModifier* modifier,
                                  bool permanent) override;
    void registerViewportListener(ViewportGeometryListener* listener) override;
    void registerVisibleSizeTarget(const QString& uuid, PaintTarget* target) override;
    void registerVisibleSizeVisualiser(const QString& uuid,
                                       VisibleSizeVisualiser* visualiser) override;

public slots:
    /// A new document with one transparent layer, or none.
    void createNewDocument(const QSize& size, bool addLayer = true);
    /// A new document whose only layer is the picture.
    void createNewDocument(const QImage& image);
    /// Fills the document from layers and shows it.
    void prepareDocument(const QSize& size, int id, const LayerList& layers);
    void prepareDocument(const QSize& size, int id, const LayerList& layers, const QImage& mask);
    void editImage(int id);
    /// Shows another open document, each with its own tool and option values.
    void switchDocument(int id);
    /// Opens a drawing as a new document.
    bool loadFile(const QString& fileName);
    /// Opens a picture file as a new document; false when it can't be read.
    bool openPicture(const QString& fileName);
    bool saveToFile(const QString& fileName);
    /// Brings dropped and imported files into the current document, or asks for them to be opened
    /// while there is none.
    void processDrops(const QStringList& fileNames);
    void createNewLayer();
    void setUndoStack(QUndoStack* stack);
    void addMaterialTemplate(const QString& uuid, const QString& name, const QImage& preview);
    void removeMaterialTemplate(const QString& uuid);

signals:
    void imageChanged(int id);
    /// Somebody has dropped or imported a file while no document is open.
    void documentOpenRequest(const QString& fileName);
    /// The user wants to close the document.
    void documentRemoveRequest(int id);
    /// Another tool is about to be the active one.
    void toolChanged(const QString& uuid);
    /// An edit of the active tool has reached the document.
    void paintingFinished();
    /// A picture has joined a document. It is the selected layer now, ready to be placed.
    void imageImported();
    /// A tool holds something back that undo() can take back (Tool::editPending).
    void editPending(bool isPending);
    /// Asks the graph filters to look for new templates.
    void updateKyxTemplates();

private:
    void connectChains();
    void connectSubsystems();
    void connectDocuments();
    void createTools();
    void connectSelection(SelectionTool* tool);
    void connectText(TextTool* text);
    void connectTransform(Tool* transform);
    void connectImport(ImportTool* tool);
    void connectGuides(GuidesTool* tool);
    void listFilters(CanvasTool* filters);
    void connectGraphFilters(KyxFilterTool* filters);
    GlobalSettings* colours() const;

    void onToolActivated(const QString& uuid);
    void onToolActivatedInStack(const QString& uuid);
    void onToolDeactivated(const QString& uuid);
    void resumeFormerTool(const QString& uuid);
    void takeTypedValues() const;
    void finishUnrecordedEdits();
    void onEditPending(bool isPending);
    void onPointerLent(bool isLent);
    void slotPaintBegin();
    void slotPaintFinished();
    void undoCommandReserve();

    void rePrepareDocument(int id);
    void resumeTool(int id);
    void saveToolState();
    TEDocument* currentDocument() const;
    void importFile(const QString& fileName);
    bool importImage(const QString& fileName);

    QPointer<PaintCanvas> m_viewport;
    VectorPaintChain m_mainChain;
    PaintChain m_visualisationChain;
    VectorPaintChain m_topVisualisationChain;
    PaintChain m_visibleSizeChain;

    VectorPaintSystem m_vectorPaintSystem;
    MainPaintSystem m_mainPaintSystem;
    VisualisationSystem m_visualisationSystem;
    VisualisationOnTopSystem m_visualisationOnTopSystem;
    VisibleSizeVisualisationSystem m_visibleSizeSystem;
    EventSubsystem m_eventSubsystem;
    LayerGeneratoSubsystem m_layerGeneratorSubsystem;
    CursorsSubsystem m_cursorsSubsystem;
    CanvasModifySubsystem m_canvasModifySubsystem;
    TextSubsystem m_textSubsystem;
    TransformInteractor m_transformInteractor;
    PasteResolveSubsystem m_pasteResolveSubsystem;
    ContextMenuSubsystem m_contextMenuSubsystem;
    ShortcutBlockSubsystem m_shortcutBlockSubsystem;
    ViewportGeometrySubsystem m_viewportGeometrySubsystem;
    /// All of the above, in the order in which they learn of activations: vector chain before main
    /// chain, the view last.
    const QList<GenericSubsystem*> m_subsystems;
    VectorInteractorSystem m_vectorInteractor;

    ToolGlobalSettings* m_globalSettings = nullptr;
    CoreMouseEventFilter* m_coreMouseFilter = nullptr;
    Scale* m_scaleTool = nullptr;
    LayerMgr* m_layerMgr = nullptr;
    /// The tool that edits texts.
    QString m_textToolUuid;
    /// What the first document is painted with.
    QString m_firstToolUuid;
    /// Tools that give Shift a meaning of their own.
    QSet<QString> m_shiftTools;
    /// Tools that drag things instead of drawing lines.
    QSet<QString> m_dragTools;
    ImageImporter m_imageImporter;

    QMap<QString, Tool*> m_tools;
    QList<QPair<QString, QList<Tool*>>> m_toolCategories;
    QList<Tool*> m_toolboxTools;
    QSet<QString> m_notAutoDeactivate;
    QSet<QString> m_noActivation;
    QSet<QString> m_noAutoActivation;

    /// The active tool, or empty.
    QString m_currentUuid;
    /// The tools interrupted by temporary ones.
    QStack<QString> m_toolStack;
    bool m_activatingInStack = false;
    /// The tools that the user has chosen before the active one, the last at the end.
    QStringList m_formerTools;
    /// The active tool goes because another one comes.
    bool m_switchingTools = false;
    /// An edit is under way: the canvas follows the tool, not the undo history.
    bool m_painting = false;

    QList<Option*> m_options;
    QByteArray m_defaultOptionState;
    QMap<int, QByteArray> m_optionStateByDocument;
    QMap<int, QString> m_toolByDocument;
};

#pragma once

#include "documents/LayerAdapter.h"
#include "documents/LayerList.h"
#include "documents/LayerManagerVisualization.h"
#include "documents/OpenDocuments.h"
#include "layers/DocumentCanvas.h"
#include "layers/ImageSizeIndicator.h"
#include "layers/LayerManagerRealSizeVisialisation.h"
#include "layers/LayerTransform.h"
#include "tools/AbstractMouseEventLink.h"
#include "tools/TextSource.h"
#include "tools/Tool.h"
#include "tools/TransformReceiver.h"
#include "tools/VectorPaintTarget.h"

#include <QMap>

#include <functional>

class LayerMgrSettings;
class MaterialHandler;
class TabLMWidget;
class TEDocument;
struct Material;
struct MaterialMask;

/// The layer manager: owns the open documents by id and stands for the current one towards all
/// tools. What tools commit to the main chain reaches the document through it; it is also what
/// canvas tools change, what transform tools transform by default, and whose text the text tool
/// edits.
class LayerMgr : public Tool,
                 public VectorPaintTarget,
                 public TransformReceiver,
                 public TextSource,
                 public OpenDocuments,
                 public AbstractMouseEventLink
{
    Q_OBJECT

public:
    static inline const QString UUID = "{0fabb0cd-3abd-43a6-9e07-26ccc4be40b1}";

    explicit LayerMgr(QObject* parent);
    ~LayerMgr() override;

    QString toolName() const override;
    QPixmap toolIcon() const override;
    QWidget* toolSettings() override;
    WidgetList toolWidgets() override;
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override;
    ActionList toolActions() override;

    TEDocument* currentDocument() const override;
    TEDocument* document(int id) const override;
    QList<TEDocument*> documents() const;
    int generateDocumentId();
    /// The current document's id, or -1.
    int currentImageList() const;
    /// The id after the current one, from the last to the first; -1 without a document.
    int nextDocumentId() const;
    /// Makes the document when it is missing; never makes it current.
    TEDocument* getExistingDocument(int id);
    void resize(const QSize& size, int id) override;

    void addLayer();
    void cloneLayer(int index, int dest);
    /// The visible raster layers of a document, without materials.
    QImage merged(int id, const QRect& rect) const;
    QImage merged(int id) const;
    QList<QImage> images(int id) const;
    QList<MaterialMask> materialMasks() const;
    QList<Material> materials() const;
    void addMaterialTemplate(const QString& uuid, const QString& name, const QImage& preview);
    void removeMaterialTemplate(const QString& uuid);
    void setImportMode(bool on) override;
    /// Whether the active tool is the one that edits texts.
    void setWorkWithText(bool working);

    QImage input() override;
    QRect inputRect() const override;
    QImage pixels(const QRect& rect) override;
    void chain(const QImage& image, const QRect& rect) override;
    QImage output(const QRect& rect) override;
    QList<QRect> affectedArea() override;
    QByteArray vectorInput() override;
    void vectorChain(const QByteArray& data, const QRect& rect) override;
    QList<QRect> vectorAffectedArea() override;
    QByteArray vectorOutput() override;

    QRect workingRect() const override { return m_layerTransform.workingRect(); }
    void visualize(const QTransform& transform, PaintChain* canvas) override;
    void save(const QTransform& transform, VectorPaintChain* canvas) override;
    bool canBeTransformed() const override { return true; }
    MutableCanvas* mutableCanvas() { return &m_canvas; }

    Text text() const override;
    void setText(const Text& text) override;
    bool isTextLayer() const override;
    bool hasRasterData() const override;
    bool isVisible() const override;

    /// The canvas shows something else there: it takes the document's pixels with the next update.
    void renew(const QRect& area) { m_pendingRect |= area; }

public slots:
    void paintVisualization() override;
    /// Opens a drawing as a new document. False when it is none, or damaged: what could be read is
    /// then an unnamed, changed document. `beforeShown` runs once there is something to show, while
    /// the old document is still the current one. Throws, with everything as it was, when there is
    /// not enough memory.
    bool loadFromFile(const QString& fileName, const std::function<void(int id)>& beforeShown = {});
    /// Adds a drawing's layers to the current document, as one undo step. Without a document it
    /// opens the drawing. Throws like loadFromFile().
    bool importFromFile(const QString& fileName);
    /// False when the disk refuses the file. Throws when there is not enough memory for it. The
    /// former file stays in both cases.
    bool saveToFile(const QString& fileName);
    void editImage(int id);
    /// Clear parts of pictures stay clear, while new sheets get the ground that the user prefers.
    void slotSetImageList(int id, const LayerList& list, bool arePictures = false);
    void slotSetImageList(int id, const LayerList& list, const QImage& mask);
    void deleteDocument(int id);
    void updateChain() override;
    void beginPainting();
    void endPainting();

signals:
    void imageChanged(int id);
    void imageListChanged();
    void sizeChanged(QSize size);
    void documentAdded(int id, QString title);
    void documentRemovRequest(int id);
    void documentRemoved(int id);
    void documentActivated(int id);
    void dpiChanged(int dpi);
    void documentNameChanged(int id, QString name);

private:
    TEDocument* makeDocument(int id);
    void makeCurrent(TEDocument* document);
    void connectDocument(TEDocument* document);
    LayerAdapter selectedLayer() const;
    void sendLayerEvent(QEvent::Type type) override;
    void refresh();
    void onLayerSelected(bool selected);
    void onLayerVisibilityChanged();

    QMap<int, TEDocument*> m_documents;
    TEDocument* m_currentDocument = nullptr;
    int m_nextDocumentId = 0;
    MaterialHandler* m_materialHandler;
    // The windows that show these may die first.
    QPointer<LayerMgrSettings> m_settings;
    QPointer<TabLMWidget> m_backgroundChooser;
    QPointer<ImageSizeIndicator> m_sizeIndicator;
    QPointer<QAction> m_panelAction;
    LayerManagerVisualization m_visualization;
    LayerManagerRealSizeVisialisation m_realSizeVisualization{&m_visualization};
    LayerTransform m_layerTransform{this};
    DocumentCanvas m_canvas{this};
    /// A part of the document that the main chain has to take although no layer changed.
    QRect m_pendingRect;
};

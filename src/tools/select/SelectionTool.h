#pragma once

#include "documents/LayerContent.h"
#include "tools/AbstractMouseEventLink.h"
#include "tools/CanvasModificationListener.h"
#include "tools/CanvasModifier.h"
#include "tools/PasteReceiver.h"
#include "tools/PathReceiver.h"
#include "tools/Tool.h"
#include "tools/ViewportGeometryListener.h"
#include "tools/select/FloatingPixelsCommand.h"
#include "tools/select/SelectionToolSettings.h"
#include "tools/select/SelectionTransformReceiver.h"
#include "tools/select/SelectorTopVisualization.h"
#include "tools/select/SelectorVisualization.h"
#include "vector/TransformCursorBuilder.h"

#include <QMap>
#include <QSet>

#include <memory>

class LayerMgr;
class QMimeData;
class Selector;

/// What is selected, and all that is done with it. The selectors draw selections and the magic wand
/// finds them; this tool, which is never the active one for long, shows them, keeps what other
/// tools paint inside them, and copies, clears, moves and stores what they hold.
///
/// Pasted pixels float: they lie above the layer and move with the selection until they land, that
/// is, are drawn into the layer. They land before the selection gets another shape, before the
/// tool, the selected layer or the canvas changes, before layers come, go or refuse changes, and
/// before the document is saved or left (see flushBuffer() and finishEdit()).
///
/// Whether something floats is up to the undo stack alone: each beginning and each end of it is a
/// FloatingPixelsCommand. So undo can bring back floating pixels while any tool is active; then
/// they land as soon as that one is used.
class SelectionTool : public Tool,
                      public PathReceiver,
                      public PasteReceiver,
                      public AbstractMouseEventLink,
                      public CanvasModifier,
                      public CanvasModificationListener,
                      public ViewportGeometryListener
{
    Q_OBJECT

public:
    static inline const QString UUID = "{8a5bac00-a838-4d52-811d-11e4e3282a07}";

    explicit SelectionTool(QObject* parent);

    QString toolName() const override { return tr("Selection"); }
    QPixmap toolIcon() const override { return {}; }
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override { return "Selection tools"; }
    ActionList toolActions() override;
    void finishEdit() override { flushBuffer(); }
    bool isEditInHistory() const override { return true; }

    TESelection currentSelection() const { return m_settings.currentSelection(); }
    const SelectionToolSettings& settings() const { return m_settings; }
    /// What transforms of the selection go through.
    TransformReceiver* transformReceiver() { return &m_transformReceiver; }
    /// The tools that draw selections, by their uuids.
    const QMap<QString, Selector*>& selectors() const { return m_selectors; }
    /// That which was used last.
    Selector* currentSelector() const { return m_selectors.value(m_currentSelector); }
    /// Another selection as the undo step "Selection changed".
    void changeSelection(const TESelection& selection);
    /// As the undo step "Selection canceled".
    void removeSelection();

    void setLayerManager(LayerMgr* manager) { m_layerManager = manager; }
    /// What the tool previews is not cut to the selection: its edits are not either.
    void showWhole(const Tool* tool) { m_wholeTools.insert(tool->uuid()); }

    /// The whole canvas, and the selection's part of it in whole pixels.
    QRect canvasRect() const { return {QPoint(0, 0), m_canvasSize}; }
    QRect selectedRect() const { return currentSelection().alignedRect() & canvasRect(); }
    /// The part of the document that can be seen now; empty while nothing is on screen.
    QRect visibleRect() const;
    /// The selected pixels: those that float, else a copy of the layer's. Empty when they are all
    /// transparent.
    LayerContent selectedPixels();
    bool hasFloatingPixels() const { return !m_display.content().isNull(); }
    /// For FloatingPixelsCommand. Without a selection the current one stays.
    void setFloatingPixels(const LayerContent& pixels, const std::optional<TESelection>& selection);
    /// The selected pixels leave the layer.
    LayerContent takeSelectedPixels();
    /// Lays pixels over those of the layer.
    void drawOnLayer(const LayerContent& pixels);
    /// That on which floating pixels land.
    LayerAdapter selectedLayer() const;
    /// Whether the selected layer can be drawn on now.
    bool canDraw() const;
    /// Whether nothing can be seen on it, beyond the canvas either.
    bool isLayerEmpty() const;
    /// Shows an outline that is not the selection yet.
    void showOutline(const TESelection& selection) { m_outline.showSelection(selection); }
    /// Where a preview was shown, the canvas takes the document's pixels again.
    void renewCanvas(const QRect& area) const;

    QString description() const override { return tr("Selection Tool"); }
    void receviePath(const QPainterPath& path, PaintChain* canvas) override;
    bool checkMime(const QMimeData* data) const override;
    void paste(const QMimeData* data, const std::function<void()>& makeRoom) override;
    void mousePressEvent(PaintMouseEvent& event) override;
    void generatedEvent(QEvent& event) override;
    void setMutableCanvas(MutableCanvas* canvas) override { m_mutableCanvas = canvas; }
    void onCanvasModified(MutableCanvas* canvas) override;
    void scaleChanged(int percent) override;
    void visibleAreaChanged(const QRect& rect) override;

public slots:
    void resize(QSize size);
    void onToolChanged(const QString& uuid);
    /// True when something was copied: the pixels are on the clipboard then.
    bool copySelection();
    void cutSelection();
    /// Clears the selected pixels.
    void onClearRegionRequest();
    /// Lands floating pixels.
    void flushBuffer();
    void selectAll();
    void invertSelection();
    void reselectSelection();
    void onSelectionCanceled();
    void cropToSelection();

signals:
    /// The user is about to select something else: what works on the old selection lands now.
    void aboutToChange();
    /// Something else is selected, or another layer is chosen, and the tools learn of it right
    /// after this by a LayerEvent: whoever decides what they work on can do so anew.
    void groundChanged();

private:
    void addSelector(Selector* selector);
    void connectSettings();
    void onSelectorActivated(const QString& uuid);
    void onSelectionChanged(const TESelection& selection, int flags);
    void onModeChanged(TESelection::Mode mode);
    void onPositionChanged(int x, int y);
    /// Lands floating pixels, so that undo can always bring them back, and returns the step that
    /// takes them away again.
    std::unique_ptr<QUndoCommand> landToRemove();
    /// The part of a place that the selected layer has room for.
    QRect roomOnLayer(const QRect& place) const;
    void copyToNewLayer();
    void saveSelection(const QString& filePath);
    void loadSelection(const QString& filePath);
    /// Brings everything that depends on the selection up to date.
    void showSelection();

    QImage layerPixels(const QRect& rect) { return m_painting.input().copy(rect); }
    void commit(const QImage& image, const QRect& rect);

    SelectionToolSettings m_settings;
    QMap<QString, Selector*> m_selectors;
    QString m_currentSelector;
    /// Whether a selector is the active tool.
    bool m_isSelecting = false;
    /// See showWhole().
    QSet<QString> m_wholeTools;
    SelectionTransformReceiver m_transformReceiver{this};
    TransformCursorBuilder m_cursor{nullptr};

    /// The tool's stations in the chains for the document, for previews, for reduced previews and
    /// for overlays.
    SelectionStage m_painting;
    SelectorVisualization m_display;
    SelectionStage m_reducedDisplay;
    SelectorTopVisualization m_outline;

    LayerMgr* m_layerManager = nullptr;
    MutableCanvas* m_mutableCanvas = nullptr;
    QSize m_canvasSize;
    double m_scale = 1.0;
    /// In pixels of the zoomed canvas; empty while the canvas is not on screen.
    QRect m_visibleArea;
    QAction* m_cropAction;
};

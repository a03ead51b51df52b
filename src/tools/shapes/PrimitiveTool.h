#pragma once

#include "options/Option.h"
#include "tools/AbstractEventListener.h"
#include "tools/CanvasTool.h"
#include "tools/LayerGenerator.h"
#include "tools/OverlayPreview.h"
#include "tools/VectorHandler.h"
#include "tools/VisualiserOnTop.h"

#include <QPainterPath>

class ComboBoxOption;
class LayerMgr;
class VectorLayer;

/// The base of the tools that draw figures into a layer's overlay. A subclass builds the path from
/// the points of a drag; the base shows it meanwhile and adds it to the layer's shape in the end.
/// Return ends a figure early, Escape drops it.
class PrimitiveTool : public CanvasTool,
                      public VisualiserOnTop,
                      public VectorHandler,
                      public AbstractEventListener,
                      public LayerGenerator
{
    Q_OBJECT

public:
    explicit PrimitiveTool(QObject* parent);

    QWidget* toolSettings() override { return m_options.widget(); }
    void setup(ToolHandler* handler) override;
    QString category() const override;
    void onActivate() override;
    void onDeactivate() override;
    void finishEdit() override;

    void setCanvas(PaintChain* canvas) override { m_canvas = canvas; }
    void setTopVisualisationCanvas(VectorPaintChain* canvas) override
    {
        m_preview.setCanvas(canvas);
    }
    void setVectorCanvas(VectorPaintChain* canvas) override { m_vectorCanvas = canvas; }
    void setLayerManager(LayerMgr* manager) override { m_layerManager = manager; }

    void mousePressEvent(PaintMouseEvent& event) override;
    void mouseReleaseEvent(PaintMouseEvent& event) override;
    void mouseMovedEvent(PaintMouseEvent& event) override;
    void mousePassedEvent(PaintMouseEvent& event) override;
    void keyReleaseEvent(QKeyEvent& event) override;

protected:
    enum PointType { Press, Move, Release };

    /// Rebuilds the path for one more point of the drag.
    virtual void updatePrimitive(const QPointF& point, PointType type) = 0;
    virtual void initializePrimitive() { m_path = QPainterPath(); }
    virtual void cleanupPrimitive() { m_path = QPainterPath(); }
    /// The last touch before the figure is stored.
    virtual void completePrimitive() {}
    /// Whether a release ends the figure, rather than one of its parts.
    virtual bool isCompletedPrimitive() const { return true; }
    /// Whether a figure without width or height is one: a line is, a rectangle is not.
    virtual bool mayBeStraight() const { return true; }

    /// What the subclass adds its own options to.
    Option* options() { return &m_options; }
    void clearVisualization() { m_preview.clear(); }
    /// Stores the figure as far as it is drawn and makes room for the next one.
    void finishPrimitive();

    QPainterPath m_path;

private:
    enum DrawTarget { Preview, Document };

    void drawPrimitive(DrawTarget target);
    void drawPreview(const QRect& rect);
    void drawIntoDocument(const QRect& rect);
    QRect dirtyRect() const;

    PaintChain* m_canvas = nullptr;
    OverlayPreview m_preview;
    VectorPaintChain* m_vectorCanvas = nullptr;
    LayerMgr* m_layerManager = nullptr;
    Option m_options;
    ComboBoxOption* m_creationMode;
    /// The left button was pressed on the canvas, and the figure still follows it.
    bool m_dragging = false;
};

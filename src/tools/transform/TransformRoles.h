#pragma once

#include "tools/AbstractEventListener.h"
#include "tools/CanvasModifier.h"
#include "tools/CanvasTool.h"
#include "tools/Transformer.h"
#include "tools/VectorHandler.h"
#include "tools/VisibleSizeVisualiser.h"
#include "tools/Visualiser.h"
#include "tools/VisualiserOnTop.h"

class TransformReceiver;
class MutableCanvas;

/// What a transform tool works with. A group of tools lends it to the one in use.
struct TransformTargets
{
    /// For previews: in document pixels, and at the size of the display.
    PaintChain* visualisation = nullptr;
    PaintChain* visibleSize = nullptr;
    /// For the frame and its handles.
    VectorPaintChain* overlay = nullptr;
    VectorPaintChain* vector = nullptr;
    /// What is transformed: the selected layer or what is selected in it.
    TransformReceiver* receiver = nullptr;
    MutableCanvas* canvas = nullptr;
    /// Whether a preview is to be seen.
    bool isPreviewed = false;
};

/// What all transform tools are to their host: it hands them their targets.
class TransformRoles : public CanvasTool,
                       public Visualiser,
                       public VisualiserOnTop,
                       public VisibleSizeVisualiser,
                       public VectorHandler,
                       public Transformer,
                       public CanvasModifier,
                       public AbstractEventListener
{
    Q_OBJECT

public:
    using CanvasTool::CanvasTool;

    QString category() const override { return "Transform tools"; }
    void setup(ToolHandler* handler) override;

    void setCanvas(PaintChain*) override {}
    void setVisualisationCanvas(PaintChain* canvas) override { m_targets.visualisation = canvas; }
    void setVisibleSizeCanvas(PaintChain* canvas) override { m_targets.visibleSize = canvas; }
    void setTopVisualisationCanvas(VectorPaintChain* canvas) override
    {
        m_targets.overlay = canvas;
    }
    void setVectorCanvas(VectorPaintChain* canvas) override { m_targets.vector = canvas; }
    void setTransformReceiver(TransformReceiver* receiver) override
    {
        m_targets.receiver = receiver;
    }
    void setMutableCanvas(MutableCanvas* canvas) override { m_targets.canvas = canvas; }

protected:
    TransformTargets m_targets;
};

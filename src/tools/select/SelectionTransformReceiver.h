#pragma once

#include "tools/TransformReceiver.h"
#include "tools/select/TESelection.h"

#include <QImage>
#include <QRegion>

#include <optional>

class SelectionTool;

/// What transform tools work on while something is selected: the selection, and with "Transform
/// Content" the selected pixels too. The pixels are lifted afresh for each transform.
///
/// visualize() may be called as often as the pointer moves, with the preview chain in document
/// pixels or with that for reduced previews, and shows the whole transform each time; an identity
/// shows everything as it was. Only what can be seen is drawn, so call it again when the view has
/// been scrolled. save() belongs into the caller's undo macro.
class SelectionTransformReceiver : public TransformReceiver
{
public:
    explicit SelectionTransformReceiver(SelectionTool* tool)
        : m_tool(tool)
    {
    }

    /// The pixels that the selection touches.
    QRect workingRect() const override;
    /// Whether anything is selected that the layer can give.
    bool canBeTransformed() const override;
    void visualize(const QTransform& transform, PaintChain* canvas) override;
    void save(const QTransform& transform, VectorPaintChain* canvas) override;

    /// The layer or the selection has changed: the next preview reads the pixels anew.
    void forgetPreview();
    /// Something else is selected: the canvas shows the document again with its next update.
    void dropPreview();

private:
    /// What is transformed: pixels lie on the canvas only, while an outline may go on beyond it.
    TESelection selection() const;
    void wipePreview();
    void preparePreview(const TESelection& selection, PaintChain* canvas, double scale);

    SelectionTool* m_tool;
    /// The part of the selection on the canvas, once somebody has asked for it.
    mutable std::optional<TESelection> m_onCanvas;
    /// The selected pixels and the hole that they leave, in the pixels of the chain.
    QImage m_pixels;
    QImage m_hole;
    QRect m_place;
    double m_scale = 0;
    /// Where previews lie in the chain that shows them.
    QRegion m_shown;
    PaintChain* m_canvas = nullptr;
};

#pragma once

#include "canvas/TransformReceiver.h"
#include "tools/select/TESelection.h"

#include <QImage>

class SelectionTool;

/// What transform tools work on while something is selected: the selection, and with "Transform
/// Content" the selected pixels too. The pixels are lifted afresh for each transform.
///
/// visualize() may be called as often as the pointer moves, with the preview chain in document
/// pixels or with that for reduced previews, and shows the whole transform each time; an identity
/// shows everything as it was. save() belongs into the caller's undo macro.
class SelectionTransformReceiver : public TransformReceiver
{
public:
    explicit SelectionTransformReceiver(SelectionTool* tool)
        : m_tool(tool)
    {
    }

    /// The pixels that the selection touches.
    QRect workingRect() const override;
    /// Whether anything is selected.
    bool canBeTransformed() const override;
    void visualize(const QTransform& transform, PaintChain* canvas) override;
    void save(const QTransform& transform, VectorPaintChain* canvas) override;

    /// The layer or the selection has changed: the next preview reads the pixels anew.
    void forgetPreview();

private:
    void preparePreview(const TESelection& selection, PaintChain* canvas, double scale);

    SelectionTool* m_tool;
    /// The selected pixels and the hole that they leave, in the pixels of the chain.
    QImage m_pixels;
    QImage m_hole;
    QRect m_place;
    double m_scale = 0;
    /// What the last preview covers.
    QRect m_shownRect;
};

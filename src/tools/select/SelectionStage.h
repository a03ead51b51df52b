#pragma once

#include "tools/PaintTarget.h"
#include "tools/select/TESelection.h"

#include <functional>

/// A station of a paint chain that lets pixels change only inside the selection: outside it puts
/// what the chain has there. Without a selection everything passes. Each of the chains for the
/// document, for previews and for reduced previews has one, so that a preview shows what will be
/// there in the end.
class SelectionStage : public PaintTarget
{
public:
    void setSelection(const TESelection& selection);
    /// How many pixels of the chain one of the document is wide.
    void setScale(double scale);
    /// Everything passes for the time being: a text, or pixels that move with the selection.
    void setOpen(bool open) { m_isOpen = open; }
    bool isOpen() const { return m_isOpen; }
    /// The mask is made anew, since the canvas has changed.
    void forgetMask() { m_mask = QImage(); }

    /// Called when all pixels of a change lie outside.
    void onMissed(const std::function<void()>& call) { m_onMissed = call; }

    void chain(const QImage& image, const QRect& rect) override;
    QImage stencil() override;

private:
    void prepareMask();

    TESelection m_selection;
    double m_scale = 1.0;
    bool m_isOpen = false;
    std::function<void()> m_onMissed;
    /// Made on first use, for the part of the canvas that the selection touches.
    QImage m_mask;
    QRect m_maskRect;
};

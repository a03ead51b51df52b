#pragma once

#include "canvas/MutableCanvas.h"

class LayerMgr;
class TEDocument;

/// The current document as a canvas that tools crop, scale and turn: all layers follow in one undo
/// step.
class DocumentCanvas : public MutableCanvas
{
public:
    explicit DocumentCanvas(LayerMgr* manager)
        : m_manager(manager)
    {
    }

    void modifyCanvas(const QRect& rect, const QTransform& transform) override;
    QRect workingRect() const override;
    int dpi() const override;
    void setDpi(int dpi) override;

private:
    LayerMgr* m_manager;
};

#pragma once

#include "tools/MutableCanvas.h"

#include <QCoreApplication>

class LayerMgr;
class TEDocument;

/// The current document as a canvas that tools crop, scale and turn: all layers follow in one undo
/// step.
class DocumentCanvas : public MutableCanvas
{
    Q_DECLARE_TR_FUNCTIONS(DocumentCanvas)

public:
    explicit DocumentCanvas(LayerMgr* manager)
        : m_manager(manager)
    {
    }

    void modifyCanvas(const QRect& rect, const QTransform& transform) override;
    QRect workingRect() const override;
    int dpi() const override;
    void setDpi(int dpi) override;

    /// Beside the pointer: texts can't be corrected any more.
    static void tellThatTextsBecamePixels();

private:
    LayerMgr* m_manager;
};

#pragma once

#include "hv_utils/hvu_limits.h"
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
    /// How many bytes the layers' parts beyond the edges may grow by in one change; for tests.
    void setRoomBeyond(qint64 bytes) { m_roomBeyond = bytes; }

    /// Beside the pointer: texts can't be corrected any more.
    static void tellThatTextsBecamePixels();

private:
    LayerMgr* m_manager;
    qint64 m_roomBeyond = HVUtils::largestImageMemory();
};

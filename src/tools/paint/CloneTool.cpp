#include "tools/paint/CloneTool.h"

#include "hv_utils/hvu_rounding.h"
#include "tools/PaintChain.h"
#include "tools/PaintMouseEvent.h"
#include "tools/paint/BaseBrushOption.h"
#include "tools/paint/BrushCursor.h"
#include "widgets/StatusTip.h"

#include <QKeyEvent>

CloneTool::CloneTool(QObject* parent)
    : BaseBrushTool({tr("Clone Tool"), tr("Clone"), "clone_stamp_icon", Qt::Key_S},
                    new BaseBrushOption(tr("Brush option"), nullptr), parent)
{
}

static QString sourceHint()
{
    return CloneTool::tr("Use ") +
           QKeySequence(Qt::ControlModifier).toString(QKeySequence::PortableText) +
           CloneTool::tr("Left mouse click to set the clone source");
}

void CloneTool::onActivate()
{
    showStatusTip(sourceHint());
}

void CloneTool::onDeactivate()
{
    BaseBrushTool::onDeactivate();
    hideStatusTip(sourceHint());
}

bool CloneTool::hasSource() const
{
    if (m_source) return true;
    showPointerTip(sourceHint());
    return false;
}

void CloneTool::mousePressEvent(PaintMouseEvent& event)
{
    event.accept();
    if (event.modifiers() & Qt::ControlModifier) {
        // A stroke goes on copying from where it began.
        if (!isStroking()) m_source = event.posF();
    } else if (hasSource()) {
        BaseBrushTool::mousePressEvent(event);
    }
}

void CloneTool::beginStroke(const PaintMouseEvent& event)
{
    const QImage layer = canvas()->topTarget();
    const QPoint source = HVUtils::toPoint4(*m_source);
    if (!layer.rect().contains(source) || qAlpha(layer.pixel(source)) == 0)
        showPointerTip(tr("The selected layer is empty where the tool copies from"));
    BaseBrushTool::beginStroke(event);
}

void CloneTool::mouseMoveEvent(PaintMouseEvent& event)
{
    // Another window may have got the key's release.
    if (m_choosing && !(event.modifiers() & Qt::ControlModifier)) setChoosing(false);
    event.ignore();
}

void CloneTool::markPointEvent(PaintMouseEvent& event)
{
    event.accept();
    if (m_source) BaseBrushTool::markPointEvent(event);
}

void CloneTool::receviePath(const QPainterPath& path, PaintChain* canvas)
{
    if (hasSource()) BaseBrushTool::receviePath(path, canvas);
}

void CloneTool::keyPressEvent(QKeyEvent& event)
{
    event.setAccepted(event.key() == Qt::Key_Control);
    if (event.isAccepted()) setChoosing(true);
}

void CloneTool::keyReleaseEvent(QKeyEvent& event)
{
    BaseBrushTool::keyReleaseEvent(event);
    event.setAccepted(event.key() == Qt::Key_Control);
    if (event.isAccepted()) setChoosing(false);
}

void CloneTool::setChoosing(bool choosing)
{
    m_choosing = choosing;
    BrushCursor* cursor = settings()->brushCursor();
    cursor->setShowOnlyCursor(choosing || isStroking());
    cursor->setCursorStyleName(choosing ? "clone_stamp_set" : "clone_stamp_drag");
}

StrokePaint CloneTool::paint(PaintChain* canvas) const
{
    return {.kind = StrokePaint::Copy,
            .source = canvas->topTarget(),
            .shift = HVUtils::toPoint4(*m_source) - firstPixel()};
}

#include "tools/paint/StrokeTool.h"

#include "documents/UndoStack.h"
#include "hv_utils/hvu_rounding.h"
#include "tools/PaintMouseEvent.h"

#include <QKeyEvent>
#include <QPainterPath>

StrokeTool::StrokeTool(QObject* parent)
    : CanvasTool(parent)
{
}

void StrokeTool::onDeactivate()
{
    finishEdit();
    wipePreview();
}

void StrokeTool::finishEdit()
{
    if (isStroking()) finish();
}

void StrokeTool::mousePressEvent(PaintMouseEvent& event)
{
    event.accept();
    // The same button again: another window may have taken its release.
    if (m_button == event.button()) finish();
    if (isStroking() || !m_canvas || !m_visualisation) return;
    // A pen's other buttons can be pressed in the air.
    if (event.button() != Qt::LeftButton && event.pressure() <= 0) return;
    m_button = event.button();
    beginStroke(event);
}

void StrokeTool::mouseMovedEvent(PaintMouseEvent& event)
{
    event.accept();
    if (!isStroking()) return;
    passThrough(event);
    continueStroke(event);
}

void StrokeTool::mousePassedEvent(PaintMouseEvent& event)
{
    event.accept();
    if (isStroking()) passThrough(event);
}

void StrokeTool::mouseReleaseEvent(PaintMouseEvent& event)
{
    event.accept();
    if (!isStroking() || event.button() != m_button) return;
    endStrokeAt(event.pos());
    finish();
}

void StrokeTool::keyReleaseEvent(QKeyEvent& event)
{
    event.ignore();
    if (event.key() == Qt::Key_Shift && !isStroking()) dropMark();
}

/// The key's release may go to another window.
void StrokeTool::focusOutEvent(QFocusEvent& event)
{
    event.ignore();
    if (!isStroking()) dropMark();
}

void StrokeTool::finish()
{
    m_button = Qt::NoButton;
    const QPointer<QUndoStack> steps = UndoStack::instance()->stack();
    const int before = steps->index();
    const QRect drawn = finishStroke();
    // What the document has taken it shows by itself.
    const bool isTaken = steps && steps->index() > before;
    m_preview.wipe(m_visualisation, isTaken ? drawn : QRect());
}

void StrokeTool::showPreview(PaintChain* canvas, const QImage& image, const QRect& rect)
{
    m_preview.show(canvas, image, rect);
}

void StrokeTool::wipePreview()
{
    m_preview.wipe(m_visualisation);
}

QPainterPath StrokeTool::throughPixels(const QPainterPath& shape)
{
    // Shapes count from the corners of pixels. One that was moved may lie a trace before them.
    constexpr double CORNER_TO_MIDDLE = 0.5 - 1e-6;
    QPainterPath way = shape;
    for (int i = 0; i < shape.elementCount(); ++i) {
        // Each control point of a curve goes with the end beside it.
        const bool isFirst = shape.elementAt(i).isCurveTo();
        const bool isSecond = i > 0 && shape.elementAt(i - 1).isCurveTo();
        const QPointF end = shape.elementAt(i - isFirst + isSecond);
        const QPoint pixel = HVUtils::toPoint4(end - QPointF(CORNER_TO_MIDDLE, CORNER_TO_MIDDLE));
        const QPointF place = QPointF(shape.elementAt(i)) - end + pixel;
        way.setElementPositionAt(i, place.x(), place.y());
    }
    return way;
}

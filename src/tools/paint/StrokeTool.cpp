#include "tools/paint/StrokeTool.h"

#include "documents/UndoStack.h"
#include "tools/PaintMouseEvent.h"

#include <QKeyEvent>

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

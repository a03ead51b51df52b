#include "tools/shapes/PrimitiveTool.h"

#include "hv_utils/hvu_rounding.h"
#include "layers/LayerMgr.h"
#include "options/ComboBoxOption.h"
#include "tools/PaintMouseEvent.h"
#include "tools/ToolHandler.h"
#include "tools/VectorPaintChain.h"
#include "vector/VectorLayer.h"

#include <QDebug>
#include <QKeyEvent>

PrimitiveTool::PrimitiveTool(QObject* parent)
    : CanvasTool(parent)
    , m_creationMode(new ComboBoxOption(tr("Creation Mode"), &m_options))
{
    m_creationMode->addValue(tr("Create New Shape"), 1);
    m_creationMode->addValue(tr("Add to Current Shape"), 0, true);
    m_options.addSuboption(m_creationMode);
}

QString PrimitiveTool::category() const
{
    return "Shape tools";
}

void PrimitiveTool::setup(ToolHandler* handler)
{
    handler->registerTool(uuid(), this, true);
    handler->registerEventEndPoint(uuid(), this);
    handler->wantDraw(uuid(), this);
    handler->wantVisualizeOnTop(uuid(), this);
    handler->wantVector(uuid(), this);
    handler->registerOption(&m_options);
    handler->registerLayerGenerator(uuid(), this);
}

void PrimitiveTool::onActivate()
{
    m_dragging = false;
    initializePrimitive();
}

void PrimitiveTool::onDeactivate()
{
    m_dragging = false;
    clearVisualization();
    cleanupPrimitive();
}

void PrimitiveTool::finishEdit()
{
    if (m_dragging) finishPrimitive();
}

// Events

void PrimitiveTool::mousePressEvent(PaintMouseEvent& event)
{
    event.accept();
    if (event.buttons() & Qt::RightButton) {
        finishPrimitive();
    } else if (event.button() == Qt::LeftButton) {
        m_dragging = true;
        updatePrimitive(event.corner(), Press);
    }
}

void PrimitiveTool::mouseMovedEvent(PaintMouseEvent& event)
{
    event.setAccepted(event.buttons() & Qt::LeftButton);
    if (!event.isAccepted() || !m_dragging) return;
    updatePrimitive(event.corner(), Move);
    drawPrimitive(Preview);
}

void PrimitiveTool::mousePassedEvent(PaintMouseEvent& event)
{
    event.accept();
    if (m_dragging) updatePrimitive(event.corner(), Move);
}

void PrimitiveTool::mouseReleaseEvent(PaintMouseEvent& event)
{
    event.accept();
    if (event.button() != Qt::LeftButton || !std::exchange(m_dragging, false)) return;
    if (m_path.elementCount() == 0) return;
    updatePrimitive(event.corner(), Release);
    if (isCompletedPrimitive()) {
        finishPrimitive();
    } else {
        drawPrimitive(Preview);
    }
}

void PrimitiveTool::keyReleaseEvent(QKeyEvent& event)
{
    const bool store = event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter;
    event.setAccepted(store || event.key() == Qt::Key_Escape);
    if (!event.isAccepted()) return;
    m_dragging = false;
    clearVisualization();
    if (store) drawPrimitive(Document);
    initializePrimitive();
}

void PrimitiveTool::finishPrimitive()
{
    m_dragging = false;
    clearVisualization();
    completePrimitive();
    drawPrimitive(Document);
    cleanupPrimitive();
}

// Drawing

QRect PrimitiveTool::dirtyRect() const
{
    constexpr double margin = 1;
    const QRectF bounds = m_path.boundingRect();
    if (mayBeStraight() ? bounds.isNull() : bounds.isEmpty()) return {};
    return HVUtils::toRect4(bounds.adjusted(-margin, -margin, margin + 1, margin + 1));
}

void PrimitiveTool::drawPrimitive(DrawTarget target)
{
    const QRect rect = dirtyRect();
    if (target == Preview) {
        rect.isValid() ? drawPreview(rect) : clearVisualization();
    } else if (rect.isValid()) {
        drawIntoDocument(rect);
    }
}

void PrimitiveTool::drawPreview(const QRect& rect)
{
    VectorLayer overlay;
    overlay.addNewPath(m_path);
    overlay.setShowBasePoints(false);
    m_preview.show(overlay.serealize(0), rect);
}

void PrimitiveTool::drawIntoDocument(const QRect& rect)
{
    if (!m_canvas || !m_vectorCanvas) return;
    if (m_layerManager && m_creationMode->currentItemData().toInt() == 1)
        m_layerManager->addLayer();
    VectorLayer overlay;
    overlay.deserealize(m_vectorCanvas->topVectorTarget());
    overlay.addNewPath(m_path);
    overlay.setShowBasePoints(false);
    m_vectorCanvas->commitVector(overlay.serealize(), rect);
    m_vectorCanvas->updateChain();
}

#include "filters/GflFilters.h"

#include "adjustments/FilterRun.h"
#include "tools/PaintChain.h"
#include "tools/TippedAction.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"

GflFilters::GflFilters(QObject* parent)
    : CanvasTool(parent)
{
}

void GflFilters::setup(ToolHandler* handler)
{
    handler->registerTool(uuid(), this, true);
    handler->wantDraw(uuid(), this);
}

void GflFilters::addFilter(const QString& text, const QString& description, const Filter& filter,
                           const Apply& apply)
{
    QAction* action = createTippedAction(text, description, this);
    m_actions.append({ToolActionFlags::BasicFilter, action});
    connectFilter(
        action, this, [this, filter] { showPreview(filter); },
        [this, apply] { applyToLayer(apply); });
}

void GflFilters::showPreview(const Filter& filter)
{
    const QImage source = m_previewCanvas ? m_previewCanvas->topTarget() : QImage();
    if (source.isNull()) return;
    m_previewCanvas->commit(filter(source), m_previewCanvas->documentRect());
    m_previewCanvas->updateChain();
}

void GflFilters::applyToLayer(const Apply& apply)
{
    activateInStack();
    FilterRun run(this, m_canvas);
    if (run) apply(run);
}

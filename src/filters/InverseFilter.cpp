#include "filters/InverseFilter.h"

#include "adjustments/FilterRun.h"
#include "hv_utils/hvu_image.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"

#include <QAction>

InverseFilter::InverseFilter(QObject* parent)
    : CanvasTool(parent)
{
    auto* action = new QAction(toolName(), this);
    action->setToolTip(tr("Inverse Filter"));
    action->setStatusTip(tr("Inverse Filter"));
    connect(action, &QAction::triggered, this, &Tool::activateInStack, Qt::QueuedConnection);
    m_actions = {{ToolActionFlags::ImageMenu, action}};
}

void InverseFilter::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->wantDraw(UUID, this);
}

/// With colours multiplied by alpha, full strength is the alpha.
static QRgb inverted(QRgb pixel)
{
    const QRgb alpha = pixel >> 24;
    return (alpha << 24) | (alpha * 0x010101 - (pixel & 0xffffff));
}

void InverseFilter::onActivate()
{
    FilterRun run(this, m_canvas, FilterRun::Pixels);
    if (run) run.apply([](const QImage& source) { return HVUtils::mapPixels(source, inverted); });
}

#include "adjustments/AdjustmentTool.h"

#include "adjustments/FilterRun.h"
#include "style/HVStyleValues.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"

#include <QAction>

AdjustmentTool::AdjustmentTool(const QString& name, const QString& icon, QObject* parent)
    : CanvasTool(parent)
    , m_name(name)
    , m_icon(icon)
{
    auto* action = new QAction(HVStyleValues::pixmap(icon), name + "...", this);
    action->setToolTip(action->text());
    action->setStatusTip(action->text());
    connect(action, &QAction::triggered, this, &Tool::activateInStack, Qt::QueuedConnection);
    m_actions = {{ToolActionFlags::ImageMenu | ToolActionFlags::TitleBarRight, action}};
}

QPixmap AdjustmentTool::toolIcon() const
{
    return HVStyleValues::pixmap(m_icon);
}

void AdjustmentTool::setup(ToolHandler* handler)
{
    handler->registerTool(uuid(), this, true);
    handler->wantDraw(uuid(), this);
}

void AdjustmentTool::onActivate()
{
    FilterRun run(this, m_canvas, FilterRun::Pixels);
    if (run) adjust(run);
}

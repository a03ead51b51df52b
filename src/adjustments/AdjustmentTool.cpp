/*
 * Turns an entry of the Image menu into a change of the selected layer. The entry activates the
 * tool, which starts a FilterRun on the canvas from setCanvas() and passes it to the subclass's
 * adjust().
 */
#include "adjustments/AdjustmentTool.h"

#include "adjustments/FilterRun.h"
#include "style/HVStyleValues.h"
#include "tools/Command.h"
#include "tools/TippedAction.h"
#include "tools/ToolActionFlags.h"
#include "tools/ToolHandler.h"

AdjustmentTool::AdjustmentTool(const QString& name, const QString& icon, QObject* parent)
    : CanvasTool(parent)
    , m_name(name)
    , m_icon(icon)
{
    const QString text = name + "...";
    addAction(text, text, ToolActionFlags::ImageMenu | ToolActionFlags::TitleBarRight)
        ->setIcon(HVStyleValues::icon(icon));
}

AdjustmentTool::AdjustmentTool(const QString& name, const QString& icon, const QString& tip,
                               QObject* parent)
    : CanvasTool(parent)
    , m_name(name)
    , m_icon(icon)
{
    addAction(name, tip, ToolActionFlags::ImageMenu);
}

QAction* AdjustmentTool::addAction(const QString& text, const QString& tip, unsigned flags)
{
    QAction* action = createTippedAction(text, tip, this);
    // Queued, so the tool is activated from the event loop, after the click's own handling has
    // returned.
    connectCommand(action, this, &Tool::activateInStack, Qt::QueuedConnection);
    // Replaces the list, so a tool has one action, that of the constructor used.
    m_actions = {{flags, action}};
    return action;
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
    // A run that tests false skips adjust(), so subclasses can rely on a usable one.
    FilterRun run(this, m_canvas);
    if (run) adjust(run);
}

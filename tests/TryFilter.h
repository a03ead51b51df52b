#pragma once

#include "adjustments/FilterRun.h"
#include "tools/CanvasTool.h"
#include "tools/ToolHandler.h"

/// Lets `run` do with its layer what it likes.
class TryFilter : public CanvasTool
{
public:
    explicit TryFilter(QObject* parent)
        : CanvasTool(parent)
    {
    }
    QString toolName() const override { return "Try"; }
    QPixmap toolIcon() const override { return {}; }
    QString uuid() const override { return "try"; }
    QString category() const override { return "Filters"; }
    ActionList toolActions() override { return {}; }
    void setCanvas(PaintChain* canvas) override { m_canvas = canvas; }
    void setup(ToolHandler* handler) override
    {
        handler->registerTool(uuid(), this, false);
        handler->wantDraw(uuid(), this);
    }
    void onActivate() override
    {
        FilterRun filter(this, m_canvas);
        if (filter) run(filter);
    }
    std::function<void(FilterRun&)> run;

private:
    PaintChain* m_canvas = nullptr;
};

#pragma once

#include "tools/CanvasTool.h"

class FilterRun;

/// A change of the selected layer that an entry of the Image menu starts.
class AdjustmentTool : public CanvasTool
{
    Q_OBJECT

public:
    QString toolName() const override { return m_name; }
    QPixmap toolIcon() const override;
    void setup(ToolHandler* handler) override;
    QString category() const override { return "Filters"; }
    ActionList toolActions() override { return m_actions; }
    void onActivate() override;
    void setCanvas(PaintChain* canvas) override { m_canvas = canvas; }

protected:
    /// One that asks first: its entry reads as the name with three dots, and it has a button in the
    /// title bar. `icon` is a key of the style.
    AdjustmentTool(const QString& name, const QString& icon, QObject* parent);
    /// One that works at once.
    AdjustmentTool(const QString& name, const QString& icon, const QString& tip, QObject* parent);
    /// Commits the change, or nothing when the user cancels it.
    virtual void adjust(FilterRun& run) = 0;

private:
    QAction* addAction(const QString& text, const QString& tip, unsigned flags);

    const QString m_name;
    const QString m_icon;
    ActionList m_actions;
    PaintChain* m_canvas = nullptr;
};

#pragma once

#include "tools/CanvasTool.h"

class FilterRun;

/// A change of the selected layer that asks first: an entry in the Image menu and a button in the
/// title bar open its dialog.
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
    /// The entry reads as the name with three dots. `icon` is a key of the style.
    AdjustmentTool(const QString& name, const QString& icon, QObject* parent);
    /// Shows the dialog and commits what the user accepts.
    virtual void adjust(FilterRun& run) = 0;

private:
    const QString m_name;
    const QString m_icon;
    ActionList m_actions;
    PaintChain* m_canvas = nullptr;
};

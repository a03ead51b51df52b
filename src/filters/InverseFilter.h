#pragma once

#include "tools/CanvasTool.h"

/// "Invert Image": makes a negative of the selected layer, at once.
class InverseFilter : public CanvasTool
{
    Q_OBJECT

public:
    static inline const QString UUID = "{79ad37fd-ead3-4f49-9197-cb3bd58012ab}";

    explicit InverseFilter(QObject* parent);

    QString toolName() const override { return tr("Invert Image"); }
    QPixmap toolIcon() const override { return {}; }
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override { return "Filters"; }
    ActionList toolActions() override { return m_actions; }
    void onActivate() override;
    void setCanvas(PaintChain* canvas) override { m_canvas = canvas; }

private:
    PaintChain* m_canvas = nullptr;
    ActionList m_actions;
};

#pragma once

#include "tools/CanvasTool.h"
#include "tools/FiltersPackPreviewTool.h"

class FilterRun;

/// What the tools with the imaging layer's filters have in common: each filter is an action of the
/// Filter menu and an entry of the filters browser.
class GflFilters : public CanvasTool, public FiltersPackPreviewTool
{
    Q_OBJECT

public:
    explicit GflFilters(QObject* parent);

    QString toolName() const override { return tr("Simple GFL filters pack"); }
    QPixmap toolIcon() const override { return {}; }
    void setup(ToolHandler* handler) override;
    QString category() const override { return "Filters"; }
    ActionList toolActions() override { return m_actions; }
    void setCanvas(PaintChain* canvas) override { m_canvas = canvas; }
    void setPreviewCanvas(PaintChain* canvas) override { m_previewCanvas = canvas; }

protected:
    using Filter = std::function<QImage(const QImage&)>;
    using Apply = std::function<void(FilterRun& run)>;

    /// The browser shows the filter with its default settings; `apply` changes the layer, after a
    /// dialog if it needs one.
    void addFilter(const QString& text, const QString& description, const Filter& filter,
                   const Apply& apply);

private:
    void showPreview(const Filter& filter);
    void applyToLayer(const Apply& apply);

    PaintChain* m_canvas = nullptr;
    PaintChain* m_previewCanvas = nullptr;
    ActionList m_actions;
};

#pragma once

#include "graphfilters/KYxFilterRenderer.h"
#include "graphfilters/KyxFilterDialog.h"
#include "tools/CanvasTool.h"
#include "tools/FiltersPackPreviewTool.h"

class FilterRun;

/// Graph filters for the user: it lists those that are installed, shows one on the selected layer,
/// applies it and gets more of them.
class KyxFilterTool : public CanvasTool, public FiltersPackPreviewTool
{
    Q_OBJECT

public:
    static inline const QString UUID = "c1f8f657-aa96-446a-ad55-e32d174baa7b";

    explicit KyxFilterTool(QObject* parent);
    ~KyxFilterTool() override;

    QString toolName() const override { return tr("KYX filters pack"); }
    QPixmap toolIcon() const override { return {}; }
    QString uuid() const override { return UUID; }
    QString category() const override { return "Filters"; }
    void setup(ToolHandler* handler) override;
    ActionList toolActions() override;
    void onDeactivate() override;
    void setCanvas(PaintChain* canvas) override { m_canvas = canvas; }
    void setPreviewCanvas(PaintChain* canvas) override { m_previewCanvas = canvas; }

public slots:
    /// The list of filters to install.
    void showUpdateFiltersDialog();
    /// The same, but without a server only if there is something to install.
    void offerFilters();

signals:
    void filtersListChanged();
    // Messages of scripts.
    void scriptErrorText(const QString& text);
    void scriptDebugText(const QString& text);
    void clearLogs();

private:
    void addAction(unsigned flags, const QString& text, void (KyxFilterTool::*slot)());
    void loadLocal();
    void showFiltersDialog();
    void showEffectsDialog();
    void showInstalled(KyxFilterDialog::Mode mode, const QString& type);
    void onApplyLocalProject();
    void onLoadLocalKyxProject(const QString& path);
    void showPreview(const GraphFilterPtr& filter);
    void showDialog(KyxFilterDialog::Mode mode, const QList<GraphFilterPtr>& filters);
    void apply(FilterRun* run, const GraphFilterPtr& filter, const QRect& area);

    PaintChain* m_canvas = nullptr;
    PaintChain* m_previewCanvas = nullptr;
    KyxLibrary m_library;
    ActionList m_toolActions;
    ActionList m_filterActions;
    KYxFilterRenderer m_renderer;
};

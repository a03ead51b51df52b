#pragma once

#include "filters/FiltersPackPreviewTarget.h"
#include "tools/PaintChain.h"
#include "tools/Tool.h"

#include <QPointer>
#include <QTimer>

class CanvasTool;
class FiltersBrowser;

/// The "Filters Pack" page: it lists the filters of all tools that implement
/// FiltersPackPreviewTool, has them show themselves on a small copy of the canvas, and applies the
/// chosen one.
class FiltersPackTool : public Tool
{
    Q_OBJECT

public:
    static inline const QString UUID = "6ad9c2b5-c941-41a3-9f0e-5ad382400e42";
    static constexpr QSize PreviewSize{128, 128};

    explicit FiltersPackTool(QObject* parent);
    ~FiltersPackTool() override;

    QString toolName() const override { return tr("Filters Pack"); }
    QPixmap toolIcon() const override;
    QString uuid() const override { return UUID; }
    void setup(ToolHandler* handler) override;
    QString category() const override { return "System tools"; }
    WidgetList toolWidgets() override;
    ActionList toolActions() override;

    /// Takes in a tool, which has to implement FiltersPackPreviewTool. reloadFilters() then lists
    /// its actions.
    void loadFilters(CanvasTool* tool);

public slots:
    /// To be called when the actions of a tool have changed.
    void reloadFilters();

signals:
    /// Asks for new filters. The browser offers it once somebody is connected.
    void requestUpdateFilters();

protected:
    void connectNotify(const QMetaMethod& signal) override;

private:
    void previewFilter(QAction* action);
    void applyFilter(QAction* action);
    void onCanvasImageChanged(const QImage& image);
    void showPreview(const QImage& image);

    QPointer<FiltersBrowser> m_browser;
    QPointer<QAction> m_panelAction;
    QPointer<QAction> m_currentAction;
    QList<CanvasTool*> m_filterTools;
    FiltersPackPreviewTarget m_previewTarget;
    PaintChain m_previewChain;
    /// The canvas, made small.
    QImage m_previewSource;
    qint64 m_canvasKey = 0;
    /// One preview for all that changes during one event.
    QTimer m_previewTimer;
};

#pragma once

#include "adjustments/FilterPreview.h"
#include "graphfilters/GraphSource.h"
#include "graphfilters/KyxLibrary.h"

#include <QDialog>
#include <QTimer>

class FilterRun;
class KYxFilterRenderer;
class QBuffer;
class QLabel;
class QListWidget;
class QScrollArea;

/// Shows graph filters on the selected layer, and lets the user choose one and set it. Every change
/// is seen at once on a small copy of the layer. In a pause the whole layer follows, as many
/// filters look different in its real size.
class KyxFilterDialog : public QDialog, private HVNodes::NodeSubscriber
{
    Q_OBJECT

public:
    enum Mode {
        FiltersMode,
        EffectsMode,
        PreviewMode ///< a single filter, without the list
    };

    /// Shows the first filter. The renderer will have the result, or be at it, when the user has
    /// accepted the dialog.
    KyxFilterDialog(Mode mode, const QList<GraphFilterPtr>& filters, const FilterRun& run,
                    KYxFilterRenderer* renderer);
    ~KyxFilterDialog() override;

    const GraphFilterPtr& currentFilter() const { return m_filter; }
    /// The part of the layer that the renderer's result takes the place of.
    QRect area() const { return m_subject->area; }

public slots:
    void accept() override;
    /// The filters get their settings back.
    void reject() override;

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    /// What a filter works on.
    struct Subject
    {
        Subject(const FilterRun& run, const QRect& area);

        const QRect area;
        const FilterPreview preview;
        // What the filter reads: the preview's source, and the area itself.
        const GraphSource small;
        const GraphSource whole;
    };

    void notify(HVNodes::Node* node, Event event) override;
    void showFilter(const GraphFilterPtr& filter);
    void showSettings();
    void updatePreview();
    void renderLayer();
    void showLayer();
    void showText(const QString& text);

    QListWidget* m_list;
    QLabel* m_preview;
    QScrollArea* m_settings;
    const FilterRun& m_run;
    std::unique_ptr<const Subject> m_subject;
    KYxFilterRenderer* m_renderer;
    GraphFilterPtr m_filter;
    /// What the nodes were set to before the user changed them.
    std::map<HVNodes::Node*, std::unique_ptr<QBuffer>> m_before;
    /// One preview for all that changes during one event.
    QTimer m_refresh;
    QTimer m_pause;
};

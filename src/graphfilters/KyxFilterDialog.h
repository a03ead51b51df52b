#pragma once

#include "documents/FilterPreview.h"
#include "graphfilters/KyxLibrary.h"

#include <QDialog>
#include <QTimer>

class FilterRun;
class QLabel;
class QListWidget;
class QScrollArea;

/// Shows graph filters on the selected layer, and lets the user choose one and set it.
class KyxFilterDialog : public QDialog, private HVNodes::NodeSubscriber
{
    Q_OBJECT

public:
    enum Mode {
        FiltersMode,
        EffectsMode,
        PreviewMode ///< a single filter, without the list
    };

    /// Shows the first filter.
    KyxFilterDialog(Mode mode, const QList<GraphFilterPtr>& filters, const FilterRun& run);
    ~KyxFilterDialog() override;

    GraphFilterPtr currentFilter() const { return m_filter; }

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    void notify(HVNodes::Node* node, Event event) override;
    void showFilter(const GraphFilterPtr& filter);
    void showSettings();
    void updatePreview();

    QListWidget* m_list;
    QLabel* m_preview;
    QScrollArea* m_settings;
    const FilterPreview m_source;
    GraphFilterPtr m_filter;
    /// One preview for all that changes during one event.
    QTimer m_refresh;
};

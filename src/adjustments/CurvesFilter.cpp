#include "adjustments/CurvesFilter.h"

#include "adjustments/CurvesDialog.h"
#include "adjustments/FilterRun.h"

CurvesFilter::CurvesFilter(QObject* parent)
    : AdjustmentTool(tr("Curves"), "curves_icon", parent)
{
}

void CurvesFilter::adjust(FilterRun& run)
{
    CurvesDialog dialog(toolName(), run);
    if (dialog.exec() != QDialog::Accepted) return;
    run.apply([&](const QImage& source) { return dialog.changed(source); });
}

#include "filters/CurvesFilter.h"

#include "adjustments/FilterRun.h"
#include "filters/CurvesDialog.h"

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

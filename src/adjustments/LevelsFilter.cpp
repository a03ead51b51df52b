#include "adjustments/LevelsFilter.h"

#include "adjustments/FilterRun.h"
#include "adjustments/LevelsDialog.h"

LevelsFilter::LevelsFilter(QObject* parent)
    : AdjustmentTool(tr("Levels"), "levels_icon", parent)
{
}

void LevelsFilter::adjust(FilterRun& run)
{
    LevelsDialog dialog(toolName(), run);
    if (dialog.exec() != QDialog::Accepted) return;
    run.apply([&](const QImage& source) { return dialog.changed(source); });
}

#include "adjustments/HSVControllerTool.h"

#include "adjustments/CalcHSVImage.h"
#include "adjustments/ColorControllerSettings.h"
#include "adjustments/FilterRun.h"
#include "adjustments/ImagePreview.h"

HSVControllerTool::HSVControllerTool(QObject* parent)
    : AdjustmentTool(tr("Hue/Saturation"), "hsv_filter", parent)
{
}

void HSVControllerTool::adjust(FilterRun& run)
{
    ColorControllerSettings dialog(
        toolName(),
        {{"Saturation", tr("Saturation")}, {"Value", tr("Value")}, {"Contrast", tr("Contrast")}},
        run.overview(ImagePreview::SIZE),
        [](const QImage& image, const QList<double>& values, Filters::TYPE_CHANGE type) {
            return CalcHSVImage::adjusted(image, {values[0], values[1], values[2]}, type);
        });
    // The first letter is a Cyrillic one.
    dialog.setResetTip(tr("Сancels the change in the color image components"));
    if (dialog.exec() != QDialog::Accepted) return;
    run.apply([&](const QImage& source) { return dialog.changed(source); });
}

#include "adjustments/RGBControllerTool.h"

#include "adjustments/CalcRGBImage.h"
#include "adjustments/ColorControllerSettings.h"
#include "adjustments/FilterRun.h"
#include "adjustments/ImagePreview.h"

RGBControllerTool::RGBControllerTool(QObject* parent)
    : AdjustmentTool(tr("Color Balance"), "rgb_filter", parent)
{
}

void RGBControllerTool::adjust(FilterRun& run)
{
    ColorControllerSettings dialog(
        toolName(),
        {{"red", tr("Red")}, {"green", tr("Green")}, {"blue", tr("Blue")}, {"alpha", tr("Alpha")}},
        run.overview(ImagePreview::SIZE),
        [](const QImage& image, const QList<double>& values, Filters::TYPE_CHANGE type) {
            return CalcRGBImage::calcImage(image, {values[0], values[1], values[2], values[3]},
                                           type);
        });
    if (dialog.exec() != QDialog::Accepted) return;
    run.apply([&](const QImage& source) { return dialog.changed(source); });
}

#include "filters/InverseFilter.h"

#include "adjustments/FilterRun.h"
#include "hv_utils/hvu_image.h"

InverseFilter::InverseFilter(QObject* parent)
    : AdjustmentTool(tr("Invert Image"), {}, tr("Inverse Filter"), parent)
{
}

/// With colours multiplied by alpha, full strength is the alpha.
static QRgb inverted(QRgb pixel)
{
    const QRgb alpha = pixel >> 24;
    return (alpha << 24) | (alpha * 0x010101 - (pixel & 0xffffff));
}

void InverseFilter::adjust(FilterRun& run)
{
    run.apply([](const QImage& source) { return HVUtils::mapPixels(source, inverted); });
}

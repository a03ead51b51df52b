#include "filters/MonochromeFilter.h"

#include "adjustments/FilterRun.h"
#include "hv_utils/hvu_image.h"

MonochromeFilter::MonochromeFilter(QObject* parent)
    : AdjustmentTool(tr("To Grayscale"), "mono_icon", tr("Monochrome Filter"), parent)
{
}

/// Works on colours multiplied by alpha as well, since it is a plain sum. Rounds a 16-bit grey.
static QRgb toGrey(QRgb pixel)
{
    const uint sum = 299 * uint(qRed(pixel)) + 587 * uint(qGreen(pixel)) + 114 * uint(qBlue(pixel));
    const uint grey = (257 * sum + 500) / 1000 + 128;
    return (pixel & 0xff000000) | ((grey - (grey >> 8)) >> 8) * 0x010101;
}

QImage MonochromeFilter::convertImage(const QImage& image)
{
    return HVUtils::mapPixels(image, toGrey);
}

void MonochromeFilter::adjust(FilterRun& run)
{
    run.apply(convertImage);
}

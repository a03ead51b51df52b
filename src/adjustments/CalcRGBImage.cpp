#include "adjustments/CalcRGBImage.h"

#include "hv_utils/hvu_image.h"

QImage CalcRGBImage::calcImage(const QImage& image, const RGBValues& values,
                               Filters::TYPE_CHANGE type)
{
    const Filters::ChangeTable red = Filters::changeTable(values.red, type);
    const Filters::ChangeTable green = Filters::changeTable(values.green, type);
    const Filters::ChangeTable blue = Filters::changeTable(values.blue, type);
    const Filters::ChangeTable alpha = Filters::changeTable(values.alpha, type);
    return HVUtils::mapPixels(image, [&](QRgb pixel) {
        const QRgb color = qUnpremultiply(pixel);
        return qPremultiply(qRgba(red[qRed(color)], green[qGreen(color)], blue[qBlue(color)],
                                  alpha[qAlpha(color)]));
    });
}

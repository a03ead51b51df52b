#include "adjustments/HistogramThread.h"

#include "hv_utils/hvu_image.h"

void HistogramThread::buildHistogram(const QImage& image)
{
    stopProcessing();
    m_image = image;
    start();
}

void HistogramThread::stopProcessing()
{
    requestInterruption();
    wait();
}

void HistogramThread::run()
{
    // Rows enough to be worth a look at the request, few enough for a short wait.
    constexpr int BAND_HEIGHT = 64;
    const QImage image = std::exchange(m_image, {});
    Histogram histogram;
    for (int top = 0; top < image.height(); top += BAND_HEIGHT) {
        if (isInterruptionRequested()) return;
        const int height = std::min(BAND_HEIGHT, image.height() - top);
        histogram.update(HVUtils::rowsOf(image, top, height));
    }
    if (!image.isNull()) emit histogramFinished(histogram);
}

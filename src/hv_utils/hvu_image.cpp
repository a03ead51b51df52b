#include "hv_utils/hvu_image.h"

#include <QRect>
#include <QSemaphore>
#include <QThreadPool>

#include <atomic>

QImage HVUtils::transparentImage(const QSize& size)
{
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    return image;
}

void HVUtils::drawInBands(QImage* target, const QRect& area, int bandHeight,
                          const std::function<void(QImage* band, int top)>& draw)
{
    const qsizetype step = target->bytesPerLine();
    uchar* const first =
        target->bits() + area.top() * step + area.left() * qsizetype(target->depth() / 8);
    std::atomic<int> next = 0;
    const auto drawBands = [&] {
        for (int top; (top = next.fetch_add(bandHeight)) < area.height();) {
            QImage band(first + top * step, area.width(), std::min(bandHeight, area.height() - top),
                        step, target->format());
            draw(&band, top);
        }
    };

    // This thread takes part, so the work gets done even when all others are busy.
    QThreadPool* const pool = QThreadPool::globalInstance();
    const int bands = (area.height() + bandHeight - 1) / bandHeight;
    QSemaphore finished;
    int helpers = 0;
    while (helpers < std::min(bands, pool->maxThreadCount()) - 1 && pool->tryStart([&] {
        drawBands();
        finished.release();
    }))
        ++helpers;
    drawBands();
    finished.acquire(helpers);
}

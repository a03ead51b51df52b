#include "hv_utils/hvu_parallel.h"
#include "imaging/Encoders.h"
#include "imaging/WebpTags.h"

#include <QtEndian>

#include <atomic>
#include <cmath>
#include <new>

#include <webp/encode.h>

namespace imaging {

namespace {

struct Job
{
    QByteArray file;
    const HVUtils::Progress& progress;
};

int append(const uint8_t* data, size_t size, const WebPPicture* picture)
{
    static_cast<Job*>(picture->custom_ptr)
        ->file.append(reinterpret_cast<const char*>(data), qsizetype(size));
    return 1;
}

int report(int percent, const WebPPicture* picture)
{
    const HVUtils::Progress& progress = static_cast<Job*>(picture->user_data)->progress;
    if (progress) progress(percent);
    return 1;
}

WebPConfig configuration(int quality)
{
    WebPConfig config;
    WebPConfigInit(&config);
    constexpr int BEST = 100;
    // Means the effort then.
    constexpr int DEFAULT_EFFORT = 70;
    config.lossless = quality >= BEST;
    config.quality = float(config.lossless ? DEFAULT_EFFORT : quality);
    config.alpha_quality = int(config.quality);
    config.thread_level = 1;
    return config;
}

/// How many bytes tell the way in which each block of 16 x 16 pixels is predicted, judged by some
/// of them all over the picture.
double predictionSize(const WebPPicture& picture, const WebPConfig& config)
{
    constexpr int ROWS = 32;
    constexpr int ONE_OF = 32;
    const int width = picture.width / 2;
    const int count = qMax(1, 2 * picture.height / (ROWS * ONE_OF));
    std::atomic<int> size = 0;
    HVUtils::inParallel(count, [&](int i) {
        WebPPicture sample;
        WebPPictureInit(&sample);
        const int middle = (2 * i + 1) * picture.height / (2 * count);
        WebPPictureView(&picture, i % 2 * width, middle - ROWS / 2, width, ROWS, &sample);
        WebPAuxStats stats = {};
        sample.stats = &stats;
        sample.writer = [](const uint8_t*, size_t, const WebPPicture*) { return 1; };
        sample.progress_hook = nullptr;
        WebPEncode(&config, &sample);
        WebPPictureFree(&sample);
        size += stats.header_bytes[1];
    });
    return 2.0 * size * picture.height / (count * ROWS);
}

/// Has blocks predicted as finely as the file has room to say it. Otherwise the encoder would start
/// over with less, up to three times.
void limitPrediction(const WebPPicture& picture, WebPConfig* config)
{
    constexpr double ROOM = 512 * 1024;
    constexpr double MOST_FOR_A_BLOCK = 32;
    const double most = picture.width / 16.0 * picture.height / 16.0 * MOST_FOR_A_BLOCK;
    // The other blocks may need a little more than the samples.
    if (most <= ROOM || predictionSize(picture, *config) < 0.9 * ROOM) return;
    // What a block may need at most falls with the square of what is left to it.
    config->partition_limit = int(std::ceil(100 - 100 * std::sqrt(ROOM / most)));
}

} // namespace

QByteArray encodeWebp(const GFL_BITMAP& bitmap, const SaveOptions& options)
{
    Job job{{}, options.progress};
    WebPPicture picture;
    WebPPictureInit(&picture);
    picture.use_argb = 1;
    picture.width = bitmap.width;
    picture.height = bitmap.height;
    picture.writer = append;
    picture.custom_ptr = &job;
    picture.progress_hook = report;
    picture.user_data = &job;
    WebPConfig config = configuration(options.quality);
    bool isWritten = WebPPictureAlloc(&picture);
    if (isWritten) {
        for (int y = 0; y < bitmap.height; ++y)
            qFromBigEndian<quint32>(bitmap.row(y), bitmap.width,
                                    picture.argb + qsizetype(y) * picture.argb_stride);
        if (!config.lossless) limitPrediction(picture, &config);
        isWritten = WebPEncode(&config, &picture);
    }
    WebPPictureFree(&picture);
    // The library doesn't always say that there was no memory, but names all other errors.
    if (!isWritten && picture.error_code <= VP8_ENC_ERROR_BITSTREAM_OUT_OF_MEMORY)
        throw std::bad_alloc();
    return isWritten ? withResolution(job.file, bitmap, options.dpi) : QByteArray();
}

} // namespace imaging

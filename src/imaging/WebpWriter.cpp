#include "imaging/Encoders.h"
#include "imaging/WebpTags.h"

#include <QtEndian>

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
    // The encoder would start over, up to three times, when the detail of a picture doesn't fit
    // into a part of the file.
    config.partition_limit = 100;
    config.thread_level = 1;
    return config;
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
    const WebPConfig config = configuration(options.quality);
    bool isWritten = WebPPictureAlloc(&picture);
    if (isWritten) {
        for (int y = 0; y < bitmap.height; ++y)
            qFromBigEndian<quint32>(bitmap.row(y), bitmap.width,
                                    picture.argb + qsizetype(y) * picture.argb_stride);
        isWritten = WebPEncode(&config, &picture);
    }
    WebPPictureFree(&picture);
    return isWritten ? withResolution(job.file, bitmap, options.dpi) : QByteArray();
}

} // namespace imaging

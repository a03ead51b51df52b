/*
 * Times the reading, writing, converting and filtering of a photo through GflAdapter and the
 * imaging filters. Benchmarks whose names begin with Bare do comparable work directly with
 * OpenImageIO or OpenCV and give the figures to compare with. All share one generated photo and
 * one JPEG file of it, both made on first use and kept until the program ends. Further files are
 * named after that JPEG and so land in the same temporary folder.
 */
#include "app/PaintTool.h"
#include "files/GflAdapter.h"
#include "imaging/Filters.h"

#include <OpenImageIO/imageio.h>
#include <benchmark/benchmark.h>
#include <opencv2/imgproc.hpp>

#include <QImage>
#include <QRandomGenerator>
#include <QTemporaryDir>

namespace {

constexpr QSize PHOTO_SIZE(4000, 3000);

/// Slopes of colour with a little noise, as photos have.
const QImage& photo()
{
    static const QImage image = [] {
        QImage result(PHOTO_SIZE, QImage::Format_RGB32);
        QRandomGenerator random(1);
        for (int y = 0; y < result.height(); ++y) {
            auto* row = reinterpret_cast<QRgb*>(result.scanLine(y));
            for (int x = 0; x < result.width(); ++x) {
                const int noise = int(random.generate() & 15);
                // The same noise goes to all three channels, so it changes brightness more than
                // colour. The largest values are 235 + 15, 230 + 15 and 199 + 15, so none runs
                // over 255.
                row[x] = qRgb(x / 17 + noise, y / 13 + noise, (x * y / 50000) % 200 + noise);
            }
        }
        return result;
    }();
    return image;
}

const QString& photoFile()
{
    // Declared before the file name, whose initialiser needs it. Being static, it keeps the folder
    // until the program ends and then removes it.
    static const QTemporaryDir folder;
    static const QString file = [] {
        const QString name = folder.filePath("photo.jpg");
        GflAdapter().writeImage(photo(), name, {}, 300);
        return name;
    }();
    return file;
}

void BareDecode(benchmark::State& state)
{
    const std::string file = photoFile().toStdString();
    // Three bytes for each pixel, 36000000 in all, matching the three 8-bit channels requested
    // below. Allocated once, so that the loop measures no allocation of it.
    std::vector<uchar> pixels(size_t(PHOTO_SIZE.width()) * size_t(PHOTO_SIZE.height()) * 3);
    for (auto _ : state)
        OIIO::ImageInput::open(file)->read_image(0, 0, 0, 3, OIIO::TypeDesc::UINT8, pixels.data());
}
BENCHMARK(BareDecode)->Unit(benchmark::kMillisecond);

void ReadPhoto(benchmark::State& state)
{
    GflAdapter adapter;
    for (auto _ : state) {
        adapter.checkSize(photoFile());
        adapter.dpi(photoFile());
        benchmark::DoNotOptimize(adapter.readImage(photoFile(), {}));
    }
}
BENCHMARK(ReadPhoto)->Unit(benchmark::kMillisecond);

void ReadDeepPicture(benchmark::State& state)
{
    const QString file = photoFile() + "-deep.tif";
    // A row takes 4000 * 3 = 12000 bytes, a multiple of four, so QImage adds no padding. The
    // writing below relies on that, since it passes no row stride.
    const QImage image = photo().convertToFormat(QImage::Format_RGB888);
    const auto output = OIIO::ImageOutput::create("tiff");
    output->open(file.toStdString(), {image.width(), image.height(), 3, OIIO::TypeDesc::UINT16});
    // The buffer has 8 bits per channel and the file 16; OpenImageIO converts while writing.
    output->write_image(OIIO::TypeDesc::UINT8, image.constBits());
    output->close();
    GflAdapter adapter;
    for (auto _ : state)
        if (adapter.readImage(file, {}).isEmpty()) state.SkipWithError("not read");
    QFile::remove(file);
}
BENCHMARK(ReadDeepPicture)->Unit(benchmark::kMillisecond);

/// From the file to a document on the canvas.
void OpenPhoto(benchmark::State& state)
{
    PaintTool host(nullptr);
    for (auto _ : state) {
        host.openPicture(photoFile());
        state.PauseTiming();
        host.removeDocument(host.currentDocumentId());
        // No event loop runs between the passes, so objects marked for later deletion would pile
        // up without this.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        state.ResumeTiming();
    }
}
BENCHMARK(OpenPhoto)->Unit(benchmark::kMillisecond);

void BareEncode(benchmark::State& state)
{
    const QImage image = photo().convertToFormat(QImage::Format_RGB888);
    const std::string file = photoFile().toStdString() + "-bare.jpg";
    OIIO::ImageSpec spec(image.width(), image.height(), 3, OIIO::TypeDesc::UINT8);
    spec.attribute("compression", "jpeg:90");
    spec.attribute("jpeg:subsampling", "4:4:4");
    for (auto _ : state) {
        // A new writer for each pass, which writes over the same file.
        const auto output = OIIO::ImageOutput::create("jpeg");
        output->open(file, spec);
        output->write_image(OIIO::TypeDesc::UINT8, image.constBits());
        output->close();
    }
}
BENCHMARK(BareEncode)->Unit(benchmark::kMillisecond);

void WritePhoto(benchmark::State& state, const char* suffix)
{
    GflAdapter adapter;
    // The suffix is added to the full name, as in photo.jpg.png. Even the jpg case writes
    // photo.jpg.jpg and leaves the shared source file alone.
    const QString file = photoFile() + "." + suffix;
    for (auto _ : state)
        if (!adapter.writeImage(photo(), file, {}, 300)) state.SkipWithError("not written");
    QFile::remove(file);
}
BENCHMARK_CAPTURE(WritePhoto, jpg, "jpg")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(WritePhoto, png, "png")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(WritePhoto, tif, "tif")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(WritePhoto, webp, "webp")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(WritePhoto, gif, "gif")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(WritePhoto, pdf, "pdf")->Unit(benchmark::kMillisecond);

void ConvertToBitmapAndBack(benchmark::State& state)
{
    GflAdapter adapter;
    for (auto _ : state) {
        GFL_BITMAP* bitmap = adapter.imageToBitmap(photo());
        benchmark::DoNotOptimize(adapter.bitmapToImage(bitmap));
        // The bitmap belongs to the caller and is freed in each pass, so memory does not grow with
        // the passes.
        GflAdapter::freeBitmap(bitmap);
    }
}
BENCHMARK(ConvertToBitmapAndBack)->Unit(benchmark::kMillisecond);

void BareGaussianBlur(benchmark::State& state)
{
    QImage image = photo();
    // The matrix only refers to the pixels, so the image has to outlive it. Calling bits()
    // detaches the image from the shared photo first.
    cv::Mat source(image.height(), image.width(), CV_8UC4, image.bits(),
                   size_t(image.bytesPerLine()));
    for (auto _ : state) {
        cv::Mat result;
        // With an empty kernel size OpenCV derives it from the sigma of 6.
        cv::GaussianBlur(source, result, {}, 6, 6, cv::BORDER_REPLICATE);
    }
}
BENCHMARK(BareGaussianBlur)->Unit(benchmark::kMillisecond);

// Indexed by the same number that is cast to imaging::Filter, so the order has to follow that
// enumeration. The 18 names match the range 0 to 17 registered below.
constexpr const char* FILTER_NAMES[] = {
    "GaussianBlur",  "Blur",       "Soften",     "Average",   "ReduceNoise",      "EmbossMore",
    "Emboss",        "EdgeHeavy",  "EdgeMedium", "EdgeLight", "FocusRestoration", "EnhanceFocus",
    "EnhanceDetail", "AutoLevels", "Equalize",   "Normalize", "LogCorrection",    "AutoContrast"};

void ApplyFilter(benchmark::State& state)
{
    GflAdapter adapter;
    GFL_BITMAP* bitmap = adapter.imageToBitmap(photo());
    if (state.range(1)) bitmap->data[0] = 0;
    // The same bitmap goes in each time, so whatever one pass changes is the input of the next.
    for (auto _ : state) imaging::apply(imaging::Filter(state.range(0)), bitmap, 12);
    GflAdapter::freeBitmap(bitmap);
    state.SetLabel(FILTER_NAMES[state.range(0)] +
                   std::string(state.range(1) ? ", transparency" : ""));
}
// 18 filters, each with and without the changed first byte, make 36 runs.
BENCHMARK(ApplyFilter)
    ->ArgsProduct({benchmark::CreateDenseRange(0, 17, 1), {0, 1}})
    ->Unit(benchmark::kMillisecond);

} // namespace

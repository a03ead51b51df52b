#include "hv_utils/AutoCrop.h"
#include "hv_utils/FloodFill.h"
#include "hv_utils/MarchingSquares.h"

#include <QRandomGenerator>

#include <benchmark/benchmark.h>

#include <cstring>

namespace {

/// A bright sky with the noise of a camera over dark land, 12 megapixels.
const QImage& photo()
{
    static const QImage picture = [] {
        QImage image(4000, 3000, QImage::Format_ARGB32);
        QRandomGenerator random(1);
        for (int y = 0; y < image.height(); ++y) {
            QRgb* row = reinterpret_cast<QRgb*>(image.scanLine(y));
            for (int x = 0; x < image.width(); ++x) {
                const int light = (y < 1500 + 300 * std::sin(x / 300.0) ? 180 : 60) +
                                  int((random.generate() & 15) + (random.generate() & 15));
                row[x] = qRgb(light, light, std::min(light + 30, 255));
            }
        }
        return image;
    }();
    return picture;
}

void BM_CopyPhoto(benchmark::State& state)
{
    std::vector<uchar> copy(photo().sizeInBytes());
    for (auto _ : state) {
        std::memcpy(copy.data(), photo().constBits(), copy.size());
        benchmark::ClobberMemory();
    }
}
BENCHMARK(BM_CopyPhoto)->Unit(benchmark::kMillisecond);

void BM_FillSky(benchmark::State& state)
{
    for (auto _ : state) {
        FloodFill fill(photo(), int(state.range(0)));
        fill.buildMask({2000, 100}, 0xffffffff);
        benchmark::DoNotOptimize(fill.countPoints());
    }
}
BENCHMARK(BM_FillSky)->Arg(12)->Arg(40)->Unit(benchmark::kMillisecond);

void BM_WandOnSky(benchmark::State& state)
{
    MarchingSquares matcher(photo().pixel(2000, 100),
                            MarchingSquares::ColorMatching(state.range(0)), 0);
    matcher.threshold = int(state.range(1));
    for (auto _ : state)
        benchmark::DoNotOptimize(MarchingSquares::buildPath(photo(), {2000, 100}, matcher));
}
BENCHMARK(BM_WandOnSky)
    ->Args({MarchingSquares::Rgba, 12})
    ->Args({MarchingSquares::Rgba, 40})
    ->Args({MarchingSquares::Hsv, 40})
    ->Unit(benchmark::kMillisecond);

void BM_CropLayer(benchmark::State& state)
{
    QImage image(4000, 3000, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    if (state.range(0)) image.setPixel(2000, 1500, 0xff000000);
    for (auto _ : state) benchmark::DoNotOptimize(AutoCrop::calculateCropFromAlpha(image, 0));
}
BENCHMARK(BM_CropLayer)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

} // namespace

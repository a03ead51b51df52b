#include <benchmark/benchmark.h>

#include "PhotoWindow.h"
#include "tools/transform/CropTool.h"

namespace {

/// One move of the hand while the rectangle is spanned, until the window is repainted.
void cropMove(benchmark::State& state)
{
    PhotoWindow photo(10, int(state.range(0)));
    photo.activate(CropTool::UUID);
    photo.press();
    int step = 0;
    for (auto _ : state) photo.move(PhotoWindow::way(++step));
    photo.release();
}
BENCHMARK(cropMove)->ArgName("zoom")->Arg(25)->Arg(100)->Unit(benchmark::kMillisecond);

/// Ten layers of 12 megapixels lose a narrow border.
void crop(benchmark::State& state)
{
    PhotoWindow photo(10);
    for (auto _ : state) {
        state.PauseTiming();
        photo.activate(CropTool::UUID);
        photo.press({5, 5});
        photo.move({990, 740});
        photo.release({990, 740});
        state.ResumeTiming();
        photo->tool<CropTool>()->apply();
        photo.repaint();
        state.PauseTiming();
        photo.undo();
        state.ResumeTiming();
    }
}
BENCHMARK(crop)->UseRealTime()->Unit(benchmark::kMillisecond);

/// What cropping is measured by: the pixels of ten such layers, copied once.
void copyLayers(benchmark::State& state)
{
    QList<QImage> layers;
    for (int i = 0; i < 10; ++i) {
        layers.append(QImage(PhotoWindow::PHOTO, QImage::Format_ARGB32_Premultiplied));
        layers.last().fill(i);
    }
    for (auto _ : state) {
        QList<QImage> copies;
        for (const QImage& layer : layers) copies.append(layer.copy());
        benchmark::DoNotOptimize(copies);
    }
}
BENCHMARK(copyLayers)->UseRealTime()->Unit(benchmark::kMillisecond);

} // namespace

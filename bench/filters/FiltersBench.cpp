#include "Photo.h"
#include "PhotoWindow.h"
#include "TryFilter.h"
#include "adjustments/CalcHSVImage.h"
#include "adjustments/HistogramTool.h"
#include "files/GflAdapter.h"
#include "filters/FiltersPackTool.h"
#include "filters/InverseFilter.h"
#include "filters/MonochromeFilter.h"
#include "tools/paint/BrushTool.h"

#include <benchmark/benchmark.h>
#include <opencv2/imgproc.hpp>

namespace {

/// From the menu to the new picture on screen.
void filterLayer(benchmark::State& state, const QString& uuid)
{
    PhotoWindow window(1);
    // What every filter costs beside its own work.
    window->createTool<TryFilter>()->run = [](FilterRun& run) { run.commit(run.source().copy()); };
    Tool* filter = window->toolsMap().value(uuid);
    for (auto _ : state) {
        filter->activateInStack();
        window.repaint();
        state.PauseTiming();
        window.undo();
        state.ResumeTiming();
    }
}

/// What the way through HSV costs at least.
void bareHsvThereAndBack(benchmark::State& state)
{
    const QImage image = photo(PhotoWindow::PHOTO).convertToFormat(QImage::Format_RGB888);
    const cv::Mat source(image.height(), image.width(), CV_8UC3, const_cast<uchar*>(image.bits()),
                         size_t(image.bytesPerLine()));
    cv::Mat hsv;
    cv::Mat result;
    for (auto _ : state) {
        cv::cvtColor(source, hsv, cv::COLOR_RGB2HSV);
        cv::cvtColor(hsv, result, cv::COLOR_HSV2RGB);
        benchmark::DoNotOptimize(result.data);
    }
}

void changeSaturation(benchmark::State& state)
{
    const QImage image = photo(PhotoWindow::PHOTO);
    for (auto _ : state)
        benchmark::DoNotOptimize(
            CalcHSVImage::adjusted(image, {40, 0, double(state.range(0))}, Filters::Add));
}

void libraryFilter(benchmark::State& state, QImage (*filter)(const QImage&))
{
    const QImage image = photo(PhotoWindow::PHOTO);
    for (auto _ : state) benchmark::DoNotOptimize(filter(image));
}

void gaussianBlur(benchmark::State& state)
{
    const QImage image = photo(PhotoWindow::PHOTO);
    for (auto _ : state) benchmark::DoNotOptimize(GflAdapter::gaussianBlur(image, 12));
}

/// A move of the strength's slider.
void blurPreview(benchmark::State& state)
{
    const FilterPreview preview(photo(PhotoWindow::PHOTO).copy(0, 0, 420, 420), {},
                                QRect(50, 50, 320, 320));
    int step = 0;
    for (auto _ : state) {
        const QImage filtered = GflAdapter::gaussianBlur(preview.source(), 1 + step++ % 25);
        benchmark::DoNotOptimize(QPixmap::fromImage(preview.result(filtered)));
    }
}

/// With the pages of filters and histogram open (1) or closed (0).
void endOfStroke(benchmark::State& state)
{
    PhotoWindow window(1);
    for (const QString& page : {FiltersPackTool::UUID, HistogramTool::UUID})
        for (const auto& [flags, action] : window->toolsMap().value(page)->toolActions())
            if (action->isChecked() != bool(state.range(0))) action->trigger();
    window.repaint();
    window.activate(BrushTool::UUID);
    for (auto _ : state) {
        state.PauseTiming();
        window.press();
        for (int step = 0; step < 10; ++step) window.move(PhotoWindow::way(step));
        state.ResumeTiming();
        window.release(PhotoWindow::way(10));
        QApplication::processEvents();
    }
}

} // namespace

BENCHMARK_CAPTURE(filterLayer, plainCopy, "try")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(filterLayer, invert, InverseFilter::UUID)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(filterLayer, grayscale, MonochromeFilter::UUID)->Unit(benchmark::kMillisecond);
BENCHMARK(changeSaturation)->ArgName("contrast")->Arg(0)->Arg(40)->Unit(benchmark::kMillisecond);
BENCHMARK(bareHsvThereAndBack)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(libraryFilter, autoContrast, &GflAdapter::autoContrast)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(libraryFilter, equalize, &GflAdapter::equalize)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(libraryFilter, enhanceFocus, &GflAdapter::enchanceFocus)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(libraryFilter, edges, &GflAdapter::edgeDetectionHeavy)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(libraryFilter, reduceNoise, &GflAdapter::reduceNoise)
    ->Unit(benchmark::kMillisecond);
BENCHMARK(gaussianBlur)->Unit(benchmark::kMillisecond);
BENCHMARK(blurPreview)->Unit(benchmark::kMillisecond);
BENCHMARK(endOfStroke)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

#include "Photo.h"
#include "PhotoWindow.h"
#include "TryFilter.h"
#include "adjustments/CalcHSVImage.h"
#include "adjustments/HSVControllerTool.h"
#include "adjustments/HistogramTool.h"
#include "adjustments/RGBControllerTool.h"
#include "files/GflAdapter.h"
#include "filters/FiltersPackTool.h"
#include "filters/InverseFilter.h"
#include "filters/MonochromeFilter.h"
#include "tools/paint/BrushTool.h"

#include <benchmark/benchmark.h>
#include <opencv2/imgproc.hpp>

#include <QDialog>
#include <QDoubleSpinBox>
#include <QElapsedTimer>
#include <QSlider>
#include <QTimer>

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

/// From OK in an adjustment's dialog to the new picture on screen.
void acceptAdjustment(benchmark::State& state, const QString& uuid, const char* number)
{
    PhotoWindow window(1);
    Tool* tool = window->toolsMap().value(uuid);
    for (auto _ : state) {
        QElapsedTimer timer;
        QTimer::singleShot(0, qApp, [&] {
            auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
            dialog->findChild<QDoubleSpinBox*>(number)->setValue(40);
            timer.start();
            dialog->accept();
        });
        tool->activateInStack();
        window.repaint();
        state.SetIterationTime(double(timer.nsecsElapsed()) / 1e9);
        window.undo();
    }
}

/// From a slider's move to the new preview on screen.
void moveSlider(benchmark::State& state, const QString& uuid, const char* name)
{
    PhotoWindow window(1);
    QTimer::singleShot(0, qApp, [&] {
        QWidget* dialog = QApplication::activeModalWidget();
        auto* slider = dialog->findChild<QSlider*>(name);
        for (auto _ : state) {
            slider->setValue(slider->value() < 200 ? slider->value() + 1 : -200);
            dialog->grab();
        }
        dialog->close();
    });
    window->toolsMap().value(uuid)->activateInStack();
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

void libraryFilter(benchmark::State& state, QImage (GflAdapter::*filter)(const QImage&))
{
    const QImage image = photo(PhotoWindow::PHOTO);
    GflAdapter adapter;
    for (auto _ : state) benchmark::DoNotOptimize((adapter.*filter)(image));
}

void gaussianBlur(benchmark::State& state)
{
    const QImage image = photo(PhotoWindow::PHOTO);
    GflAdapter adapter;
    for (auto _ : state) benchmark::DoNotOptimize(adapter.gaussianBlur(image, 12));
}

/// A move of the strength's slider.
void blurPreview(benchmark::State& state)
{
    const FilterPreview preview(photo(PhotoWindow::PHOTO).copy(0, 0, 420, 420), {},
                                QRect(0, 0, 420, 420), QRect(50, 50, 320, 320));
    GflAdapter adapter;
    int step = 0;
    for (auto _ : state) {
        const QImage filtered = adapter.gaussianBlur(preview.source(), 1 + step++ % 25);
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
BENCHMARK_CAPTURE(acceptAdjustment, colorBalance, RGBControllerTool::UUID, "redSpinBox")
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(acceptAdjustment, hueSaturation, HSVControllerTool::UUID, "SaturationSpinBox")
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(moveSlider, colorBalance, RGBControllerTool::UUID, "redSlider")
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(moveSlider, hueSaturation, HSVControllerTool::UUID, "SaturationSlider")
    ->Unit(benchmark::kMillisecond);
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

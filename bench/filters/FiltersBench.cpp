#include "PhotoWindow.h"
#include "canvas/ToolHandler.h"
#include "documents/FilterRun.h"
#include "filters/FiltersPackTool.h"
#include "filters/GflAdapter.h"
#include "filters/InverseFilter.h"
#include "filters/MonochromeFilter.h"
#include "tools/paint/BrushTool.h"

#include <benchmark/benchmark.h>

namespace {

/// Writes the layer as it is: what every filter costs beside its own work.
class PlainCopy : public CanvasTool
{
public:
    using CanvasTool::CanvasTool;
    QString toolName() const override { return "Copy"; }
    QPixmap toolIcon() const override { return {}; }
    QString uuid() const override { return "copy"; }
    QString category() const override { return "Filters"; }
    ActionList toolActions() override { return {}; }
    void setCanvas(PaintChain* canvas) override { m_canvas = canvas; }
    void setup(ToolHandler* handler) override
    {
        handler->registerTool(uuid(), this, false);
        handler->wantDraw(uuid(), this);
    }
    void onActivate() override
    {
        FilterRun run(this, m_canvas);
        run.commit(run.source().copy());
    }

private:
    PaintChain* m_canvas = nullptr;
};

/// From the menu to the new picture on screen.
void filterLayer(benchmark::State& state, const QString& uuid)
{
    PhotoWindow window(1);
    window->createTool<PlainCopy>();
    Tool* filter = window->toolsMap().value(uuid);
    for (auto _ : state) {
        filter->activateInStack();
        window.repaint();
        state.PauseTiming();
        window.undo();
        state.ResumeTiming();
    }
}

QImage photo()
{
    QImage image(PhotoWindow::PHOTO, QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < image.height(); ++y) {
        auto* row = reinterpret_cast<QRgb*>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x)
            row[x] = qRgb(x * 255 / image.width(), y * 255 / image.height(), (x ^ y) & 255);
    }
    return image;
}

void libraryFilter(benchmark::State& state, QImage (GflAdapter::*filter)(const QImage&))
{
    const QImage image = photo();
    GflAdapter adapter;
    for (auto _ : state) benchmark::DoNotOptimize((adapter.*filter)(image));
}

void gaussianBlur(benchmark::State& state)
{
    const QImage image = photo();
    GflAdapter adapter;
    for (auto _ : state) benchmark::DoNotOptimize(adapter.gaussianBlur(image, 12));
}

/// A move of the strength's slider.
void blurPreview(benchmark::State& state)
{
    const FilterPreview preview(photo().copy(0, 0, 420, 420), {}, QRect(50, 50, 320, 320));
    GflAdapter adapter;
    int step = 0;
    for (auto _ : state) {
        const QImage filtered = adapter.gaussianBlur(preview.source(), 1 + step++ % 25);
        benchmark::DoNotOptimize(QPixmap::fromImage(preview.result(filtered)));
    }
}

/// With the filters page open (1) or closed (0).
void endOfStroke(benchmark::State& state)
{
    PhotoWindow window(1);
    window->tool<FiltersPackTool>()->toolWidgets().first().second->setVisible(state.range(0));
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

BENCHMARK_CAPTURE(filterLayer, plainCopy, "copy")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(filterLayer, invert, InverseFilter::UUID)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(filterLayer, grayscale, MonochromeFilter::UUID)->Unit(benchmark::kMillisecond);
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

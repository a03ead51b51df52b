// What the user feels while painting on a photo: the whole way from a pointer event through tools,
// chains and document to the repainted window.

#include "PhotoWindow.h"
#include "hv_utils/hvu_limits.h"
#include "tools/MutableCanvas.h"
#include "tools/paint/BrushTool.h"
#include "tools/paint/EraserTool.h"
#include "tools/paint/GradientTool.h"
#include "tools/paint/ShadingTool.h"

#include <benchmark/benchmark.h>

#include <numeric>

namespace {

void copyOfThePixels(benchmark::State& state)
{
    QImage image(PhotoWindow::PHOTO, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::red);
    for (auto _ : state) {
        // Copies the pixels at once, where a plain assignment would only share them. This gives a
        // yardstick for the figures below.
        QImage copy = image.copy();
        benchmark::DoNotOptimize(copy.bits());
    }
}
BENCHMARK(copyOfThePixels)->Unit(benchmark::kMillisecond);

void pointerMove(benchmark::State& state)
{
    PhotoWindow window(int(state.range(0)), int(state.range(1)));
    window.activate(BrushTool::UUID);
    int step = 0;
    // The button goes down before the loop and up after it, so each pass is one move within a
    // single long stroke.
    window.press();
    for (auto _ : state) window.move(PhotoWindow::way(++step));
    window.release();
}
// Each number of layers is combined with each zoom, which makes six runs.
BENCHMARK(pointerMove)
    ->ArgNames({"layers", "zoom"})
    ->ArgsProduct({{1, 10, 30}, {25, 100}})
    ->Unit(benchmark::kMillisecond);

void strokeRelease(benchmark::State& state)
{
    PhotoWindow window(int(state.range(0)));
    window.activate(BrushTool::UUID);
    for (auto _ : state) {
        // Press and move are prepared off the clock; only the release with its repaint counts.
        state.PauseTiming();
        window.press();
        window.move(PhotoWindow::way(5));
        state.ResumeTiming();
        window.release();
    }
}
BENCHMARK(strokeRelease)
    ->ArgName("layers")
    ->Arg(1)
    ->Arg(10)
    ->Arg(30)
    ->Unit(benchmark::kMillisecond);

/// From corner to corner, over a photo that is shown whole.
void longStroke(PhotoWindow* window)
{
    // Leaves the button pressed, so the caller has to release it. The last move ends at 10 + 20 *
    // 49 = 990 and 10 + 20 * 36 = 730, the point where the callers release. At the default zoom of
    // 25 the photo measures 1000 x 750 on screen, so this is close to its far corner.
    window->press({10, 10});
    for (int i = 1; i <= 20; ++i) window->move({10 + i * 49, 10 + i * 36});
}

void releaseOfALongStroke(benchmark::State& state, const QString& tool)
{
    PhotoWindow window(1);
    window.activate(tool);
    for (auto _ : state) {
        state.PauseTiming();
        longStroke(&window);
        state.ResumeTiming();
        window.release({990, 730});
        state.PauseTiming();
        // Each pass thus starts from the same picture, and the history does not grow with the
        // number of passes.
        window.undo();
        // The clock has to run again at the end of a pass, because the benchmark library stops it
        // itself when the loop is over.
        state.ResumeTiming();
    }
}
BENCHMARK_CAPTURE(releaseOfALongStroke, brush, BrushTool::UUID)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(releaseOfALongStroke, eraser, EraserTool::UUID)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(releaseOfALongStroke, gradient, GradientTool::UUID)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(releaseOfALongStroke, bucket, ShadingTool::UUID)->Unit(benchmark::kMillisecond);

void undoAndRedoOfALongStroke(benchmark::State& state, const QString& tool)
{
    PhotoWindow window(1);
    window.activate(tool);
    // The stroke is made once, before the loop. Each pass takes it back and restores it, so the
    // next pass finds it in place again. The time covers both directions and a repaint for each.
    longStroke(&window);
    window.release({990, 730});
    for (auto _ : state) {
        window.undo();
        window.redo();
    }
}
BENCHMARK_CAPTURE(undoAndRedoOfALongStroke, brush, BrushTool::UUID)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(undoAndRedoOfALongStroke, gradient, GradientTool::UUID)
    ->Unit(benchmark::kMillisecond);

void undoOfAStroke(benchmark::State& state)
{
    PhotoWindow window(int(state.range(0)));
    window.activate(BrushTool::UUID);
    window.press();
    window.move(PhotoWindow::way(5));
    window.release();
    for (auto _ : state) {
        window.undo();
        state.PauseTiming();
        // Puts the stroke back off the clock, so that there is something to undo in the next pass
        // and only the undo is timed.
        window.redo();
        state.ResumeTiming();
    }
}
BENCHMARK(undoOfAStroke)->ArgName("layers")->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);

void selectAnotherLayer(benchmark::State& state)
{
    PhotoWindow window(int(state.range(0)));
    int selected = 0;
    for (auto _ : state) {
        // Goes round all layers: with 10 of them, 9 is followed by 0. There must be at least two,
        // or the same layer would be chosen again.
        const int next = (selected + 1) % window.document()->layersCount();
        window.document()->setChecked({next});
        window.repaint();
        selected = next;
    }
}
BENCHMARK(selectAnotherLayer)->ArgName("layers")->Arg(10)->Arg(30)->Unit(benchmark::kMillisecond);

void showAndHideALayer(benchmark::State& state)
{
    PhotoWindow window(int(state.range(0)));
    for (auto _ : state) {
        // One pass holds two changes with a repaint after each, and ends with the layer switched
        // on for the next pass.
        UndoStack::instance()->offLayer(window.document()->layer(0));
        window.repaint();
        UndoStack::instance()->onLayer(window.document()->layer(0));
        window.repaint();
    }
}
BENCHMARK(showAndHideALayer)
    ->ArgName("layers")
    ->Arg(1)
    ->Arg(10)
    ->Arg(30)
    ->Unit(benchmark::kMillisecond);

void halfTheImageSizeAndBack(benchmark::State& state)
{
    PhotoWindow window(int(state.range(0)));
    for (auto _ : state) {
        // Scales the 4000 x 3000 picture to 2000 x 1500. The undo is part of the measured time,
        // and it gives the next pass the full size again.
        window->layerManager()->mutableCanvas()->modifyCanvas(window.document()->rect(),
                                                              QTransform::fromScale(0.5, 0.5));
        window.repaint();
        window.undo();
    }
}
BENCHMARK(halfTheImageSizeAndBack)
    ->ArgName("layers")
    ->Arg(1)
    ->Arg(10)
    ->Unit(benchmark::kMillisecond);

void mergeAllLayersAndUndo(benchmark::State& state)
{
    PhotoWindow window(int(state.range(0)));
    QList<int> all(state.range(0));
    // Lists each layer index, 0 to 9 for ten layers. The list is reused in each pass, which works
    // because the undo brings the separate layers back.
    std::iota(all.begin(), all.end(), 0);
    for (auto _ : state) {
        window.document()->mergeLayers(all);
        window.repaint();
        window.undo();
    }
}
BENCHMARK(mergeAllLayersAndUndo)->ArgName("layers")->Arg(10)->Unit(benchmark::kMillisecond);

/// What the history holds after twenty strokes, as the counter MB.
void memoryOfStrokes(benchmark::State& state)
{
    PhotoWindow window(10);
    QImage dab(200, 200, QImage::Format_ARGB32_Premultiplied);
    const auto stroke = [&](int i) {
        dab.fill(QColor::fromHsv(i * 10, 255, 255));
        // Stroke 20 covers 3000 to 3200 across and 2000 to 2200 down, so all of them lie within
        // the photo. One dab has 200 * 200 * 4 = 160000 bytes, which makes 3.2 MB of bare pixels
        // for twenty.
        window.document()->update(dab, QRect(i * 150, i * 100, 200, 200));
        window.repaint();
    };
    // One stroke ahead of the measurement, so that memory taken only by the first one is not
    // counted.
    stroke(0);
    for (auto _ : state) {
        const qint64 before = HVUtils::residentMemory();
        for (int i = 1; i <= 20; ++i) stroke(i);
        // Assigned, not added up: with several passes only the last would show. The benchmark is
        // registered with a single pass.
        state.counters["MB"] = double(HVUtils::residentMemory() - before) / 1e6;
    }
}
BENCHMARK(memoryOfStrokes)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace

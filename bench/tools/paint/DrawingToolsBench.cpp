// Pen, paint bucket, gradient and text on a photo of ten full layers, from the event to the
// repainted window.

#include "PhotoWindow.h"
#include "tools/paint/GradientTool.h"
#include "tools/paint/PenTool.h"
#include "tools/paint/ShadingTool.h"
#include "tools/text/TextTool.h"

#include <benchmark/benchmark.h>

namespace {

// Keeps the settings of the activated tool at hand for the option lookups. The base is constructed
// first, since activate needs the finished window.
struct Drawing : PhotoWindow
{
    Drawing(const QString& uuid, int zoom)
        : PhotoWindow(10, zoom)
        , settings(activate(uuid)->toolSettings())
    {
    }
    QWidget* settings;
};

/// The median of moves behind `moves` others; dashed lines need their phase.
void penMove(benchmark::State& state)
{
    Drawing drawing(PenTool::UUID, 25);
    option<QSpinBox>(drawing.settings, "Width")->setValue(10);
    if (state.range(1)) option<QComboBox>(drawing.settings, "Style")->setCurrentText("Dash");
    // The moves before the loop lengthen the line without being measured; step counts on, so that
    // the measured ones go further along the way.
    int step = 0;
    drawing.press(Drawing::way(0));
    while (step < state.range(0)) drawing.move(Drawing::way(++step));
    std::vector<double> times;
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        drawing.move(Drawing::way(++step));
        const std::chrono::duration<double, std::milli> time =
            std::chrono::steady_clock::now() - start;
        times.push_back(time.count());
    }
    // With 100 iterations this is entry 50 in order of size. The reported mean would also take in
    // a few slow moves, which the median leaves out.
    std::nth_element(times.begin(), times.begin() + times.size() / 2, times.end());
    state.counters["median_ms"] = times[times.size() / 2];
    drawing.release(Drawing::way(step));
}
// The line grows with each measured move, so a free count would blur what 10 and 3000 stand for:
// with 100 they mean lines of 10 to 110 and of 3000 to 3100 moves.
BENCHMARK(penMove)
    ->ArgNames({"moves", "dashed"})
    ->ArgsProduct({{10, 3000}, {0, 1}})
    ->Iterations(100)
    ->Unit(benchmark::kMillisecond);

void penRelease(benchmark::State& state)
{
    Drawing drawing(PenTool::UUID, 25);
    option<QSpinBox>(drawing.settings, "Width")->setValue(10);
    for (auto _ : state) {
        // The timer stands still while a line of 100 moves is drawn, so that just the release
        // counts.
        state.PauseTiming();
        drawing.press(Drawing::way(0));
        for (int step = 1; step <= 100; ++step) drawing.move(Drawing::way(step));
        state.ResumeTiming();
        drawing.release(Drawing::way(100));
    }
}
BENCHMARK(penRelease)->Iterations(10)->Unit(benchmark::kMillisecond);

void bucketClick(benchmark::State& state)
{
    Drawing drawing(ShadingTool::UUID, 25);
    for (auto _ : state) {
        drawing.press({300, 300});
        drawing.release({300, 300});
        // Without the undo the next click would meet the area already filled instead of the
        // picture.
        state.PauseTiming();
        drawing.undo();
        state.ResumeTiming();
    }
}
BENCHMARK(bucketClick)->Iterations(10)->Unit(benchmark::kMillisecond);

void gradientMove(benchmark::State& state)
{
    Drawing drawing(GradientTool::UUID, int(state.range(0)));
    drawing.press({100, 100});
    // The first one reduces the other layers to the size on screen.
    const auto start = std::chrono::steady_clock::now();
    drawing.move(Drawing::way(0));
    const std::chrono::duration<double, std::milli> first =
        std::chrono::steady_clock::now() - start;
    // Reported apart, since within the loop it would raise the mean of the later moves.
    state.counters["first_ms"] = first.count();
    int step = 0;
    for (auto _ : state) drawing.move(Drawing::way(++step));
    drawing.release({100, 100});
}
BENCHMARK(gradientMove)
    ->ArgName("zoom")
    ->Arg(25)
    ->Arg(100)
    ->Iterations(100)
    ->Unit(benchmark::kMillisecond);

void gradientRelease(benchmark::State& state)
{
    Drawing drawing(GradientTool::UUID, 25);
    for (auto _ : state) {
        state.PauseTiming();
        drawing.press({100, 100});
        drawing.move({500, 300});
        state.ResumeTiming();
        drawing.release({500, 300});
    }
}
BENCHMARK(gradientRelease)->Iterations(10)->Unit(benchmark::kMillisecond);

void textKey(benchmark::State& state)
{
    Drawing drawing(TextTool::UUID, 25);
    drawing.press({300, 300});
    drawing.move({310, 310});
    drawing.release({310, 310});
    // This key begins the text, so that the keys in the loop only continue it.
    drawing.type('a');
    for (auto _ : state) drawing.type('b');
}
// The text grows by a letter a round, up to 31 with the first; the fixed count keeps that length
// the same in each run.
BENCHMARK(textKey)->Iterations(30)->Unit(benchmark::kMillisecond);

} // namespace

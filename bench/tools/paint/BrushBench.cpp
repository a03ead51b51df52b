// Strokes of the real brush on a photo of ten full layers, from the pointer event to the repainted
// window.

#include "PhotoWindow.h"
#include "tools/paint/BrushTool.h"
#include "tools/paint/CloneTool.h"

#include <benchmark/benchmark.h>

namespace {

struct Painting : PhotoWindow
{
    Painting(int size, int zoom, const QString& tool = BrushTool::UUID)
        : PhotoWindow(10, zoom)
    {
        // activate returns the tool, whose settings hold the spin box; setValue keeps the size
        // within the range of that box.
        option<QSpinBox>(activate(tool)->toolSettings(), "Size")->setValue(size);
    }
};

// The mean hides a single slow move that the hand would feel, so the longest one is kept as a
// counter of its own. The loop's time covers the clock calls too.
void brushMove(benchmark::State& state)
{
    Painting painting(int(state.range(0)), int(state.range(1)));
    painting.press();
    int step = 0;
    double longest = 0;
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        painting.move(Painting::way(++step));
        const std::chrono::duration<double, std::milli> time =
            std::chrono::steady_clock::now() - start;
        longest = std::max(longest, time.count());
    }
    state.counters["longest_ms"] = longest;
    painting.release();
}
// Two sizes by two zooms make four runs. The fixed count keeps the longest move of one run
// comparable with that of another: more moves would have more chances of a slow one.
BENCHMARK(brushMove)
    ->ArgNames({"size", "zoom"})
    ->ArgsProduct({{50, 500}, {25, 100}})
    ->Iterations(300)
    ->Unit(benchmark::kMillisecond);

/// A pen's dabs have another size and darkness each.
void penMove(benchmark::State& state)
{
    Painting painting(int(state.range(0)), int(state.range(1)));
    // The last argument swings between 0.1 and 0.9, once in about 126 steps (2 pi times 20), and
    // starts at 0.5 with step 0.
    const auto pen = [&](QEvent::Type type, int step) {
        painting.pen(type, Painting::way(step), 0.5 + 0.4 * std::sin(step / 20.0));
    };
    int step = 0;
    pen(QEvent::TabletPress, step);
    for (auto _ : state) pen(QEvent::TabletMove, ++step);
    pen(QEvent::TabletRelease, step);
}
BENCHMARK(penMove)
    ->ArgNames({"size", "zoom"})
    ->ArgsProduct({{50, 500}, {25, 100}})
    ->Iterations(300)
    ->Unit(benchmark::kMillisecond);

void cloneMove(benchmark::State& state)
{
    Painting painting(int(state.range(0)), 25, CloneTool::UUID);
    painting.press();
    int step = 0;
    for (auto _ : state) painting.move(Painting::way(++step));
    painting.release();
}
BENCHMARK(cloneMove)->ArgName("size")->Arg(50)->Arg(500)->Iterations(300)->Unit(
    benchmark::kMillisecond);

/// How much longer the last hundred of 3,000 moves take than the first, as the counter "ratio".
void longStroke(benchmark::State& state)
{
    Painting painting(50, 25);
    for (auto _ : state) {
        painting.press();
        std::vector<double> times;
        for (int step = 1; step <= 3000; ++step) {
            const auto start = std::chrono::steady_clock::now();
            painting.move(Painting::way(step));
            const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
            times.push_back(time.count());
        }
        painting.release();
        // nth_element puts only the middle value in its place, here number 50 of 100 counted from
        // 0, and reorders the rest of the range. The two ranges are apart, so one call cannot
        // disturb the other. A few slow moves hardly shift a median.
        const auto median = [](auto from, auto to) {
            std::nth_element(from, from + (to - from) / 2, to);
            return *(from + (to - from) / 2);
        };
        state.counters["ratio"] =
            median(times.end() - 100, times.end()) / median(times.begin(), times.begin() + 100);
    }
}
// One round is already a stroke of 3000 moves, and a further one would overwrite the counter.
BENCHMARK(longStroke)->Iterations(1)->Unit(benchmark::kMillisecond);

void brushPress(benchmark::State& state)
{
    Painting painting(int(state.range(0)), 25);
    for (auto _ : state) {
        painting.press();
        // The stroke has to end before the next press, but only the press is measured.
        state.PauseTiming();
        painting.release();
        state.ResumeTiming();
    }
}
BENCHMARK(brushPress)
    ->ArgName("size")
    ->Arg(50)
    ->Arg(500)
    ->Iterations(10)
    ->Unit(benchmark::kMillisecond);

/// After a stroke over `moves` moves; with 100 it has been everywhere.
void brushRelease(benchmark::State& state)
{
    Painting painting(50, 25);
    // Counts on through all rounds, so a later stroke covers another part of the way: with 5 moves
    // the second has steps 6 to 10.
    int step = 0;
    for (auto _ : state) {
        state.PauseTiming();
        painting.press();
        for (int i = 0; i < state.range(0); ++i) painting.move(Painting::way(++step));
        state.ResumeTiming();
        painting.release();
    }
}
BENCHMARK(brushRelease)
    ->ArgName("moves")
    ->Arg(5)
    ->Arg(100)
    ->Iterations(10)
    ->Unit(benchmark::kMillisecond);

} // namespace

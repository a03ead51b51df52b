// Between two open documents, from the chosen tab to the repainted window.

#include "PhotoWindow.h"

#include <benchmark/benchmark.h>

namespace {

void switchDocument(benchmark::State& state)
{
    PhotoWindow window(int(state.range(0)));
    int other = window.document()->id();
    window.open(int(state.range(0)));
    for (auto _ : state) {
        const int shown = window.document()->id();
        window->switchDocument(std::exchange(other, shown));
        window.repaint();
    }
}
BENCHMARK(switchDocument)->ArgName("layers")->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);

} // namespace

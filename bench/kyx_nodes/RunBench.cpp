#include "Chain.h"

/// The argument is the number of threads, 0 for all cores.
static void filterChain(benchmark::State& state, const QStringList& types)
{
    Chain chain;
    for (const QString& type : types) chain.then(type);
    chain.run(state, int(state.range(0)));
}

#define CHAIN(name, ...)                                                                           \
    BENCHMARK_CAPTURE(filterChain, name, QStringList{__VA_ARGS__})                                 \
        ->Arg(1)                                                                                   \
        ->Arg(0)                                                                                   \
        ->Unit(benchmark::kMillisecond)                                                            \
        ->MeasureProcessCPUTime()                                                                  \
        ->UseRealTime()

CHAIN(nothing);
CHAIN(levels, "operator.levels");
CHAIN(hsv, "operator.hsv");
CHAIN(levels_hsv, "operator.levels", "operator.hsv");

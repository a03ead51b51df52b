#include <benchmark/benchmark.h>

#include "OwnHome.h"
#include "app/Startup.h"

// Benchmarks run as the program does, in a home of their own.
int main(int argc, char** argv)
{
    const OwnHome home;
    QApplication application(argc, argv);
    const Startup startup;
    if (!startup.isReady()) return 1;
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    benchmark::Shutdown();
    return 0;
}

#include <benchmark/benchmark.h>

#include "OwnHome.h"
#include "style/HVStyleConfig.h"
#include "style/HVStyleParser.h"

// Benchmarks run with a full application and the style file, in a home of their own.
int main(int argc, char** argv)
{
    const OwnHome home;
    QApplication application(argc, argv);
    HVStyleParser parser;
    HVStyleConfig::instance()->initialize("styles.xml", &parser, false);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    benchmark::Shutdown();
    return 0;
}

#include <benchmark/benchmark.h>

#include <QTemporaryDir>

#if __has_include("style/HVStyleConfig.h")
#include "style/HVStyleConfig.h"
#include "style/HVStyleParser.h"
#define BENCH_WITH_STYLE_FILE
#endif

// Benchmarks run with a full application and the style file, in a home of their own.
int main(int argc, char** argv)
{
    QTemporaryDir home;
    for (const char* name : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME"})
        qputenv(name, home.path().toUtf8());
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
#ifdef BENCH_WITH_STYLE_FILE
    HVStyleParser parser;
    HVStyleConfig::instance()->initialize("styles.xml", &parser, false);
#endif
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    benchmark::Shutdown();
    return 0;
}

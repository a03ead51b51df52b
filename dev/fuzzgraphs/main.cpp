// Loads damaged graphs: fuzzgraphs [COUNT [FIRST SEED]]
//
// Build it with sanitizers:
// BUILD=$PWD/build-sanitized CMAKE_ARGS=-DTESSARO_SANITIZE=ON dev/build dev_fuzzgraphs
// build-sanitized/dev/fuzzgraphs/fuzzgraphs

#include "nodes/DamagedGraphs.h"

#include <QElapsedTimer>
#include <QLoggingCategory>

#include <cstdio>
#include <cstdlib>

int main(int argc, char** argv)
{
    const unsigned int count = argc > 1 ? unsigned(std::atoi(argv[1])) : 1000000;
    const unsigned int first = argc > 2 ? unsigned(std::atoi(argv[2])) : 0;
    QLoggingCategory::setFilterRules("*.debug=false");
    DamagedGraphs graphs;
    unsigned int loaded = 0;
    qint64 slowest = 0;
    for (unsigned int seed = first; seed < first + count; ++seed) {
        if (seed % 1024 == 0) {
            std::fprintf(stderr, "\rseed %u", seed);
            std::fflush(stderr);
        }
        QElapsedTimer timer;
        timer.start();
        loaded += graphs.test(seed);
        if (timer.elapsed() > slowest) {
            slowest = timer.elapsed();
            if (slowest > 100) std::fprintf(stderr, "\rseed %u took %lld ms\n", seed, slowest);
        }
    }
    std::printf("\n%u damaged graphs, %u of them loaded, %lld ms at most\n", count, loaded,
                slowest);
}

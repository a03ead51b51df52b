// Loads damaged graphs: damage-graphs [COUNT [FIRST SEED]]
//
// Build it with sanitizers:
// BUILD=$PWD/build-sanitized CMAKE_ARGS=-DTESSARO_SANITIZE=ON dev/build dev_damage-graphs
// build-sanitized/dev/damage-graphs/damage-graphs

#include "nodes/DamagedGraphs.h"

#include <QLoggingCategory>

#include <cstdio>
#include <cstdlib>
#include <ctime>

// Runs the seeds one after another from the first on. Progress and slow seeds go to standard
// error, and the totals alone to standard output.
int main(int argc, char** argv)
{
    const unsigned int count = argc > 1 ? unsigned(std::atoi(argv[1])) : 1000000;
    const unsigned int first = argc > 2 ? unsigned(std::atoi(argv[2])) : 0;
    QLoggingCategory::setFilterRules("*.debug=false");
    DamagedGraphs graphs;
    unsigned int loaded = 0;
    long slowest = 0;
    for (unsigned int seed = first; seed < first + count; ++seed) {
        // The line overwrites itself. If a seed ends the process, the number left there narrows it
        // down: after 4096 it is one of 4096 to 5119.
        if (seed % 1024 == 0) {
            std::fprintf(stderr, "\rseed %u", seed);
            std::fflush(stderr);
        }
        const std::clock_t start = std::clock();
        loaded += graphs.test(seed);
        const long took = long(std::clock() - start) * 1000 / CLOCKS_PER_SEC;
        // Only a new record above 100 ms is told: of 150, 120 and 200 ms the first and the last.
        if (took > std::max(slowest, 100l))
            std::fprintf(stderr, "\rseed %u took %ld ms\n", seed, took);
        slowest = std::max(slowest, took);
    }
    std::printf("\n%u damaged graphs, %u of them loaded, %ld ms of the processor at most\n", count,
                loaded, slowest);
}

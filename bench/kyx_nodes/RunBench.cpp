#include "NodeRig.h"

#include <benchmark/benchmark.h>

using namespace HVKYXNodes;

/// The named nodes one after another, each by its first colour input and output, on a picture of 12
/// megapixels. The argument is the number of threads, 0 for all cores.
static void filterChain(benchmark::State& state, const QStringList& types)
{
    KYXNodeGraph graph;
    graph.setUp(NodeRig::varied(4000, 3000));
    HVNodes::Node* last = graph.findFirstNode(NodeOriginalImage::m_descriptor.uuid, false);
    for (const QString& type : types) {
        HVNodes::Node* node = graph.addNode(type);
        last->connect(node);
        last = node;
    }
    last->connect(graph.findFirstNode(NodeFilteredImage::m_descriptor.uuid, false));
    for (auto _ : state)
        if (graph.filter(nullptr, int(state.range(0))) < 0) state.SkipWithError("failed");
}

#define CHAIN(name, ...)                                                                           \
    BENCHMARK_CAPTURE(filterChain, name, QStringList{__VA_ARGS__})                                 \
        ->Arg(1)                                                                                   \
        ->Arg(0)                                                                                   \
        ->Unit(benchmark::kMillisecond)                                                            \
        ->UseRealTime()

CHAIN(nothing);
CHAIN(levels, "operator.levels");
CHAIN(hsv, "operator.hsv");
CHAIN(levels_hsv, "operator.levels", "operator.hsv");

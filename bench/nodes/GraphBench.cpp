/*
 * Times the work on large node graphs: XML in and out, the order of levels, and the making of
 * connections. chainXml stores a chain as XML, which parseGraph gets as text and loadGraph already
 * parsed, so that each measures its own half of opening a graph. The two level benchmarks mark the
 * graph dirty before each round, or they might read back a result that was kept.
 */
#include "nodes/TestNodes.h"

#include "hv_utils/hvu_xml.h"

#include <benchmark/benchmark.h>

using namespace TestNodes;

static QByteArray chainXml(int count)
{
    TestGraph graph;
    addChain(graph, count);
    const std::unique_ptr<QDomDocument> document(graph.store(graph.nodes(), false, false, true));
    return document->toByteArray();
}

static void loadGraph(benchmark::State& state)
{
    const QDomDocument document = *HVUtils::parsedXml(chainXml(int(state.range(0))));
    for (auto _ : state) {
        TestGraph graph;
        graph.load(document.documentElement(), true, HVNodes::LoadAllConnections);
    }
}
BENCHMARK(loadGraph)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

static void parseGraph(benchmark::State& state)
{
    const QByteArray xml = chainXml(int(state.range(0)));
    for (auto _ : state) benchmark::DoNotOptimize(HVUtils::parsedXml(xml));
}
BENCHMARK(parseGraph)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

static void storeGraph(benchmark::State& state)
{
    TestGraph graph;
    addChain(graph, int(state.range(0)));
    // store hands over a document that the caller has to delete; its destruction is part of the
    // time.
    for (auto _ : state) delete graph.store(graph.nodes(), false, false, true);
}
BENCHMARK(storeGraph)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

static void levelGraph(benchmark::State& state)
{
    TestGraph graph;
    addChain(graph, int(state.range(0)));
    for (auto _ : state) {
        graph.setDirty();
        benchmark::DoNotOptimize(graph.sortNodes());
    }
}
BENCHMARK(levelGraph)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

static void levelDiamonds(benchmark::State& state)
{
    TestGraph graph;
    const QList<TestNode*> ends = addDiamonds(graph, int(state.range(0)));
    for (auto _ : state) {
        graph.setDirty();
        benchmark::DoNotOptimize(ends.last()->getLevel(true));
        benchmark::DoNotOptimize(ends.last()->getSubTree());
    }
}
// If a diamond has two ways through it, 30 in a row make 2^30, about a billion paths: a walk that
// did not remember visited nodes would hardly end.
BENCHMARK(levelDiamonds)->Arg(30)->Arg(3000)->Unit(benchmark::kMillisecond);

/// Connects a chain from its end to its beginning, from its beginning to its end, or in an order
/// that always joins two long pieces.
static void connectChain(benchmark::State& state)
{
    constexpr int COUNT = 10000;
    QList<int> order;
    const int way = int(state.range(0));
    for (int i = 1; i < COUNT; ++i) order.append(way == 0 ? i : COUNT - i);
    // a & -a is the lowest set bit of a. Sorted by it, the odd numbers come first and join pairs,
    // then those like 2, 6 and 10 join pairs to fours, and 8192 comes last and joins nodes 0 to
    // 8191 to the rest.
    if (way == 2)
        std::stable_sort(order.begin(), order.end(),
                         [](int a, int b) { return (a & -a) < (b & -b); });
    for (auto _ : state) {
        TestGraph graph;
        QList<TestNode*> nodes;
        for (int i = 0; i < COUNT; ++i) nodes.append(addNode(graph));
        for (int i : order) nodes[i]->connect("in", nodes[i - 1], "out");
    }
}
BENCHMARK(connectChain)->DenseRange(0, 2)->Unit(benchmark::kMillisecond);

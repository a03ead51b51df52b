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
        ->Apply(onAllCores)

CHAIN(nothing);
CHAIN(levels, "operator.levels");
CHAIN(hsv, "operator.hsv");
CHAIN(levels_hsv, "operator.levels", "operator.hsv");

/// What a dialog shows while a slider moves.
static void preview(benchmark::State& state)
{
    Chain chain(320, 320);
    for (int i = 0; i < 5; ++i) chain.then("operator.levels").then("operator.hsv");
    chain.run(state);
}
BENCHMARK(preview)->Apply(onAllCores);

/// A photo with its colours changed, blended with noise.
static void blendWithNoise(benchmark::State& state)
{
    Chain chain;
    chain.then("operator.levels", {{"Black point", 25}, {"White point", 230}})
        .then("operator.hsv", {{"Hue", 30}, {"Saturation", 20}});
    HVNodes::Node* blend = chain.add("operator.blend", {{"mode", 2}});
    chain.add("generator.noise")->connect("out", blend, "foreground");
    chain.last->connect("out rgb", blend, "background");
    chain.last = blend;
    chain.run(state);
}
BENCHMARK(blendWithNoise)->Apply(onAllCores);

/// What a diagram shows of a node that paints its whole picture first.
static void previewOfPaintedNode(benchmark::State& state)
{
    Chain chain(1600, 1200);
    chain.then("operator.bilateral", {{"size", 20}});
    auto* node = dynamic_cast<HVKYXNodes::KYXNode*>(chain.last);
    QImage shown(200, 200, QImage::Format_RGB32);
    for (auto _ : state) {
        node->forgetPixels();
        if (node->getPreview(&shown) < 0) state.SkipWithError("failed");
    }
}
BENCHMARK(previewOfPaintedNode)->Apply(onAllCores);

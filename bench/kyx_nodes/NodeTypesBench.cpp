#include "Chain.h"

/// One or more nodes of a type, on all cores.
static void nodes(benchmark::State& state, const char* type, int count,
                  const Chain::Settings& settings)
{
    Chain chain;
    for (int i = 0; i < count; ++i) chain.then(type, settings);
    chain.run(state);
}

#define NODES(name, ...) BENCHMARK_CAPTURE(nodes, name, __VA_ARGS__)->Apply(onAllCores)

NODES(blur_20, "operator.blur", 1, {{"radius", 20}});
NODES(blur_20_twice, "operator.blur", 2, {{"radius", 20}});
NODES(mix_one_input, "operator.arithmix", 1, {});
NODES(threshold, "operator.threshold", 1, {{"Smooth", 20}});
NODES(frame, "operator.frame", 1, {});
NODES(checker_solid, "operator.checker", 1, {{"Solid fill", 1}});

/// Nodes without an input.
static void generator(benchmark::State& state, const char* type, const Chain::Settings& settings)
{
    Chain chain;
    chain.last = chain.add(type, settings);
    chain.run(state);
}

#define GENERATOR(name, ...) BENCHMARK_CAPTURE(generator, name, __VA_ARGS__)->Apply(onAllCores)

GENERATOR(noise, "generator.noise", {});
GENERATOR(noise_fractal, "generator.noise", {{"enableFrac", 1}});
GENERATOR(noise_cells, "generator.noise", {{"type", 5}});
GENERATOR(sine, "generator.sine", {});
GENERATOR(gradient_down, "operator.gradient3color", {{"Position 2", 50}});
GENERATOR(gradient_across, "operator.gradient5color", {{"Position 2", 50}});

/// The colours of a picture taken apart and put together again, several times in a row.
static void splitAndJoin(benchmark::State& state, const char* splitter, const char* joiner,
                         const QStringList& channels)
{
    Chain chain;
    for (int i = 0; i < 5; ++i) {
        chain.then(splitter);
        HVNodes::Node* join = chain.add(joiner);
        for (const QString& channel : channels) chain.last->connect(channel, join, channel);
        chain.last = join;
    }
    chain.run(state);
}
BENCHMARK_CAPTURE(splitAndJoin, rgb, "operator.split", "operator.join", {"r", "g", "b"})
    ->Apply(onAllCores);
BENCHMARK_CAPTURE(splitAndJoin, hsv, "operator.splitRGBtoHSV", "operator.joinHSVtoRGB",
                  {"h", "s", "v"})
    ->Apply(onAllCores);

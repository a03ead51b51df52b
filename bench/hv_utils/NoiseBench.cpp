#include "hv_utils/hvu_noise.h"

#include <benchmark/benchmark.h>

using namespace HVUtils;

namespace {

constexpr int WIDTH = 4000;
constexpr int HEIGHT = 3000;

/// Twelve million points, as many as a photo has pixels. Every thread works on a photo of its own;
/// the real time shown is that of one photo.
template <class Noise>
void fill(benchmark::State& state, Noise noise)
{
    for (auto _ : state) {
        float sum = 0;
        for (int row = 0; row < HEIGHT; ++row)
            for (int column = 0; column < WIDTH; ++column)
                sum += noise(float(row) * 0.037f, float(column) * 0.037f);
        benchmark::DoNotOptimize(sum);
    }
}

template <class Noise>
void add(const char* name, Noise noise)
{
    for (int threads : {1, 8}) {
        benchmark::RegisterBenchmark(name, [=](benchmark::State& state) { fill(state, noise); })
            ->Threads(threads)
            ->UseRealTime()
            ->Unit(benchmark::kMillisecond);
    }
}

template <class Function>
void addFlat(const char* name, Function noise)
{
    add(name, [=](float x, float y) { return noise(x, y, 5); });
}

const bool isRegistered = [] {
    const std::pair<const char*, NoiseFunction2D> functions[] = {
        {"randomNoise2D", randomNoise2D},
        {"randomNoiseFiltered2D", randomNoiseFiltered2D},
        {"perlinNoise2D", perlinNoise2D},
        {"musgraveNoise2D", musgraveNoise2D},
        {"simplexNoise2D", simplexNoise2D},
        {"worleyF1Noise2D", worleyF1Noise2D},
        {"worleyF2Noise2D", worleyF2Noise2D},
        {"manhattanF1Noise2D", manhattanF1Noise2D},
        {"manhattanF2Noise2D", manhattanF2Noise2D},
        {"voronoiNoise2D", voronoiNoise2D},
        {"voronoiF1F2Noise2D", voronoiF1F2Noise2D},
        {"voronoiCracksNoise2D", voronoiCracksNoise2D},
    };
    for (const auto& [name, function] : functions) addFlat(name, function);
    add("fractalNoiseAdd2D",
        [](float x, float y) { return fractalNoiseAdd2D(x, y, perlinNoise2D, 3, 0.5f, 2, 5); });
    add("perlinNoise3D", [](float x, float y) { return perlinNoise3D(x, y, 0.5f, 5); });
    add("simplexNoise3D", [](float x, float y) { return simplexNoise3D(x, y, 0.5f, 5); });
    add("worleyF1Noise3D", [](float x, float y) { return worleyF1Noise3D(x, y, 0.5f, 5); });
    add("perlinNoise4D", [](float x, float y) { return perlinNoise4D(x, y, 0.5f, 0.2f, 5); });
    add("simplexNoise4D", [](float x, float y) { return simplexNoise4D(x, y, 0.5f, 0.2f, 5); });
    return true;
}();

} // namespace

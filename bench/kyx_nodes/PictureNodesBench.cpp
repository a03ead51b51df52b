#include "Chain.h"

/// Nodes that look at other pixels or at the whole picture, on all cores.
static void picture(benchmark::State& state, const QStringList& types,
                    const Chain::Settings& settings)
{
    Chain chain;
    for (const QString& type : types)
        chain.then(type, type == types.last() ? settings : Chain::Settings());
    chain.run(state);
}

#define PICTURE(name, ...) BENCHMARK_CAPTURE(picture, name, __VA_ARGS__)->Apply(onAllCores)

PICTURE(sharpen, {"operator.sharpen"}, {});
PICTURE(emboss, {"operator.emboss"}, {});
PICTURE(edges, {"operator.edgedetection"}, {});
PICTURE(edges_all, {"operator.edgedetection"}, {{"direction", 3}});
PICTURE(noise_reduction, {"operator.noiseReduction"}, {});
PICTURE(noise_reduction_most, {"operator.noiseReduction"}, {{"strength", 10}});
PICTURE(median, {"operator.noiseReduction"}, {{"mode", 1}});
PICTURE(median_most, {"operator.noiseReduction"}, {{"mode", 1}, {"strength", 10}});
PICTURE(autolevels, {"operator.autolevels"}, {});
PICTURE(equalize, {"operator.equalize"}, {});
PICTURE(flip, {"operator.flip"}, {});
PICTURE(rotate, {"operator.rotate"}, {{"rotateAngle", 30}});
PICTURE(rotate_after_blur, {"operator.blur", "operator.rotate"}, {{"rotateAngle", 30}});
PICTURE(aberration, {"operator.chromaaber"}, {});
PICTURE(pointillism, {"operator.pointillism"}, {});
PICTURE(pointillism_grown, {"operator.pointillism"}, {{"mode", 2}});
PICTURE(bilateral, {"operator.bilateral"}, {});
PICTURE(bilateral_gauss, {"operator.bilateral"}, {{"function", 1}});
PICTURE(blend, {"operator.blend"}, {{"Opacity", 50}});
PICTURE(blend_screen, {"operator.blend"}, {{"mode", 6}});
PICTURE(blend_luminosity, {"operator.blend"}, {{"mode", 18}});
PICTURE(if_one_input, {"operator.Maths.if"}, {});
PICTURE(power, {"operator.Maths.power"}, {});
PICTURE(brightness_contrast, {"operator.brightness_contrast"}, {{"Contrast Factor", 20}});
PICTURE(logarithmic_correction, {"operator.logarithmicCorrection"}, {});
PICTURE(hsy, {"operator.hsy"}, {{"Hue", 20}});

/// How long a node at its slowest takes to answer.
static void cancel(benchmark::State& state, const char* type, const Chain::Settings& settings)
{
    Chain().then(type, settings).cancel(state);
}

#define CANCEL(name, ...) BENCHMARK_CAPTURE(cancel, name, __VA_ARGS__)->Apply(untilCancelled)

CANCEL(bilateral, "operator.bilateral", {{"size", 200}, {"iter", 10}});
CANCEL(bilateral_gauss, "operator.bilateral", {{"size", 200}, {"function", 1}});
CANCEL(pointillism, "operator.pointillism", {{"iter", 200}, {"rho", 20}, {"smin", 3}, {"smax", 5}});
CANCEL(median, "operator.noiseReduction", {{"mode", 1}, {"strength", 10}});

/*
 * Times the two halves of GradientBuilder on a white disc over black: buildFactors, which takes
 * the shape, and buildGradient, which works from the result. BM_FadeTip calls the first once
 * before its loop, so only the second is measured there.
 */
#include "options/editors/GradientBuilder.h"
#include "options/editors/GradientOption.h"

#include <benchmark/benchmark.h>

namespace {

QImage discShape()
{
    QImage image(200, 200, QImage::Format_ARGB32);
    image.fill(Qt::black);
    QPainter painter(&image);
    painter.setBrush(Qt::white);
    painter.drawEllipse(10, 10, 180, 180);
    return image;
}

void BM_MeasureShape(benchmark::State& state)
{
    const QImage shape = discShape();
    for (auto _ : state) {
        GradientBuilder builder;
        builder.buildFactors(shape);
        benchmark::DoNotOptimize(builder);
    }
}
BENCHMARK(BM_MeasureShape)->Unit(benchmark::kMillisecond);

void BM_FadeTip(benchmark::State& state)
{
    GradientBuilder builder;
    builder.buildFactors(discShape());
    const GradientOption curve(GradientPoint::AlphaValue, "Falloff");
    // The divisor is a double: 50 gives 0.25, where whole numbers would give 0, and 500 gives 2.5.
    for (auto _ : state)
        benchmark::DoNotOptimize(builder.buildGradient(state.range(0) / 200.0, 0.5, curve));
}
BENCHMARK(BM_FadeTip)->Arg(50)->Arg(500)->Unit(benchmark::kMillisecond);

} // namespace

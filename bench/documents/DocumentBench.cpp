/*
 * Times the composing of layers in a bare TEDocument, with neither window nor manager. Helpers
 * build a document of equal layers, opaque or translucent, before the clock starts. One benchmark
 * composes the whole picture and another a small dab that wanders over it; a plain memory copy of
 * the same size serves as the yardstick.
 */
#include "documents/LayerGroup.h"
#include "documents/NormalLayer.h"
#include "documents/TEDocument.h"

#include <benchmark/benchmark.h>

#include <cstring>

static constexpr QSize PHOTO(4000, 3000);

/// A photo, or a layer whose pixels all shine through.
static QImage picture(bool opaque)
{
    QImage image(PHOTO, QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < image.height(); ++y) {
        auto* row = reinterpret_cast<QRgb*>(image.scanLine(y));
        // Translucent pixels get an alpha from 64 to 191: x = 4 and y = 50 give 64 + 200 % 128 =
        // 136. The colours are multiplied by it, as the image format demands.
        for (int x = 0; x < image.width(); ++x)
            row[x] = qPremultiply(qRgba(x, y, x ^ y, opaque ? 255 : 64 + (x * y) % 128));
    }
    return image;
}

static std::unique_ptr<TEDocument> document(int layers, bool opaque = false)
{
    auto result = std::make_unique<TEDocument>(0, PHOTO, nullptr, QImage(), nullptr);
    const QImage image = picture(opaque);
    for (int i = 0; i < layers; ++i) {
        QImage own = image;
        // Changing one pixel gives the layer its own copy of the data, which it would otherwise
        // share with the others.
        own.setPixel(i, 0, 0);
        result->insertLayer(-1, "Layer", 1.0, true, own, QString());
    }
    return result;
}

/// What everything else is measured by.
static void copyPixels(benchmark::State& state)
{
    const QImage source = picture(true);
    // Same size and format as the source, so that the byte count of the source fits the target.
    QImage target(PHOTO, source.format());
    for (auto _ : state) {
        std::memcpy(target.bits(), source.constBits(), size_t(source.sizeInBytes()));
        benchmark::ClobberMemory();
    }
}
BENCHMARK(copyPixels)->Unit(benchmark::kMillisecond)->UseRealTime();

static void composeAll(benchmark::State& state)
{
    const auto doc = document(int(state.range(0)), state.range(1));
    for (auto _ : state) {
        doc->updateMerge(doc->rect());
        benchmark::DoNotOptimize(doc->merge(doc->rect(), true));
    }
}
BENCHMARK(composeAll)
    ->ArgNames({"layers", "opaque"})
    ->ArgsProduct({{1, 10, 30}, {0, 1}})
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

static void composeStroke(benchmark::State& state)
{
    const auto doc = document(int(state.range(0)));
    QImage dab(50, 50, QImage::Format_ARGB32_Premultiplied);
    dab.fill(Qt::red);
    int x = 0;
    for (auto _ : state) {
        // Keeps the dab of 50 pixels inside the width of 4000: x climbs to 3887 and then starts at
        // 0 again.
        x = (x + 13) % 3900;
        const QRect rect(x, 1000, 50, 50);
        benchmark::DoNotOptimize(doc->mergeWith(doc->item(0), dab, rect));
    }
}
BENCHMARK(composeStroke)
    ->ArgName("layers")
    ->Arg(1)
    ->Arg(10)
    ->Arg(30)
    ->Unit(benchmark::kMicrosecond)
    ->UseRealTime();

/*
 * Times a vector layer and a shape on generated figures: repainting with and without base points,
 * getting the path after one point has moved, and testing a small square against the shape. The
 * figures are built before each timed loop, so that only the repeated step counts.
 */
#include "Figures.h"
#include "vector/Shape.h"
#include "vector/VectorLayer.h"

#include <QPainter>

#include <benchmark/benchmark.h>

namespace {

void repaintShape(benchmark::State& state, bool marks)
{
    VectorLayer layer;
    layer.setSceneRect(0, 0, 2000, 2000);
    layer.addNewPath(figures(int(state.range(0))));
    layer.setShowBasePoints(marks);
    QImage view(1000, 1000, QImage::Format_ARGB32_Premultiplied);
    view.fill(Qt::white);
    for (auto _ : state) {
        QPainter painter(&view);
        layer.render(&painter, view.rect(), layer.sceneRect());
    }
}

void BM_RepaintShape(benchmark::State& state)
{
    repaintShape(state, false);
}
BENCHMARK(BM_RepaintShape)->Arg(1000)->Arg(8000)->Unit(benchmark::kMillisecond);

void BM_RepaintShapeWithPoints(benchmark::State& state)
{
    repaintShape(state, true);
}
BENCHMARK(BM_RepaintShapeWithPoints)->Arg(8000)->Unit(benchmark::kMillisecond);

void BM_RebuildOutline(benchmark::State& state)
{
    te_vector::Shape shape;
    shape.addPath(figures(int(state.range(0))));
    for (auto _ : state) {
        // The point moves on in each pass, so toPath() is not asked for the same outline twice in
        // a row.
        shape.impl()->m_curves.first().start()->m_pos += QPointF(0.5, 0);
        benchmark::DoNotOptimize(shape.toPath());
    }
}
BENCHMARK(BM_RebuildOutline)->Arg(8000)->Unit(benchmark::kMillisecond);

void BM_HoverShape(benchmark::State& state)
{
    te_vector::Shape shape;
    shape.addPath(figures(5000));
    int i = 0;
    for (auto _ : state) {
        // 37 and 2000 share no factor, so the square visits all 2000 places of the diagonal before
        // it repeats: after 1998 comes 35.
        i = (i + 37) % 2000;
        benchmark::DoNotOptimize(shape.hasItemInside(QRectF(i, 2000 - i, 20, 20)));
    }
}
BENCHMARK(BM_HoverShape)->Unit(benchmark::kMillisecond);

} // namespace

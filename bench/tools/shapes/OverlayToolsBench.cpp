// Drags in overlays, from the pointer event to the repainted canvas: they have to follow the hand
// however many curves the shape has.

#include <benchmark/benchmark.h>

#include "Figures.h"
#include "PaintHost.h"
#include "PhotoWindow.h"
#include "tools/shapes/ArrowTool.h"
#include "tools/shapes/CurveTool.h"
#include "tools/shapes/ShapeTool.h"
#include "vector/VectorLayer.h"

namespace {

/// The canvas on screen.
struct Canvas : PaintHost
{
    Canvas()
        : PaintHost({2000, 2000})
    {
        (*this)->viewport()->resize(1200, 900);
        (*this)->viewport()->show();
        settle();
    }
    static void settle()
    {
        QApplication::sendPostedEvents();
        QApplication::processEvents();
    }
    QPointF visibleCentre() const { return canvas()->visibleRegion().boundingRect().center(); }
};

void arrowDrag(benchmark::State& state)
{
    Canvas canvas;
    QPainterPath path = figures(int(state.range(0)));
    const QPointF grip = canvas.visibleCentre();
    path.addRect(QRectF(grip, QSizeF(30, 30)));
    VectorLayer overlay;
    overlay.addNewPath(path);
    UndoStack::instance()->drawLayerVector(canvas.document()->layer(0), overlay.serealize(),
                                           QRectF(0, 0, 2000, 2000));
    canvas->tool<ArrowTool>()->activate();
    canvas.press(grip);
    int step = 0;
    for (auto _ : state) {
        ++step;
        canvas.move(grip + QPointF(step % 100, step % 70));
        canvas.settle();
    }
    // A release might hit a point of another figure, and the tool would ask whether to join them.
    canvas->tool<ArrowTool>()->deactivate();
}
BENCHMARK(arrowDrag)->ArgName("curves")->Arg(100)->Arg(5000)->Unit(benchmark::kMillisecond);

void shapeRelease(benchmark::State& state)
{
    PhotoWindow photo(int(state.range(0)), 100);
    photo.activate(ShapeTool::UUID);
    for (auto _ : state) {
        state.PauseTiming();
        photo.press({400, 300});
        photo.move({490, 360});
        state.ResumeTiming();
        photo.release({490, 360});
    }
}
BENCHMARK(shapeRelease)->ArgName("layers")->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);

/// A spiral drawn by hand: the time of a move after so many others.
void curveMove(benchmark::State& state)
{
    Canvas canvas;
    canvas->tool<CurveTool>()->activate();
    const QPointF centre = canvas.visibleCentre();
    const auto pos = [&](int i) {
        return centre + i * 0.1 * QPointF(std::cos(i * 0.05), std::sin(i * 0.05));
    };
    canvas.press(centre);
    int step = 0;
    while (step < state.range(0)) canvas.move(pos(++step));
    canvas.settle();
    for (auto _ : state) {
        canvas.move(pos(++step));
        canvas.settle();
    }
    canvas.release(pos(step));
}
BENCHMARK(curveMove)->ArgName("moves")->Arg(10)->Arg(3000)->Iterations(50)->Unit(
    benchmark::kMillisecond);

} // namespace

// Transforms of a photo among ten full layers, from the event to the repainted window.

#include <benchmark/benchmark.h>

#include "PhotoWindow.h"
#include "tools/transform/TransformToolGroup.h"

#include <QAction>
#include <QComboBox>

namespace {

constexpr int LAYERS = 10;

enum Way { Scale, Rotate, Distort, Perspective };
constexpr const char* MODES[] = {"Free", "Free", "Distort", "Perspective"};

/// The transform tool with a handle of the whole layer in the hand.
struct TransformedPhoto : PhotoWindow
{
    TransformedPhoto(int way, int zoom)
        : PhotoWindow(LAYERS, zoom)
    {
        auto* tool = static_cast<TransformToolGroup*>(activate(TransformToolGroup::UUID));
        auto* mode = tool->toolSettings()->findChild<QComboBox*>();
        mode->setCurrentText(MODES[way]);
        emit mode->activated(mode->currentIndex());
        // In the frame's ring, or on its corner.
        press(way == Rotate ? QPoint(20, 300) : QPoint(2, 2));
        move({30, 40});
    }
};

/// One move of the hand.
void transformMove(benchmark::State& state)
{
    TransformedPhoto photo(int(state.range(0)), int(state.range(1)));
    int step = 0;
    for (auto _ : state) photo.move(PhotoWindow::way(++step) / 3);
    photo.release({60, 60});
}
BENCHMARK(transformMove)
    ->ArgNames({"way", "zoom"})
    ->ArgsProduct({{Scale, Rotate, Distort, Perspective}, {25, 100}})
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

/// From Return until the picture is there.
void transform(benchmark::State& state)
{
    for (auto _ : state) {
        state.PauseTiming();
        auto photo = std::make_unique<TransformedPhoto>(int(state.range(0)), 25);
        photo->release({40, 60});
        state.ResumeTiming();
        (*photo)->tool<TransformToolGroup>()->deactivate();
        photo->repaint();
        state.PauseTiming();
        photo.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(transform)
    ->ArgName("way")
    ->DenseRange(Scale, Perspective)
    ->Iterations(3)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

/// The same with all ten layers in a group, moved and turned.
void transformGroup(benchmark::State& state)
{
    const bool isTurned = state.range(0);
    for (auto _ : state) {
        state.PauseTiming();
        auto photo = std::make_unique<PhotoWindow>(LAYERS, 25);
        QList<int> all(LAYERS);
        std::iota(all.begin(), all.end(), 0);
        UndoStack::instance()->groupLayers(photo->document()->id(), all);
        photo->activate(TransformToolGroup::UUID);
        photo->press(isTurned ? QPoint(20, 300) : QPoint(300, 200));
        photo->release({40, 220});
        state.ResumeTiming();
        (*photo)->tool<TransformToolGroup>()->deactivate();
        photo->repaint();
        state.PauseTiming();
        photo.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(transformGroup)
    ->ArgName("turned")
    ->Arg(false)
    ->Arg(true)
    ->Iterations(3)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

/// The whole document; copyLayers() is what this is measured by.
void turnCanvas(benchmark::State& state, const char* entry)
{
    PhotoWindow photo(LAYERS);
    for (auto _ : state) {
        for (Tool* tool : photo->toolPlainList())
            for (const auto& [flags, action] : tool->toolActions())
                if (action->text() == entry) action->trigger();
        photo.repaint();
        state.PauseTiming();
        photo.undo();
        state.ResumeTiming();
    }
}
BENCHMARK_CAPTURE(turnCanvas, quarter, "Rotate 90 Right")
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(turnCanvas, half, "Rotate 180")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(turnCanvas, flip, "Flip Vertical")->UseRealTime()->Unit(benchmark::kMillisecond);

} // namespace

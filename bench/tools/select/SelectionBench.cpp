// Selections on a photo of ten full layers, from the event to the repainted window.

#include "PhotoWindow.h"
#include "tools/VisibleSizeVisualiser.h"
#include "tools/Visualiser.h"
#include "tools/paint/BrushTool.h"
#include "tools/select/MagicWand.h"
#include "tools/select/RectSelector.h"
#include "tools/select/SelectionTool.h"
#include "tools/transform/CropTool.h"

#include <benchmark/benchmark.h>

#include <QClipboard>
#include <QRandomGenerator>
#include <QSpinBox>

namespace {

constexpr int LAYERS = 10;

// The values are benchmark arguments too: Painting is the 0 and Texture the 1 of "texture", so
// their order counts.
enum Picture { Painting, Texture };

/// The sample painting enlarged, or the grain of a rough wall.
QImage picture(int kind)
{
    // Read once for the whole process, by a path relative to the working directory. A failed read
    // gives a null image, which ends the run here instead of leaving the benchmarks with an empty
    // picture.
    static const QImage painting("dev/sample/painting.jpg");
    if (painting.isNull()) qFatal("Run this from the top of the source tree");
    if (kind == Painting)
        return painting.scaled(PhotoWindow::PHOTO, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
            .convertToFormat(QImage::Format_ARGB32_Premultiplied);
    // Half as large on each side, so that a random value spreads over about 2 by 2 pixels when the
    // picture is enlarged: grain, not single dots.
    QImage image(PhotoWindow::PHOTO / 2, QImage::Format_RGB32);
    // The fixed seed makes the same texture in each run, so that corner counts and times can be
    // compared.
    QRandomGenerator random(1);
    for (int y = 0; y < image.height(); ++y) {
        auto* row = reinterpret_cast<QRgb*>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x) {
            // bounded(60) gives 0 to 59: grey is 100 to 159 and the blue part 110 to 169, well
            // within a byte.
            const int grey = 100 + random.bounded(60);
            row[x] = qRgb(grey, grey, grey + 10);
        }
    }
    return image.scaled(PhotoWindow::PHOTO, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
        .convertToFormat(QImage::Format_ARGB32_Premultiplied);
}

// Puts the picture into the window's document and paints it at once, so that this work does not
// fall into a measured step later.
void draw(PhotoWindow& window, int kind)
{
    const QImage image = picture(kind);
    window.document()->update(image, image.rect());
    window.repaint();
}

void click(PhotoWindow& window, const QPoint& place, Qt::KeyboardModifiers keys = {})
{
    window.press(place, keys);
    window.release(place);
}

void setSensitivity(Tool* wand, int percent)
{
    // Each spin box of the settings gets the value, so this suits only a tool whose number boxes
    // may all take it; a box limits it to its own range.
    for (QSpinBox* box : wand->toolSettings()->findChildren<QSpinBox*>()) box->setValue(percent);
}

/// Where a click finds a large area.
constexpr QPoint PLACE(200, 150);

void magicWand(benchmark::State& state)
{
    PhotoWindow window(LAYERS);
    draw(window, int(state.range(0)));
    setSensitivity(window.activate(MagicWand::UUID), int(state.range(1)));
    for (auto _ : state) {
        // Each click has to start without a selection, and the repaint keeps the cost of the
        // removal out of the measured click.
        state.PauseTiming();
        window->tool<SelectionTool>()->removeSelection();
        window.repaint();
        state.ResumeTiming();
        click(window, PLACE);
    }
    // The last click's selection is still there, as the removal comes at the start of a round. The
    // count tells how intricate the outline was that the times belong to.
    state.counters["corners"] =
        window->tool<SelectionTool>()->currentSelection().fullPath().elementCount();
}
BENCHMARK(magicWand)
    ->ArgNames({"texture", "percent"})
    ->ArgsProduct({{Painting, Texture}, {5, 12, 30}})
    ->Unit(benchmark::kMillisecond);

void magicWandAdds(benchmark::State& state)
{
    PhotoWindow window(LAYERS);
    draw(window, int(state.range(0)));
    setSensitivity(window.activate(MagicWand::UUID), int(state.range(1)));
    // The selection that the loop adds to. The undo after each click takes away just the added
    // part, so that the next one meets the same selection again.
    click(window, PLACE);
    for (auto _ : state) {
        click(window, {600, 500}, Qt::ShiftModifier);
        state.PauseTiming();
        window.undo();
        state.ResumeTiming();
    }
}
BENCHMARK(magicWandAdds)
    ->ArgNames({"texture", "percent"})
    ->ArgsProduct({{Painting, Texture}, {5, 12, 30}})
    ->Unit(benchmark::kMillisecond);

/// A selection with about 100,000 corners.
void selectTexture(PhotoWindow& window)
{
    draw(window, Texture);
    setSensitivity(window.activate(MagicWand::UUID), 10);
    click(window, PLACE);
}

void brushMove(benchmark::State& state)
{
    PhotoWindow window(LAYERS);
    // This comes before the brush is activated, since it leaves the wand as the active tool.
    if (state.range(0)) selectTexture(window);
    window.activate(BrushTool::UUID);
    int step = 0;
    window.press();
    // The first move after the press is left out, so that work done once per stroke does not
    // count.
    window.move(PhotoWindow::way(0));
    for (auto _ : state) window.move(PhotoWindow::way(++step));
    window.release();
    state.counters["corners"] =
        window->tool<SelectionTool>()->currentSelection().fullPath().elementCount();
}
BENCHMARK(brushMove)->ArgName("selected")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void brushRelease(benchmark::State& state)
{
    PhotoWindow window(LAYERS);
    if (state.range(0)) selectTexture(window);
    window.activate(BrushTool::UUID);
    for (auto _ : state) {
        state.PauseTiming();
        window.press();
        window.move(PhotoWindow::way(5));
        state.ResumeTiming();
        window.release();
    }
}
BENCHMARK(brushRelease)->ArgName("selected")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void selectAll(benchmark::State& state)
{
    PhotoWindow window(LAYERS);
    window.activate(RectSelector::UUID);
    for (auto _ : state) {
        window->tool<SelectionTool>()->selectAll();
        window.repaint();
    }
}
BENCHMARK(selectAll)->Unit(benchmark::kMillisecond);

void invert(benchmark::State& state)
{
    PhotoWindow window(LAYERS);
    if (state.range(0)) {
        selectTexture(window);
    } else {
        window.activate(RectSelector::UUID);
        window.press({100, 100});
        window.move({600, 500});
        window.release({600, 500});
    }
    // A round inverts what the last one left, so the selection and its opposite take turns and the
    // mean covers both; no reset is needed.
    for (auto _ : state) {
        window->tool<SelectionTool>()->invertSelection();
        window.repaint();
    }
}
BENCHMARK(invert)->ArgName("texture")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void copy(benchmark::State& state)
{
    PhotoWindow window(LAYERS);
    draw(window, Texture);
    setSensitivity(window.activate(MagicWand::UUID), int(state.range(0)));
    click(window, PLACE);
    for (auto _ : state) window->tool<SelectionTool>()->copySelection();
}
BENCHMARK(copy)->ArgName("percent")->Arg(5)->Arg(10)->Unit(benchmark::kMillisecond);

/// Half the picture, pasted and dragged.
void moveFloatingPixels(benchmark::State& state)
{
    PhotoWindow window(LAYERS, int(state.range(0)));
    window.activate(RectSelector::UUID);
    auto* tool = window->tool<SelectionTool>();
    QPainterPath outline;
    outline.addRect(100, 100, 3000, 2000);
    tool->changeSelection({outline, 1});
    // paste reads the clipboard, so the copy has to come first. The drag in the loop then moves
    // the pasted pixels.
    tool->copySelection();
    tool->paste(QApplication::clipboard()->mimeData(), [] {});
    window.repaint();
    int step = 0;
    window.press();
    for (auto _ : state) window.move(PhotoWindow::way(++step));
    window.release();
}
BENCHMARK(moveFloatingPixels)->ArgName("zoom")->Arg(25)->Arg(100)->Unit(benchmark::kMillisecond);

/// Another tool's overlay passes below the selection's outline.
void moveFrameOverSelection(benchmark::State& state)
{
    PhotoWindow window(LAYERS);
    if (state.range(0)) {
        draw(window, Painting);
        setSensitivity(window.activate(MagicWand::UUID), 30);
        click(window, PLACE);
    }
    // Activated last, because selecting has switched to the wand.
    window.activate(CropTool::UUID);
    int step = 0;
    window.press();
    for (auto _ : state) window.move(PhotoWindow::way(++step));
    window.release();
}
BENCHMARK(moveFrameOverSelection)
    ->ArgName("selected")
    ->Arg(0)
    ->Arg(1)
    ->Unit(benchmark::kMillisecond);

/// Gets the preview chains, as a transform tool does.
struct Viewer : Visualiser, VisibleSizeVisualiser
{
    // The chains are kept as plain pointers and not owned; both are null until these setters are
    // called.
    void setVisualisationCanvas(PaintChain* canvas) override { full = canvas; }
    void setVisibleSizeCanvas(PaintChain* canvas) override { reduced = canvas; }
    PaintChain* full = nullptr;
    PaintChain* reduced = nullptr;
};

enum Selected { All, Grain };

/// All of a photo turned with its selection, or what the wand finds in it.
void turnSelectedPixels(benchmark::State& state)
{
    // Static, so that its address stays good for whatever still holds it when a window goes.
    static Viewer viewer;
    PhotoWindow window(LAYERS, int(state.range(0)));
    window->wantVisualize(RectSelector::UUID, &viewer);
    window->registerVisibleSizeVisualiser(RectSelector::UUID, &viewer);
    auto* tool = window->tool<SelectionTool>();
    tool->showWhole(tool->selectors().value(RectSelector::UUID));
    if (state.range(2) == Grain) {
        draw(window, Texture);
        setSensitivity(window.activate(MagicWand::UUID), 12);
        click(window, PLACE);
    } else {
        tool->selectAll();
    }
    // The viewer is registered under this tool's id, and with grain the wand has been active until
    // now.
    window.activate(RectSelector::UUID);
    double angle = 0;
    for (auto _ : state) {
        // The first step of a transform reads the pixels.
        if (state.range(1))
            static_cast<SelectionTransformReceiver*>(tool->transformReceiver())->forgetPreview();
        // Below 100 percent the reduced chain takes the preview, else the full one. The angle
        // grows by a degree each round, so that two rounds in a row differ.
        tool->transformReceiver()->visualize(QTransform().rotate(++angle),
                                             state.range(0) < 100 ? viewer.reduced : viewer.full);
        window.repaint();
    }
}
// Two zooms, with and without the first step, all or grain: eight runs.
BENCHMARK(turnSelectedPixels)
    ->ArgNames({"zoom", "first", "grain"})
    ->ArgsProduct({{25, 100}, {0, 1}, {All, Grain}})
    ->Unit(benchmark::kMillisecond);

} // namespace

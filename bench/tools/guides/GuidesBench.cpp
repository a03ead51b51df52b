// Guides have to follow the hand and to leave other tools as quick as they are.

#include <benchmark/benchmark.h>

#include "PhotoWindow.h"
#include "tools/guides/GuidesTool.h"
#include "tools/guides/PositioningOption.h"

#include <QAction>

namespace {

/// A photo of ten layers with a guide, and a grid of so many pixels; without a grid for 0.
struct GuidedPhoto : PhotoWindow
{
    GuidedPhoto(int gridStep, int zoom)
        : PhotoWindow(10, zoom)
    {
        GuidesTool* guides = (*this)->tool<GuidesTool>();
        auto* option = guides->findChild<PositioningOption*>();
        option->setGridGeometry(gridStep, 1);
        if (gridStep)
            for (QAction* action : option->actions())
                if (action->text() == "Show/Hide Grid") action->trigger();
        option->setOffsetSnapping(0);
        const QPoint corner =
            (*this)->viewport()->canvas()->visibleRegion().boundingRect().topLeft();
        guides->processAddingGuide((corner + way(0)) * 100 / zoom, Qt::Horizontal);
        guides->endCreatingGuide({});
        repaint();
    }
};

/// One move of the hand, until the window is repainted.
void guideMove(benchmark::State& state)
{
    GuidedPhoto photo(int(state.range(0)), int(state.range(1)));
    photo.press();
    int step = 0;
    for (auto _ : state) photo.move(PhotoWindow::way(++step));
    photo.release();
}
BENCHMARK(guideMove)
    ->ArgNames({"grid", "zoom"})
    ->Args({0, 25})
    ->Args({1, 25})
    ->Args({1, 100})
    ->Args({16, 100})
    ->Unit(benchmark::kMillisecond);

} // namespace

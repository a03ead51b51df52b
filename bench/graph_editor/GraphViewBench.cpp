#include "UserInput.h"
#include "graph_editor/HVNGNodeGraphView.h"
#include "kyx_nodes/hvkn_nodegraph.h"

#include <benchmark/benchmark.h>

#include <QtWidgets>

namespace {

/// Layers of ten blends, each fed by two of the layer before.
std::unique_ptr<HVKYXNodes::KYXNodeGraph> graphOf(int count)
{
    constexpr int LAYER = 10;
    auto graph = std::make_unique<HVKYXNodes::KYXNodeGraph>();
    QList<HVNodes::Node*> nodes;
    for (int i = 0; i < count; ++i) {
        HVNodes::Node* node = graph->addNode("operator.blend");
        if (i >= LAYER) {
            const int above = i - LAYER;
            nodes[above]->connect("rgb", node, "foreground");
            nodes[above - above % LAYER + (above + 1) % LAYER]->connect("rgb", node, "background");
        }
        nodes.append(node);
    }
    return graph;
}

struct Diagram
{
    Diagram()
    {
        view.resize(1200, 800);
        view.show();
        view.setObject(graph.get());
        QCoreApplication::processEvents();
        paint();
    }

    /// Paints what is due at once, without the pause that the platform makes between two frames.
    void paint()
    {
        QCoreApplication::sendPostedEvents(); // the scene collects changes until then
        QEvent request(QEvent::UpdateRequest);
        QCoreApplication::sendEvent(&view, &request);
    }

    std::unique_ptr<HVKYXNodes::KYXNodeGraph> graph = graphOf(500);
    HVNGNodeGraphView view;
    Mouse mouse;
};

void showGraph(benchmark::State& state)
{
    for (auto _ : state) {
        state.PauseTiming();
        auto graph = graphOf(500);
        HVNGNodeGraphView view;
        state.ResumeTiming();
        view.setObject(graph.get());
    }
}

void scroll(benchmark::State& state)
{
    Diagram diagram;
    int step = 0;
    for (auto _ : state) {
        diagram.view.horizontalScrollBar()->setValue(step = (step + 13) % 5000);
        diagram.paint();
    }
}

void dragNode(benchmark::State& state)
{
    Diagram diagram;
    diagram.mouse.press(diagram.view.viewport(), {90, 30});
    int step = 0;
    for (auto _ : state) {
        step = (step + 7) % 600;
        diagram.mouse.move(diagram.view.viewport(), QPoint(90 + step, 30 + step / 2));
        diagram.paint();
    }
    diagram.mouse.release(diagram.view.viewport(), {90, 30});
}

void dragConnection(benchmark::State& state)
{
    Diagram diagram;
    diagram.mouse.press(diagram.view.viewport(), {163, 51}); // an output of the first node
    int step = 0;
    for (auto _ : state) {
        step = (step + 7) % 600;
        diagram.mouse.move(diagram.view.viewport(), QPoint(160 + step, 50 + step / 2));
        diagram.paint();
    }
    diagram.mouse.release(diagram.view.viewport(), {90, 30});
}

} // namespace

// 30 moves a second leave 33 ms for each.
BENCHMARK(showGraph)->Unit(benchmark::kMillisecond);
BENCHMARK(scroll)->Unit(benchmark::kMillisecond);
BENCHMARK(dragNode)->Unit(benchmark::kMillisecond);
BENCHMARK(dragConnection)->Unit(benchmark::kMillisecond);

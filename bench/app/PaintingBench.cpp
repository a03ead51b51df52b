// What the user feels while painting on a photo: the whole way from a pointer event through tools,
// chains and document to the repainted window.

#include <benchmark/benchmark.h>

#include "RoundBrush.h"
#include "app/MainWindow.h"
#include "app/PaintTool.h"
#include "canvas/MutableCanvas.h"
#include "canvas/PaintCanvas.h"
#include "canvas/Scale.h"
#include "documents/LayerMgr.h"
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"

namespace {

const QSize PHOTO(4000, 3000);

/// The window with a document of full layers and the brush in hand.
class Painting
{
public:
    Painting(int layers, int zoom)
        : m_host(m_window.paintTool())
    {
        m_host->createTool<RoundBrush>();
        m_window.resize(1600, 1000);
        m_window.skipWelcomeScreen();
        m_window.show();
        LayerList list;
        for (int i = 0; i < layers; ++i) {
            QImage image(PHOTO, QImage::Format_ARGB32_Premultiplied);
            image.fill(QColor::fromHsv(i * 30 % 360, 120, 200, i ? 60 : 255));
            list.append({image, QString()});
        }
        m_host->prepareDocument(PHOTO, m_host->layerManager()->generateDocumentId(), list);
        m_host->tool<Scale>()->setScale(zoom);
        m_host->toolsMap().value(RoundBrush::UUID)->activate();
        QApplication::processEvents();
    }

    ~Painting()
    {
        m_host->setUndoStack(nullptr);
        while (m_host->hasDocuments()) m_host->removeDocument(m_host->currentDocumentId());
    }

    void send(QEvent::Type type, const QPoint& pos)
    {
        QMouseEvent event(type, pos, canvas()->mapToGlobal(pos),
                          type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
                          type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton,
                          Qt::NoModifier);
        QApplication::sendEvent(canvas(), &event);
    }
    /// Until the window is painted and idle.
    void send(QEvent::Type type, int step)
    {
        const QRect visible = canvas()->visibleRegion().boundingRect();
        send(type, visible.topLeft() + QPoint(60 + step * 9 % 600, 60 + step * 5 % 400));
        settle();
    }
    void settle()
    {
        QApplication::sendPostedEvents();
        QApplication::processEvents();
    }
    LayerMgr* manager() { return m_host->layerManager(); }
    TEDocument* document() { return manager()->currentDocument(); }

private:
    InnerPaintCanvas* canvas() { return m_host->viewport()->canvas(); }

    MainWindow m_window;
    PaintTool* m_host;
};

void copyOfThePixels(benchmark::State& state)
{
    QImage image(PHOTO, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::red);
    for (auto _ : state) {
        QImage copy = image.copy();
        benchmark::DoNotOptimize(copy.bits());
    }
}
BENCHMARK(copyOfThePixels)->Unit(benchmark::kMillisecond);

void pointerMove(benchmark::State& state)
{
    Painting painting(int(state.range(0)), int(state.range(1)));
    int step = 0;
    painting.send(QEvent::MouseButtonPress, step);
    for (auto _ : state) painting.send(QEvent::MouseMove, ++step);
    painting.send(QEvent::MouseButtonRelease, step);
}
BENCHMARK(pointerMove)
    ->ArgNames({"layers", "zoom"})
    ->ArgsProduct({{1, 10, 30}, {25, 100}})
    ->Unit(benchmark::kMillisecond);

void strokeRelease(benchmark::State& state)
{
    Painting painting(int(state.range(0)), 25);
    int step = 0;
    for (auto _ : state) {
        state.PauseTiming();
        painting.send(QEvent::MouseButtonPress, ++step);
        painting.send(QEvent::MouseMove, step + 20);
        state.ResumeTiming();
        painting.send(QEvent::MouseButtonRelease, step + 20);
    }
}
BENCHMARK(strokeRelease)
    ->ArgName("layers")
    ->Arg(1)
    ->Arg(10)
    ->Arg(30)
    ->Unit(benchmark::kMillisecond);

void strokeBegin(benchmark::State& state)
{
    Painting painting(int(state.range(0)), 25);
    int step = 0;
    for (auto _ : state) {
        painting.send(QEvent::MouseButtonPress, ++step);
        state.PauseTiming();
        painting.send(QEvent::MouseButtonRelease, step);
        state.ResumeTiming();
    }
}
BENCHMARK(strokeBegin)->ArgName("layers")->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);

void undoOfAStroke(benchmark::State& state)
{
    Painting painting(int(state.range(0)), 25);
    painting.send(QEvent::MouseButtonPress, 1);
    painting.send(QEvent::MouseMove, 20);
    painting.send(QEvent::MouseButtonRelease, 20);
    for (auto _ : state) {
        painting.document()->undoStack()->undo();
        painting.settle();
        state.PauseTiming();
        painting.document()->undoStack()->redo();
        painting.settle();
        state.ResumeTiming();
    }
}
BENCHMARK(undoOfAStroke)->ArgName("layers")->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);

void selectAnotherLayer(benchmark::State& state)
{
    Painting painting(int(state.range(0)), 25);
    int selected = 0;
    for (auto _ : state) {
        const int next = (selected + 1) % painting.document()->layersCount();
        painting.document()->layer(selected).setChecked(false);
        painting.document()->layer(next).setChecked(true);
        painting.settle();
        selected = next;
    }
}
BENCHMARK(selectAnotherLayer)->ArgName("layers")->Arg(10)->Arg(30)->Unit(benchmark::kMillisecond);

void showAndHideALayer(benchmark::State& state)
{
    Painting painting(int(state.range(0)), 25);
    for (auto _ : state) {
        UndoStack::instance()->offLayer(painting.document()->layer(0));
        painting.settle();
        UndoStack::instance()->onLayer(painting.document()->layer(0));
        painting.settle();
    }
}
BENCHMARK(showAndHideALayer)
    ->ArgName("layers")
    ->Arg(1)
    ->Arg(10)
    ->Arg(30)
    ->Unit(benchmark::kMillisecond);

void halfTheImageSizeAndBack(benchmark::State& state)
{
    Painting painting(int(state.range(0)), 25);
    for (auto _ : state) {
        painting.manager()->mutableCanvas()->modifyCanvas(painting.document()->rect(),
                                                          QTransform::fromScale(0.5, 0.5));
        painting.settle();
        painting.document()->undoStack()->undo();
        painting.settle();
    }
}
BENCHMARK(halfTheImageSizeAndBack)
    ->ArgName("layers")
    ->Arg(1)
    ->Arg(10)
    ->Unit(benchmark::kMillisecond);

void mergeAllLayersAndUndo(benchmark::State& state)
{
    Painting painting(int(state.range(0)), 25);
    QList<int> all(state.range(0));
    std::iota(all.begin(), all.end(), 0);
    for (auto _ : state) {
        painting.document()->mergeLayers(all);
        painting.settle();
        painting.document()->undoStack()->undo();
        painting.settle();
    }
}
BENCHMARK(mergeAllLayersAndUndo)->ArgName("layers")->Arg(10)->Unit(benchmark::kMillisecond);

/// What the history holds after twenty strokes, as the counter MB.
void memoryOfStrokes(benchmark::State& state)
{
    Painting painting(10, 25);
    const auto resident = [] {
        QFile file("/proc/self/statm");
        return file.open(QIODevice::ReadOnly)
                   ? file.readAll().split(' ').value(1).toDouble() * 4096 / 1e6
                   : 0;
    };
    QImage dab(200, 200, QImage::Format_ARGB32_Premultiplied);
    const auto stroke = [&](int i) {
        dab.fill(QColor::fromHsv(i * 10, 255, 255));
        painting.document()->update(dab, QRect(i * 150, i * 100, 200, 200));
        painting.settle();
    };
    stroke(0);
    for (auto _ : state) {
        const double before = resident();
        for (int i = 1; i <= 20; ++i) stroke(i);
        state.counters["MB"] = resident() - before;
    }
}
BENCHMARK(memoryOfStrokes)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace

// Strokes of the real brush on a photo of ten full layers, from the pointer event to the repainted
// window.

#include <benchmark/benchmark.h>

#include "app/MainWindow.h"
#include "app/PaintTool.h"
#include "canvas/PaintCanvas.h"
#include "canvas/Scale.h"
#include "documents/LayerMgr.h"
#include "documents/UndoStack.h"
#include "tools/paint/BrushTool.h"
#include "tools/paint/CloneTool.h"

#include <QSpinBox>

namespace {

const QSize PHOTO(4000, 3000);
constexpr int LAYERS = 10;

/// The window with the photo and a brush in hand.
class Painting
{
public:
    Painting(int size, int zoom, const QString& tool = BrushTool::UUID)
        : m_host(m_window.paintTool())
    {
        m_window.resize(1600, 1000);
        m_window.show();
        LayerList list;
        for (int i = 0; i < LAYERS; ++i) {
            QImage image(PHOTO, QImage::Format_ARGB32_Premultiplied);
            image.fill(QColor::fromHsv(i * 30 % 360, 120, 200, i ? 60 : 255));
            list.append({image, QString()});
        }
        m_host->prepareDocument(PHOTO, m_host->layerManager()->generateDocumentId(), list);
        m_host->tool<Scale>()->setScale(zoom);
        Tool* brush = m_host->toolsMap().value(tool);
        brush->activate();
        for (QSpinBox* box : brush->toolSettings()->findChildren<QSpinBox*>())
            if (box->accessibleName() == "Size") box->setValue(size);
        QApplication::processEvents();
    }
    ~Painting()
    {
        m_host->setUndoStack(nullptr);
        while (m_host->hasDocuments()) m_host->removeDocument(m_host->currentDocumentId());
    }

    /// Until the window is painted and idle.
    void send(QEvent::Type type, const QPoint& pos)
    {
        const QPoint place = canvas()->visibleRegion().boundingRect().topLeft() + pos;
        QMouseEvent event(type, place, canvas()->mapToGlobal(place),
                          type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
                          type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton,
                          Qt::NoModifier);
        QApplication::sendEvent(canvas(), &event);
        // Paints what is due at once, without the pause that the platform makes between frames.
        QEvent request(QEvent::UpdateRequest);
        QCoreApplication::sendEvent(&m_window, &request);
    }
    /// A lively hand: it crosses the window in about 40 events.
    void move(int step)
    {
        send(QEvent::MouseMove, QPoint(450 + int(350 * std::sin(step * 0.08)),
                                       330 + int(250 * std::sin(step * 0.11))));
    }

private:
    InnerPaintCanvas* canvas() { return m_host->viewport()->canvas(); }

    MainWindow m_window;
    PaintTool* m_host;
};

void brushMove(benchmark::State& state)
{
    Painting painting(int(state.range(0)), int(state.range(1)));
    painting.send(QEvent::MouseButtonPress, {450, 330});
    int step = 0;
    double longest = 0;
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        painting.move(++step);
        const std::chrono::duration<double, std::milli> time =
            std::chrono::steady_clock::now() - start;
        longest = std::max(longest, time.count());
    }
    state.counters["longest_ms"] = longest;
    painting.send(QEvent::MouseButtonRelease, {450, 330});
}
BENCHMARK(brushMove)
    ->ArgNames({"size", "zoom"})
    ->ArgsProduct({{50, 500}, {25, 100}})
    ->Iterations(300)
    ->Unit(benchmark::kMillisecond);

void cloneMove(benchmark::State& state)
{
    Painting painting(int(state.range(0)), 25, CloneTool::UUID);
    painting.send(QEvent::MouseButtonPress, {450, 330});
    int step = 0;
    for (auto _ : state) painting.move(++step);
    painting.send(QEvent::MouseButtonRelease, {450, 330});
}
BENCHMARK(cloneMove)->ArgName("size")->Arg(50)->Arg(500)->Iterations(300)->Unit(
    benchmark::kMillisecond);

/// How much longer the last hundred of 3,000 moves take than the first, as the counter "ratio".
void longStroke(benchmark::State& state)
{
    Painting painting(50, 25);
    for (auto _ : state) {
        painting.send(QEvent::MouseButtonPress, {450, 330});
        std::vector<double> times;
        for (int step = 1; step <= 3000; ++step) {
            const auto start = std::chrono::steady_clock::now();
            painting.move(step);
            const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
            times.push_back(time.count());
        }
        painting.send(QEvent::MouseButtonRelease, {450, 330});
        const auto median = [](auto from, auto to) {
            std::nth_element(from, from + (to - from) / 2, to);
            return *(from + (to - from) / 2);
        };
        state.counters["ratio"] =
            median(times.end() - 100, times.end()) / median(times.begin(), times.begin() + 100);
    }
}
BENCHMARK(longStroke)->Iterations(1)->Unit(benchmark::kMillisecond);

void brushPress(benchmark::State& state)
{
    Painting painting(int(state.range(0)), 25);
    for (auto _ : state) {
        painting.send(QEvent::MouseButtonPress, {450, 330});
        state.PauseTiming();
        painting.send(QEvent::MouseButtonRelease, {450, 330});
        state.ResumeTiming();
    }
}
BENCHMARK(brushPress)
    ->ArgName("size")
    ->Arg(50)
    ->Arg(500)
    ->Iterations(10)
    ->Unit(benchmark::kMillisecond);

/// After a stroke over `moves` moves; with 100 it has been everywhere.
void brushRelease(benchmark::State& state)
{
    Painting painting(50, 25);
    int step = 0;
    for (auto _ : state) {
        state.PauseTiming();
        painting.send(QEvent::MouseButtonPress, {450, 330});
        for (int i = 0; i < state.range(0); ++i) painting.move(++step);
        state.ResumeTiming();
        painting.send(QEvent::MouseButtonRelease, {450, 330});
    }
}
BENCHMARK(brushRelease)
    ->ArgName("moves")
    ->Arg(5)
    ->Arg(100)
    ->Iterations(10)
    ->Unit(benchmark::kMillisecond);

} // namespace
